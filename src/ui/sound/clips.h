// The sounds that the game's code asks for. A clip's file is its name in small letters: CoinEffectMoveSound is
// coin_effect_move_sound, REDCHEST_BOX_IN is redchest_box_in.
#pragma once
#include <string>
#include <string_view>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

class SoundClip {
public:
    constexpr explicit SoundClip(std::string_view name) {
        auto isSmall = [](char c) { return c >= 'a' && c <= 'z'; };
        auto isCapital = [](char c) { return c >= 'A' && c <= 'Z'; };
        auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        for (size_t i = 0; i < name.size(); i++) {
            char last = i > 0 ? name[i - 1] : '_', c = name[i], next = i + 1 < name.size() ? name[i + 1] : '_';
            bool wordBegins = (isCapital(c) && (isSmall(last) || (isCapital(last) && isSmall(next)))) ||
                              (isDigit(c) && (isSmall(last) || isCapital(last)));
            if (wordBegins) file_[length_++] = '_';
            if (c != '_' || last != '_') file_[length_++] = isCapital(c) ? char(c - 'A' + 'a') : c;
        }
    }
    operator std::string() const { return {file_, length_}; }

private:
    char file_[64]{};
    size_t length_ = 0;
};

#define CLIP(Name) static constexpr SoundClip Name{#Name};
#define CLIPS(...) ENGINE_EACH(CLIP, __VA_ARGS__)

struct Clips {
    // ---- taps and panels
    CLIPS(UITap, CommonTap, LevelSelectionTap, BoosterTap, tap_screen_selection, PanelsOpenClose, BigPopupOpen,
          BIG_POPUP_OUT, SMALL_POPUP_IN, SMALL_POPUP_OUT, POPUP_OPEN, POPUP_CLOSE, OFFER_POPUP_SPARKLE)

    // ---- the kitchen
    CLIPS(LevelStartSound, FoodCommonTap, common_row_food_tap, food_serve_tap, common_empty_tap, Pick1, Pick2, Pick3,
          Pick4, Pick5, Pick6, CreamAdd, CreamAddCommon1, CreamAddCommon2, CreamAddCommon3, ExtraItemAdd, DustbinThrow,
          FoodReadyBell, FoodBurn, food_burn_sparkle_down, food_burn_sparkle_up, FoodGiveSparkle, TipCoins, Combo1,
          Combo2, Combo3, SingleTimer, LevelFail, LevelCompleteSparks, SINGLE_CUSTOMER_MAGIC_BOOSTER_SPARKLE,
          ALL_CUSTOMER_MAGIC_BOOSTER_SPARKLE, spineClapClip)
    /// With the insta-cook booster these are heard in their hurried forms.
    CLIPS(PunjabLassyMaking, PunjabBhaturaFry1, MumbaiEggFry1, MumbaiHalwaBoil1, MumbaiMixerMaking, GujaratDabeliFry1,
          GujaratDrinkBoil, GujaratJalebi)

    // ---- what the player gets and loses
    CLIPS(CoinEffectMoveSound, DOUBLE_COIN_ADD_SINGLE, COIN_ADD_SPARKLE, DIAMOND_ADD_SPARKLE, HEART_ADD_SPARKLE,
          HEART_BREAK, KEY_ADD_SPARKLE, ITEM_UPGRADE, UI_OJECT_ADD_SPARKLE, UI_BOJECT_ADD_SPARKLE, GiftBoxOpen,
          GiftBoxGiftGenerated, daily_reward_collect_spk, WheelSpin, BOOSTER_IMAGE_APPEAR, BOOSTER_IMAGE_SPARKLE,
          BOOSTER_TEXT_SPARKLE, REDCHEST_BOX_IN, REDCHEST_BOK_BOUNCE, REDCHEST_BOK_OPEN_WITH_SPARKLE,
          REDCHEST__SPARKLE_GO_TO_PANEL)

    // ---- events
    CLIPS(TROLLY_IN, TROLLY_OBJECT_PLACE, COOKPASS_RIGHT_TICK, PICKPLATE_LID_OPEN, PICKPLATE_LID_TAP_1,
          VARU_DELIVERY_BOX_ROUND_MOVEMENT, VARU_DELIVERY_TAP_OPEN, DICE_EVENT_BLOCK_MOVE,
          DICE_EVENT_BOX_FIRST_TIME_OPEN_SPARKLE, DICE_EVENT_DICE_ROLL, DICE_EVENT_KEY_ADD_SOUND_SPARKLE,
          DICE_EVENT_KEY_INSERT_IN_LOCK, DICE_EVENT_KEY_MOVE_IN_LOCK, lavaQuestWhoosh, lavaQuestMoveFrame,
          lavaQuestFallInPit)

    // ---- music
    static constexpr SoundClip MainScreenMusic{"tune_map"}, LevelScreenMusic{"tune_map"}, KitchenMusic{"tune_level"};
};

#undef CLIPS
#undef CLIP

}  // namespace vantorel
