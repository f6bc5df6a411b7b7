// What the game asks the player on its own account.
#include "core/platform.h"
#include "core/service.h"
#include "core/services/device_settings.h"
#include "core/session/player_state.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engine/loading/scenes.h"
#include "support/game_test.h"
#include "ui/outside_pages.h"
#include "ui/prompts/notification_popup_controller.h"
#include "ui/prompts/rate_us_script.h"
#include "ui/reward_presenter.h"

using namespace vantorel;

namespace {

// Sets up the stored data and one canvas to hang the prompts on. The prompts take `close` as the
// callback for when they are done, so `closed` counts how often the next panel would get its turn.
struct Prompts : GameTest {
    Prompts() {
        MyDB::installWhenFresh();
        layer.add<Canvas>();
    }
    Object& layer = world().scene().add("Popups");
    int closed = 0;
    std::function<void()> close = [this] { closed++; };
};

struct Phone : DeviceSettings {
    bool allowed = false;
    bool allowsNotifications() const override { return allowed; }
};

}  // namespace

TEST_F(Prompts, RatingIsAskedForAfterALevelAndNotTooOften) {
    create("ui/rate_us", layer);
    // Has to run again before a question that may get a yes: asking uses the flag up, even when
    // the answer is no.
    auto completeLevel = [] { playerState<RateUsScript::LastLevel>().IsLevelComplete = true; };
    auto asks = [] { return RateUsScript::CheckRateUsPopupOn(); };

    completeLevel();
    EXPECT_FALSE(asks()) << "too early";
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 4);
    EXPECT_FALSE(asks()) << "once for each level";
    completeLevel();
    EXPECT_TRUE(asks());
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 9);
    state<GameTimeRecord>().TimeSinceStart = 5 * 60;
    completeLevel();
    EXPECT_TRUE(asks());

    auto& prompt = *RateUsScript::instance;
    prompt.InitialPanelOpenCall(close);
    steps(1);
    // Stars count from zero, as 4 stands for five stars further down. So 3 is the fourth star and
    // leads to the rating link, while 1, the second star, opens the panel for few stars in the
    // next test.
    prompt.SetRateUsStar(3);
    prompt.OpenRateUseForSelectedStar();
    steps(1);
    EXPECT_EQ(closed, 1);
    EXPECT_EQ(service<OutsidePages>().lastOpened, ExtentionMethods::GetRateUsLink());

    completeLevel();
    EXPECT_FALSE(asks()) << "for an hour and a half";
    // Plays a later visit with a new prompt object, so the time of the last question can't be kept
    // in the old one. The minutes add up over the calls: 80 is short of an hour and a half, 80 +
    // 20 = 100 is past it.
    auto visitLater = [&](double minutes) {
        game.clock.utc = game.clock.utc + Span::minutes(minutes);
        destroy(RateUsScript::instance->object());
        steps(.1);
        create("ui/rate_us", layer);
        completeLevel();
        return asks();
    };
    EXPECT_FALSE(visitLater(80));
    EXPECT_TRUE(visitLater(20));
    SPrefs::SetInt("UserRatedStar", 4);
    completeLevel();
    EXPECT_FALSE(asks()) << "five stars are enough";
}

TEST_F(Prompts, AFewStarsLeadToTheMakersInsteadOfTheStore) {
    create("ui/rate_us", layer);
    auto& prompt = *RateUsScript::instance;
    prompt.InitialPanelOpenCall(close);
    steps(1);
    prompt.SetRateUsStar(1);
    prompt.OpenRateUseForSelectedStar();
    EXPECT_TRUE(prompt.m_3orLessStarPanel->activeInTree());
    // The callback is held back until the complaint button has been pressed.
    EXPECT_EQ(closed, 0);
    prompt.ComplainButtonClick();
    steps(1);
    EXPECT_EQ(service<OutsidePages>().lastOpened, ExtentionMethods::getCommunityLink());
    EXPECT_EQ(closed, 1);
}

TEST_F(Prompts, TheNotificationRewardIsMarkedBeforeItIsCollected) {
    // Passes `mark` on but swaps the last callback for an empty one, like a player who leaves
    // before collecting.
    struct NeverCollected : RewardPresenter {
        void GenerateSpecificReward(const RewardDataType& reward, const std::string& header, const std::string& source,
                                    const std::string& receipt, const std::function<void()>& mark,
                                    std::function<void()>) override {
            RewardPresenter::GenerateSpecificReward(reward, header, source, receipt, mark, [] {});
        }
    };
    provide<RewardPresenter>(std::make_unique<NeverCollected>());
    auto phone = std::make_unique<Phone>();
    phone->allowed = true;
    provide<DeviceSettings>(std::move(phone));
    auto& prompt = create("ui/notification_prompt", layer).need<NotificationPopupController>();
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);
    // The second round has the same permission and the same taps, so a mark that waited for the
    // collecting would let the balance rise by 10 instead of 5.
    for (int time = 0; time < 2; time++) {
        prompt.OpenPopup();
        steps(1);
        prompt.TurnOnClick();
        prompt.onFocus(true);
    }
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 5);
}

TEST_F(Prompts, AllowingNotificationsIsRewardedOnce) {
    auto phone = std::make_unique<Phone>();
    // Moving the pointer hands over ownership but leaves the object where it is, so this reference
    // can still change the permission later.
    Phone& settings = *phone;
    provide<DeviceSettings>(std::move(phone));
    auto& prompt = create("ui/notification_prompt", layer).need<NotificationPopupController>();
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);

    prompt.InitialPanelOpenCall(close);
    steps(1);
    prompt.TurnOnClick();
    // Getting the focus back stands for the return from the device's settings. The permission
    // counts at that moment, so a refusal gives nothing and a later return can still succeed.
    prompt.onFocus(true);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds) << "refused";
    settings.allowed = true;
    prompt.onFocus(true);
    steps(1);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 5);
    EXPECT_EQ(closed, 1);

    prompt.InitialPanelOpenCall(close);
    // No time has passed since the call: the callback has to run within it, or whatever comes next
    // would wait for a panel that doesn't open.
    EXPECT_EQ(closed, 2) << "only once in a run, but the next panel may open";
    prompt.OpenPopup();
    steps(1);
    prompt.TurnOnClick();
    prompt.onFocus(true);
    steps(1);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 5);
}

TEST_F(Prompts, TheNoteOnTrackingStaysForASecondAndOnlyOnIOS) {
    const auto isShown = [this](Platform::System system, double seconds) {
        platform().system = system;
        const Ref<Object> prompt = &create("ui/tracking_prompt", layer);
        steps(seconds);
        // The prompt may be destroyed by now, so the reference is tested before it is used.
        return prompt && prompt->activeInTree();
    };
    EXPECT_FALSE(isShown(Platform::System::Android, .1));
    EXPECT_TRUE(isShown(Platform::System::iOS, .5));
    EXPECT_FALSE(isShown(Platform::System::iOS, 1.1));
}
