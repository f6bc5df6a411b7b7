/*
 * Draws the dice board and plays rolls on it. A click asks the event for a roll, which is stored
 * before anything moves, and PlayDice then acts it out: dice, steps, the cell, a flying key, the
 * chest and the reward. During this the event may already hold a new board, so the animation uses
 * the Roll it was given and redraws from the event only at the end. An input lock guards a roll,
 * and isPlayingAnimation guards the flight of bought spoons.
 */
#include "events/solo/dice/dice_panel.h"

#include <array>
#include <utility>

#include "accounts/identity/identity.h"
#include "accounts/profile_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "engine/data/data.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "events/solo/dice/dice_sounds.h"
#include "events/solo/dice/spoon_pack.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "social/data/current_user.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(DiceCell)
DEFINE_COMPONENT(DiceEventPlayScript)

namespace {

// In the order of their dots, so that face n stands at n - 1, as rollDice expects.
constexpr std::array Faces{"icon_die#one",  "icon_die#two",  "icon_die#three",
                           "icon_die#four", "icon_die#five", "icon_die#six"};

/// The path leads clockwise around 9 x 5 places, from the upper left corner.
Vec2 placeOf(int cell) {
    // The centre of the table is the origin, and y grows upwards. The sides add up to 2 x (8 + 4)
    // = 24 cells, with corners at 0, 8, 12 and 20: cell 0 lies at (-4, 2) x 128.5 = (-514, 257),
    // and cell 21 in the left column at row 24 - 21 = 3.
    constexpr int Right = 8, Down = 4;
    constexpr float Distance = 128.5f;
    const auto at = [](int column, int row) {
        return Vec2{float(column) - Right / 2.f, Down / 2.f - float(row)} * Distance;
    };
    if (cell <= Right) return at(cell, 0);
    if (cell <= Right + Down) return at(Right, cell - Right);
    if (cell <= 2 * Right + Down) return at(2 * Right + Down - cell, Down);
    return at(0, 2 * (Right + Down) - cell);
}

/// A guest's portrait comes from the save, and so does that of a player whose record isn't loaded yet.
Player playerToShow() {
    if (Identity::isSignedIn() && CurrentUser::IsCurrentUserLoaded()) return CurrentUser::User();
    auto local = std::make_shared<LBUserDetail>();
    local->ID = "1234";
    local->AvtarPic = SPrefs::GetInt(ProfileKeys::AvtarKey);
    local->AvtarFrame = SPrefs::GetInt(ProfileKeys::FrameKey);
    return local;
}

PictureName plateOf(const RewardObjectStruct& cell) {
    // Claimed comes first, so an emptied key or gift cell looks like any other empty one.
    if (cell.isClaimed) return "event_picnic_plate#empty";
    if (cell.rewardType == DiceReward::Key) return "event_picnic_plate#key";
    return cell.rewardType == DiceReward::GiftBox ? "event_picnic_plate#gift" : "event_picnic_plate#plain";
}

}  // namespace

void DiceCell::show(const RewardObjectStruct& cell) {
    const bool isGift = cell.rewardType == DiceReward::GiftBox, isKey = cell.rewardType == DiceReward::Key;
    plate->picture = plateOf(cell);
    reward->object().setActive(!cell.isClaimed);
    // A gift box holds several rewards and a key is always one, so neither shows a number.
    amount->object().setActive(!cell.isClaimed && !isGift && !isKey);
    // A gift box has no single reward type to look up, hence its own picture.
    reward->picture =
        isGift ? PictureName("icon_gift") : service<RewardCatalogue>().GetRewardSprite(rewardTypeOf(cell.rewardType));
    amount->text = std::to_string(cell.amount);
}

// ---- the board

void DiceEventPlayScript::onCreated() {
    // The cells are made in the order of the board, so cells_[i] shows board cell i; the rest of
    // the popup relies on this. Testers also see the numbers, which helps them choose the steps of
    // a test roll.
    for (int i = 0; i < int(DiceBoard::Cells); i++) {
        Object& cell = create("events/dice/cell", *path, "Cell-" + std::to_string(i));
        cell.position = placeOf(i);
        cells_.emplace_back(&cell.need<DiceCell>());
        cells_.back()->index->text = CheckQNL_STORE::IsTester() ? std::to_string(i) : "";
    }
    playerAnchor->setIndex(-1);
}

void DiceEventPlayScript::onOpening() {
    // The dice and the moving spoons belong to animations and stay hidden until one starts.
    dicesObject->setActive(false);
    moveParent->setActive(false);
    profilePictureController->SetData(playerToShow());
    showBoard(event().board());
    setSpoonTexts();
}

void DiceEventPlayScript::onClosed() {
    // Closing may cut an animation short before it clears the flag and the lock itself. A flag
    // left set would keep the popup from closing next time, and a lock left behind would go on
    // blocking input.
    isPlayingAnimation = false;
    state<Input>().locks.drop(*this);
}

