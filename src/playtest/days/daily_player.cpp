#include "playtest/days/daily_player.h"

#include <algorithm>
#include <utility>

#include "core/store/my_db.h"
#include "engine/input/input.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "engine/ui/scroll_view.h"
#include "levelplay/driver/game_controller.h"
#include "progression/start/new_level_panel.h"

namespace vantorel {
namespace {

constexpr double TimeToForget = 240;  // seconds until a button that was tapped is of interest again

/// These are left to the PlayerBot.
bool isPlayersWay(const std::string& path) {
    for (const char* popup : {"/LevelStart/", "/Upgrades/", "/LivesPanel/", "Start/", "/Languages/"})
        if (path.find(popup) != path.npos) return true;
    return false;
}

}  // namespace

DailyPlayer::DailyPlayer(const PlayerPlan& plan) : PlayerBot(plan.reaction, plan.slips), plan_(plan) {}

bool DailyPlayer::wantsToPay(const ButtonLook& look) const {
    using Price = ButtonLook::Price;
    switch (look.price) {
        case Price::Free:
            return true;
        case Price::Ad:
            return game().random.chance(.4f);
        case Price::Coins:
            return look.amount * 5 < MyDB::GetRewardData(RewardType::Coin);
        case Price::Diamonds:
            return look.amount * 5 < MyDB::GetRewardData(RewardType::Diamond);
        case Price::Money:
            return plan_.buys && game().random.chance(.1f);
    }
    return false;
}

/// Returns how much the player would like to tap the button. What is below 1 isn't worth a tap.
float DailyPlayer::appeal(const ButtonLook& look) {
    if (look.deletes) return 0;
    if (look.closes) return 1;
    const Habituation& known = known_[look.path];
    const bool isFresh = game().clock.realTime > known.last + TimeToForget;
    const int taps = isFresh ? 0 : known.taps;
    float appeal = look.hasNews ? 8 : 0;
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
            break;
    }
    return appeal - 2 * float(taps);
}

Object* DailyPlayer::choose() {
    std::multimap<float, ButtonLook, std::greater<>> wanted;
    for (const ButtonLook& look : buttonsOnScreen())
        if (const float appeal = this->appeal(look); appeal >= 1) wanted.emplace(appeal, look);
    for (const auto& [appeal, look] : wanted) {
        if (auto* list = look.object->getInParents<ScrollView>()) list->reveal(*look.object);
        if (!aimAt(*look.object).problem.empty()) continue;
        Habituation& known = known_[look.path];
        if (game().clock.realTime > known.last + TimeToForget) known.taps = 0;
        known.taps++;
        known.last = game().clock.realTime;
        if (look.closes || wantsToPay(look)) return look.object.get();
    }
    return nullptr;
}

Object* DailyPlayer::next() {
    Object* usual = PlayerBot::next();
    if (GameController::instance || (usual && isPlayersWay("/" + usual->path()))) {
        if (usual) tapping.raise(*usual);
        return usual;
    }
    Object* chosen = choose();
    if (!chosen) chosen = usual;
    if (chosen) tapping.raise(*chosen);
    return chosen;
}

}  // namespace vantorel
