// The sounds that the UI module or many modules play. A feature declares its own beside its code: see sound_clip.h.
#pragma once
#include "ui/sound/sound_clip.h"

namespace vantorel {

struct Clips {
    // Taps and popups.
    SOUND_CLIPS(UITap, CommonTap, LevelSelectionTap, BoosterTap, tap_screen_selection, PanelsOpenClose, BigPopupOpen,
                BIG_POPUP_OUT, SMALL_POPUP_IN, SMALL_POPUP_OUT, POPUP_OPEN, POPUP_CLOSE)

    // A balance changes.
    SOUND_CLIPS(CoinEffectMoveSound, DOUBLE_COIN_ADD_SINGLE, COIN_ADD_SPARKLE, DIAMOND_ADD_SPARKLE, HEART_ADD_SPARKLE,
                HEART_BREAK, UI_OJECT_ADD_SPARKLE, UI_BOJECT_ADD_SPARKLE)

    // Cooking. SoundManager plays the fast versions of these while the insta-cook booster is on.
    SOUND_CLIPS(PunjabLassyMaking, PunjabBhaturaFry1, MumbaiEggFry1, MumbaiHalwaBoil1, MumbaiMixerMaking,
                GujaratDabeliFry1, GujaratDrinkBoil, GujaratJalebi)

    // Music.
    SOUND_CLIP_NAMED(MainScreenMusic, "tune_map")
    SOUND_CLIP_NAMED(LevelScreenMusic, "tune_map")
    SOUND_CLIP_NAMED(KitchenMusic, "tune_level")
};

}  // namespace vantorel