// Redraws everything from one board. After the chest was opened, this also closes the basket and
// greys the keys, since the new board has none claimed.
void DiceEventPlayScript::showBoard(const DiceBoard& board) {
    for (size_t i = 0; i < cells_.size(); i++) cells_[i]->show(board.cells[i]);
    playerAnchor->position = placeOf(board.playerCurrentIndex);
    centerChest->picture = "event_picnic_basket#closed";
    setKeyProgress(board.keyCount());
}

void DiceEventPlayScript::setKeyProgress(int keyCount) {
    keyCountText->text = std::to_string(keyCount) + "/" + std::to_string(DiceBoard::KeysForTheChest);
    for (size_t i = 0; i < keys.size(); i++) {
        // Keys light up from the first, whichever cells they came from: a count of 2 lights keys 0
        // and 1.
        const bool isFound = int(i) < keyCount;
        keys[i]->grey = isFound ? 0 : 1;
        keys[i]->colour.a = isFound ? 1 : .4f;
    }
}

void DiceEventPlayScript::setSpoonTexts() { spoonDetailText->text = DiceEvent::spoonText(); }

// ---- the roll

void DiceEventPlayScript::RollButtonClick() {
    if (event().leaveWhenOver(*this)) return;
    // Read before the roll, which moves the event's board on at once, and back to cell 0 when the
    // chest opens.
    const int from = event().board().playerCurrentIndex;
    if (testing->on) {
        // An empty or unreadable field gives 0, for which testRoll picks the steps at random.
        if (auto roll = event().testRoll(numberIn<int>(numberOfjumps->text).value_or(0)))
            PlayDice(from, std::move(*roll));
        return;
    }
    // Without a roll, usually for want of spoons, the spoon pack is offered instead.
    if (auto roll = event().roll())
        PlayDice(from, std::move(*roll));
    else
        OnClickSpoonBalanceBar();
}

/// Shows a roll that is already stored.
Routine DiceEventPlayScript::PlayDice(int from, DiceEvent::Roll roll) {
    // The roll is taken by value, because this routine goes on long after the click that started
    // it has returned.
    constexpr float BeforeAStep = .1f, JumpHeight = .4f, JumpSeconds = .369f;
    state<Input>().locks.take(*this);
    // The price is already paid, so the new count can show at once.
    setSpoonTexts();
    co_await rollDice(roll.steps);
    for (int step = 1; step <= roll.steps; step++) {
        co_await realSeconds(BeforeAStep);
        SoundManager::PlayGameplayAudios(DiceSounds::DICE_EVENT_BLOCK_MOVE);
        // Steps wrap around the path: 4 steps from cell 22 pass 23, 0 and 1 and end on 2.
        const Object& next = cells_[size_t(from + step) % cells_.size()]->object();
        co_await jumpTo(*playerAnchor, next.worldPosition(), JumpHeight, JumpSeconds).realTime();
    }
    dicesObject->setActive(false);

    // Taken from roll.landed, as the event's board may already be the next one.
    DiceCell& cell = *cells_[size_t(roll.landed.playerCurrentIndex)];
    cell.show(roll.landed.cells[size_t(roll.landed.playerCurrentIndex)]);
    // roll.cell is the state before landing, so a key that was collected earlier doesn't fly
    // again.
    if (!roll.cell.isClaimed && roll.cell.rewardType == DiceReward::Key)
        co_await flyKey(cell.object(), roll.landed.keyCount());
    if (roll.chest) co_await openChest(std::move(roll.chest));
    // Released before the reward appears, so that the player can respond to it.
    state<Input>().locks.drop(*this);
    if (roll.reward) Payout::show(std::move(roll.reward));
    showBoard(event().board());
}

Routine DiceEventPlayScript::rollDice(int sum) {
    constexpr int Tumbles = 10;
    constexpr float Seconds = 1, FullTurn = 360;
    SoundManager::PlayGameplayAudios(DiceSounds::DICE_EVENT_DICE_ROLL);
    dicesObject->setActive(true);
    dicesObject->scale = {};
    scaleTo(*dicesObject, 1, Seconds / 3).ease(Ease::OutBack).realTime();
    // Growing and spinning aren't awaited; they run while the pictures change below. The ten
    // tumbles take .6 seconds and the final faces stand for .4, which makes one second in all.
    for (const auto& die : {dice1, dice2}) {
        die->object().rotation = -FullTurn;
        change(die->object(), die->object().rotation, 0, Seconds * .8f).ease(Ease::OutCubic).realTime();
    }
    for (int i = 0; i < Tumbles; i++) {
        dice1->picture = game().random.pick(std::vector<const char*>(Faces.begin(), Faces.end()));
        dice2->picture = game().random.pick(std::vector<const char*>(Faces.begin(), Faces.end()));
        co_await realSeconds(Seconds * .6f / Tumbles);
    }
    // The sum is split in halves, and the second die takes the odd dot: 7 shows 3 and 4, 12 shows
    // two sixes. The max keeps the first die at one for a sum of 1.
    dice1->picture = Faces.at(size_t(std::max(sum / 2, 1) - 1));
    dice2->picture = Faces.at(size_t(sum - sum / 2 - 1));
    co_await realSeconds(Seconds * .4f);
}

