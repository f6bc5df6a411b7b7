#include "playtest/days/daily_player.h"

#include <algorithm>
#include <functional>

#include "ads_analytics/ads/house/house_ad_screen.h"
#include "ads_analytics/ads/replay/congrats_watch_ad_play_panel.h"
#include "core/progress/game_data_save.h"
#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text_field.h"
#include "events/solo/build_up/buildup_event_downloader_script.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/game_controller.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/start/my_booter_button.h"
#include "progression/start/new_level_panel.h"
#include "shop/panel/package_item.h"
#include "shop/store/checkout_popup.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {
namespace {

constexpr double TimeToForget = 240;       // seconds until a button that was tapped is of interest again
constexpr double TimeBetweenVisits = 300;  // seconds until the player looks at the map again
constexpr double Patience = 3;             // seconds until the player taps anything, or the back key

/// How much the player would like to tap a button. What appeals less than the cross of a popup is only tapped when
/// there is no cross.
constexpr float LastResort = .1f, Cross = 1, Curiosity = 1.5f, PlayOnMap = 7, NewsAppeal = 8;
constexpr int TapsInCircles = 40;       // on one button without a pause
constexpr int MostCrosses = 6;          // in a row
constexpr int MostDollars = 10;         // for a purchase
constexpr int LossesUntilPurchase = 2;  // of a booster, for the same round

/// The rounds of games whose places don't look like buttons.
struct MiniGame {
    const char* place;
    float appeal;
};
constexpr MiniGame MiniGames[] = {{"PickPlateTable/Table/Plate/Lid", 12}};

/// The player has no reason to tap these.
constexpr const char* Avoided[] = {"/OpenSettings", "/Profile/Edit", "HouseAd/Ground", "HouseBanner/Strip",
                                   "Loader/Screen/Tip"};

bool isIn(const std::string& path, const char* part) { return ("/" + path).find(part) != std::string::npos; }

/// These are left to the PlayerBot.
bool isOnTheWay(const std::string& path) {
    return std::ranges::any_of(std::initializer_list<const char*>{"/LevelStart/", "/Upgrades/", "/LivesPanel/",
                                                                  "/Start/", "/Languages/", "/Hint/"},
                               [&](const char* part) { return isIn(path, part); });
}

bool isOnMap(const std::string& path) { return isIn(path, "/Hud/"); }

/// True during a download or an ad. Both end by themselves, and closing them early would waste what the player wanted.
bool isWorthWaiting() {
    const auto* download = findFirst<BuildupEventDownloaderScript>();
    return findFirst<HouseAdScreen>() || (download && download->downloadRunning->activeInTree());
}

/// Returns what three of these boosters cost in diamonds.
int priceOf(RewardType booster) {
    const std::vector<int>& prices = shopCards().boosterPrices;
    for (size_t i = 0; i < prices.size(); i++)
        if (BoosterPanelHandler::rewardOf(BoosterPanelHandler::BoosterType(i)) == booster) return prices[i];
    throw ScriptError("the shop doesn't sell " + nameOf(booster));
}

}  // namespace

DailyPlayer::DailyPlayer(const PlayerPlan& plan)
    : PlayerBot(plan.reaction, plan.slips), plan_(plan), mood_(game().random.bits()) {}

bool DailyPlayer::feelsLike(const std::string& what, float probability) const {
    return Random(mood_ ^ std::hash<std::string>()(what)).chance(probability);
}

DailyPlayer::Memory& DailyPlayer::memoryOf(const std::string& path) {
    Memory& memory = memories_[path];
    if (gameClock().realTime > memory.last + TimeToForget) memory.taps = 0;
    return memory;
}

