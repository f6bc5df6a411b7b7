// The popup of the car race: five cars drive to the finish.
#pragma once
#include "events/rivals/races.h"
#include "events/rivals/rival_popup.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

/// A lane of the track, with its driver: template events/rivals/car_race_lane.
class CarRaceLane : public Component {
    COMPONENT(CarRaceLane, card, portrait, teamIcon, DisplayName, ScoreText, car, wheels, start, finish, RankHighlight,
              RankImg, pace)
    ACTIONS(AboutUserClick, ViewBtnClick, RankButtonClick)

    Ref<Image> card;
    Ref<ProfilePictureController> portrait;
    Ref<Image> teamIcon;  // of the player's team
    Ref<Text> DisplayName, ScoreText;
    Ref<Object> car;
    std::vector<Ref<Object>> wheels;
    float start = 0, finish = 0;  // where the car stands without a won level, and with the last one
    Ref<Object> RankHighlight;    // behind the player's medal
    Ref<Image> RankImg;           // a tap shows what the rank pays
    Ref<Text> pace;               // for testers

    void show(const CarRace&, const RivalGroup&, const Rival&, float seconds);
    void AboutUserClick();
    void ViewBtnClick();
    void RankButtonClick();

private:
    void moveCar(float x);

    bool isPlayer_ = false;
    std::string team_;
    std::vector<RewardDataType> prize_;
};

/// Opens the trophy of the player's rank.
class CarRace_ClaimButton : public Component {
    COMPONENT(CarRace_ClaimButton, button, RankImg, TrophyImg, ClaimText)

    Ref<Button> button;
    Ref<Image> RankImg, TrophyImg;
    Ref<Text> ClaimText;

    void SetData(int rank, bool isClaimed);
};

class CarRace_PlayAreaPopup : public RivalPopup {
    COMPONENT_FROM(CarRace_PlayAreaPopup, RivalPopup, lanes, claimButton, time)
    ACTIONS(ShowRewards)

    std::vector<Ref<CarRaceLane>> lanes;  // in the order of the group
    Ref<CarRace_ClaimButton> claimButton;
    Ref<Text> time;  // the window's countdown, which the track covers

    void ClaimButtonClick() override;
    /// A race that is over ends when the popup closes. If the player has a prize then, this asks first.
    void ClosePlayAreaPopup() override;
    void ShowRewards(int rank);

    void onOpening() override;

protected:
    void showRace(const RivalGroup& last, const RivalGroup& now) override;
    void moveOn(const RivalGroup& now, float seconds) override;
    void raceClosed() override;

private:
    CarRace& race() const { return dynamic_cast<CarRace&>(event()); }
    Routine countDown();

    bool givesUpPrize_ = false;
};

}  // namespace vantorel