Routine DiceEventPlayScript::flyKey(Object& cell, int keyCount) {
    constexpr float JumpHeight = .5f, JumpSeconds = 1;
    SoundManager::PlayGameplayAudios(DiceSounds::DICE_EVENT_KEY_ADD_SOUND_SPARKLE);
    // The new key belongs to the last lit place, so the second key flies to index 1. The count
    // includes the key just found and is at least 1; the min covers boards with more than four.
    Object& target = keys.at(size_t(std::min(keyCount, DiceBoard::KeysForTheChest)) - 1)->object();
    Object& key = copy(target, *path, "FlyingKey");
    // The copy comes from a place that is still greyed and faint, so both are undone for the
    // flight.
    key.need<Image>().grey = 0;
    key.need<Image>().colour.a = 1;
    key.setWorldPosition(cell.worldPosition());
    co_await jumpTo(key, target.worldPosition(), JumpHeight, JumpSeconds).realTime();
    destroy(key);
    // The place lights up only when the key has arrived.
    setKeyProgress(keyCount);
}

/// The four keys open the basket, and its contents come out.
Routine DiceEventPlayScript::openChest(std::shared_ptr<Payout> payout) {
    constexpr float ShakeSeconds = 1, OpenSeconds = 1.2f;
    SoundManager::PlayGameplayAudios(DiceSounds::DICE_EVENT_KEY_INSERT_IN_LOCK);
    co_await shake(centerChest->object(), centerChest->object().scale, .12f, ShakeSeconds).realTime();
    centerChest->picture = "event_picnic_basket#open";
    sparks->play();
    SoundManager::PlayGameplayAudios(DiceSounds::DICE_EVENT_BOX_FIRST_TIME_OPEN_SPARKLE);
    // Not awaited, so the wait of the same length below covers both the punch and the sparks.
    punch(centerChest->object(), centerChest->object().scale, {.2f, .2f}, OpenSeconds, 3).realTime();
    co_await realSeconds(OpenSeconds);
    // PlayDice took the lock, but the player has to be able to close the payout that this routine
    // now waits for.
    state<Input>().locks.drop(*this);
    const Shown shown = Payout::show(std::move(payout));
    // Holds the routine until the payout reports its end, so PlayDice doesn't show the next board
    // behind it.
    Answer<bool> over;
    shown->listen(*this, [over] { over.give(true); });
    co_await over;
}

// ---- spoons and the basket

void DiceEventPlayScript::_CheatRemoveSpoons() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    DiceEvent::testRemoveSpoons();
    const std::string english = "Spoon Set to 0";
    ToastMessageController::ShowToastMessage(english, false);
    setSpoonTexts();
}

void DiceEventPlayScript::OnClickSpoonBalanceBar() { openPopup<DiceEvent_SpoonPack>(); }

void DiceEventPlayScript::OnClickCenterChest() {
    // Shows the same chest_ that the fourth key pays, coins included.
    RewardPopController::ViewRewardsInfo(event().collectableReward(), centerChest->object(),
                                         CommonRewardPop::SetAnchor::Bottom);
}

void DiceEventPlayScript::CloseDiceEventPanel() {
    // Refuses while spoons are flying; the end of that animation or onClosed clears the flag.
    if (!isPlayingAnimation) ClosePanel();
}

// Lets bought spoons fly from start to the counter. They pop up first, then jump and shrink at the
// same time. The text changes only on arrival, although the count may have been stored long
// before.
void DiceEventPlayScript::PlaySpoonMoveAnimation(int amount, Vec2 start) {
    constexpr float scaleTime = .3f, jumpTime = .6f, scaleBackAmount = .7f, scaleBackTime = .65f, JumpHeight = 5;
    isPlayingAnimation = true;
    moveAmountText->text = std::to_string(amount);
    moveParent->setActive(true);
    moveParent->setWorldPosition(start);
    moveParent->scale = {};
    Sequence(*this)
        .append(scaleTo(*moveParent, 1, scaleTime).ease(Ease::OutBack))
        .append(jumpTo(*moveParent, moveTarget->worldPosition(), JumpHeight, jumpTime))
        .join(scaleTo(*moveParent, scaleBackAmount, scaleBackTime))
        .realTime()
        .then([this] {
            moveParent->setActive(false);
            punch(*moveTarget, moveTarget->scale, {.3f, .3f}, .4f, 3).realTime();
            setSpoonTexts();
            isPlayingAnimation = false;
        });
}

}  // namespace vantorel