bool DailyPlayer::wantsToPay(const ButtonLook& look) {
    using Price = ButtonLook::Price;
    constexpr int Reserve = 5;  // the player keeps most of what it has
    const std::string occasion = look.path + std::to_string(memoryOf(look.path).last);
    switch (look.price) {
        case Price::Free:
            return true;
        case Price::Ad:
            return feelsLike(occasion, .4f);
        case Price::Coins:
            return look.amount * Reserve < MyDB::GetRewardData(RewardType::Coin);
        case Price::Diamonds:
            return look.amount * Reserve < MyDB::GetRewardData(RewardType::Diamond);
        case Price::Money:
            return plan_.buys && look.amount < MostDollars && !hasBought_ && feelsLike("buying", .2f);
    }
    return false;
}

float DailyPlayer::appeal(const ButtonLook& look) {
    if (std::ranges::any_of(Avoided, [&](const char* end) { return look.path.ends_with(end); })) return 0;
    if (look.closes) return Cross;
    const int taps = memoryOf(look.path).taps;
    const float least = LastResort / float(1 + taps);  // without a cross, each button gets its turn
    if (look.deletes) return least / 2;
    for (const MiniGame& game : MiniGames)
        if (look.path.ends_with(game.place)) return game.appeal - 2 * float(taps);
    if (look.isField) return taps ? 0 : NewsAppeal;

    float appeal = look.hasNews ? NewsAppeal : 0;
    switch (look.rank) {
        case ButtonLook::Rank::LeadsOn:
            appeal += 7;
            break;
        case ButtonLook::Rank::Main:
            appeal += 6;
            break;
        case ButtonLook::Rank::Side:
            appeal += 2;
            break;
        case ButtonLook::Rank::Plain:
            if (!taps && feelsLike(look.path, .3f)) appeal += isOnMap(look.path) ? PlayOnMap + Curiosity : Curiosity;
    }
    return std::max(appeal - 2 * float(taps), least);
}

/// Returns the button with the most appeal that a tap would reach.
Object* DailyPlayer::chooseButton(bool onlyAds) {
    std::multimap<float, ButtonLook, std::greater<>> wanted;
    for (const ButtonLook& look : buttonsOnScreen()) {
        if (onlyAds && look.price != ButtonLook::Price::Ad) continue;
        if (const float appeal = this->appeal(look); appeal > 0) wanted.emplace(appeal, look);
    }
    const bool isPatient = gameClock().realTime < idleSince_ + Patience;
    for (const auto& [appeal, look] : wanted) {
        if (appeal < Cross && isPatient) break;
        if (auto* list = look.object->getInParents<ScrollView>()) list->reveal(*look.object);
        if (!aimAt(*look.object).problem.empty()) continue;
        const bool pays = look.closes || wantsToPay(look);
        Memory& memory = memoryOf(look.path);
        memory.taps++;
        memory.last = gameClock().realTime;
        if (memory.taps > TapsInCircles) throw ScriptError("the bot goes in circles: it always taps " + look.path);
        if (!pays) continue;
        hasBought_ |= look.price == ButtonLook::Price::Money && look.object->getInParents<CheckoutPopup>();
        crossesInARow_ = look.closes ? crossesInARow_ + 1 : 0;
        if (crossesInARow_ == MostCrosses) {  // they lead nowhere, so another button has to help
            crossesInARow_ = 0;
            for (auto& [path, known] : memories_)
                if (&known != &memory) known.taps = 0;
        }
        return look.object.get();
    }
    return nullptr;
}

/// Fills in the field that was tapped.
bool DailyPlayer::typeText() {
    for (const TextField* field : findAll<TextField>()) {
        if (!field->editing() || !field->text.empty()) continue;
        const Text* hint = field->hint ? field->hint->getInChildren<Text>(true) : nullptr;
        const std::string name = "Chef" + std::to_string(plan_.seed);
        state<Input>().type(hint && hint->text.find('@') != std::string::npos ? name + "@example.com" : name);
        return true;
    }
    return false;
}

