/*
 * Fills the popup's list from sampleGifts() when it opens. Each row keeps a copy of its gift,
 * which claim() pays and then shows again.
 */
#include "playtest/gifts/gifts_popup.h"

#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SampleGiftRow)
DEFINE_COMPONENT(SampleGiftsPopup)

void SampleGiftRow::show(const SampleGift& gift) {
    gift_ = gift;
    icon->picture = gift.picture;
    name->text = GetLocalizedString(gift.name);
    rewards->show(gift.rewards);
    claimButton->setActive(!isClaimed(gift));
    claimedMark->setActive(isClaimed(gift));
}

void SampleGiftRow::claim() {
    // Paying comes first, because show() asks isClaimed() again to swap the button for the mark.
    claimGift(gift_, rewards->object());
    show(gift_);
}

void SampleGiftsPopup::onOpening() {
    list->show(int(sampleGifts().size()),
               [](Object& row, int index) { row.need<SampleGiftRow>().show(sampleGifts()[size_t(index)]); });
    list->scrollTo(0);
}

}  // namespace vantorel