/// On the start popup, the player sometimes takes a booster along, or looks at the map first. After a loss, it accepts
/// the help that the popup offers, and later buys the recommended booster.
Object* DailyPlayer::prepareLevel() {
    const auto* panel = builtPopup<NewLevelPanel>();
    if (!panel || !aimAt(*panel->PlayButton).problem.empty()) return nullptr;
    if (gameClock().realTime > lookedAround_ + TimeBetweenVisits) {
        lookedAround_ = gameClock().realTime;
        for (PopupCloseButton* cross : panel->object().allInChildren<PopupCloseButton>())
            if (aimAt(cross->object()).problem.empty()) return &cross->object();
    }
    const std::string level = std::to_string(panel->shownLevel().level) + "-" +
                              std::to_string(panel->shownLevel().subLevel) + "-" + std::to_string(losses());
    for (const Ref<MyBooterButton>& booster : panel->boosters) {
        const float wish = booster->Recommended->active() ? (losses() ? 1 : .3f) : losses() ? .5f : .05f;
        if (booster->MyBoosterState() == MyBooterButton::BoosterState::Available && !booster->IsBoosterSelected() &&
            feelsLike(booster->object().id() + level, wish) && aimAt(booster->object()).problem.empty())
            return &booster->object();
    }
    const auto* offer = losses() ? findFirst<CongratsWatchAdPlayPanel>() : nullptr;
    Object* watch = offer ? offer->object().find("Drop/Sign/Card/Watch") : nullptr;
    if (watch && aimAt(*watch).problem.empty()) {
        Memory& memory = memoryOf(watch->path());
        memory.last = gameClock().realTime;
        if (!memory.taps++) return watch;  // there may be no ad, or no life
    }
    for (const Ref<MyBooterButton>& booster : panel->boosters) {
        const RewardType reward = preLevelBooster(booster->BoosterType).reward;
        if (losses() < LossesUntilPurchase || !booster->Recommended->active() ||
            booster->MyBoosterState() != MyBooterButton::BoosterState::NeedToPurchase ||
            MyDB::GetRewardData(RewardType::Diamond) < priceOf(reward) || !aimAt(booster->object()).problem.empty())
            continue;
        help_ = reward;
        return &booster->object();  // opens the shop
    }
    return nullptr;
}

/// Taps what the player came to the shop for.
Object* DailyPlayer::buyHelp() {
    const auto* shop = help_ ? findFirst<BoosterPanelHandler>() : nullptr;
    if (!shop) return nullptr;
    for (const Ref<BoosterContentSetter>& card : shop->cards) {
        if (card->booster != *help_) continue;
        shop->scrollRect->reveal(card->object());
        if (!aimAt(card->BuyBtn->object()).problem.empty()) return nullptr;
        help_.reset();
        return &card->BuyBtn->object();
    }
    return nullptr;
}

Object* DailyPlayer::decide() {
    const bool waits = isWorthWaiting();
    if (waits) idleSince_ = gameClock().realTime;
    if (waits || state<Input>().locks.held() || typeText()) return nullptr;
    Object* usual = PlayerBot::next();
    if (isWaiting()) return nullptr;
    if (GameController::instance) {
        Object* ad = usual ? chooseButton(true) : nullptr;
        return ad ? ad : usual;
    }
    if (Object* help = buyHelp()) return help;
    if (Object* preparation = prepareLevel()) return preparation;
    if (usual && isOnTheWay(usual->path())) return usual;
    Object* chosen = chooseButton(false);
    return chosen ? chosen : usual;
}

Object* DailyPlayer::next() {
    const double now = gameClock().realTime;
    Object* button = decide();
    if (button) {
        tapping.raise(*button);
        idleSince_ = now;
    } else if (now > idleSince_ + 2 * Patience && OpenPopupContainer::GetOpenPopupCount() > 0) {
        state<Input>().key("back");  // closes what has no button, such as an explanation
        idleSince_ = now;
    }
    return button;
}

}  // namespace vantorel
