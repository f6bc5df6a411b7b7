// Themed packs that the shop shows for a while, hides, and replaces by the next theme of the month. They are switched
// off: the setting shop.monthlyOffers turns them on.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/date.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "engine/ui/image.h"
#include "leveldata/cache/download_text_cacher.h"

namespace vantorel {

inline const Setting<bool> MonthlyOffers("shop.monthlyOffers", false, "Shows the monthly offers in the shop.");

struct Offer {
    int offerMonth = 0, offersAvailable = 0;  // how many themes this month has
    RECORD(Offer, offerMonth, offersAvailable)
};
struct OfferList {
    std::vector<Offer> offer;
    RECORD(OfferList, offer)
};
/// The list that the content server can replace: assets/data/shop/monthly_offers.json
struct OfferData {
    OfferList offerList;
    int allOffersCount = 0;  // above 0, it is the number of themes of every month
    RECORD(OfferData, offerList, allOffersCount)

    bool IsOfferExist(int month, int offerID) const;
};

/// The theme that is running, as it is stored.
struct MonthlyOfferPersistantData {
    int offerShowedID = 0;  // from 1
    std::string offerStartedTime;
    RECORD(MonthlyOfferPersistantData, offerShowedID, offerStartedTime)
};

/// Raised when the next theme has begun, and when one is hidden.
struct MonthlyOfferPackDataChange : Signal<> {};
struct MonthlyOfferPackVisibleOver : Signal<> {};

class MonthlyOfferPackManager : public Component {
    COMPONENT(MonthlyOfferPackManager, offerRunTimeInMinutes, offerHideTimeInMinutes, offerOrientationType)
    INNER_ENUM(OfferOrientationType, PORTRAIT, LANDSCAPE)

    static inline Ref<MonthlyOfferPackManager> Instance;

    int offerRunTimeInMinutes = 10, offerHideTimeInMinutes = 20;
    OfferOrientationType offerOrientationType = OfferOrientationType::PORTRAIT;

    int theme() const { return running_ ? running_->offerShowedID : 0; }  // 0 while the offers are switched off
    bool isVisible() const { return running_ && untilHidden().ticks > 0; }
    Span untilHidden() const;  // negative while the theme is hidden
    Span untilNextTheme() const;

    void OnTextDownloadCallback(const TextLoadProcessResult&);  // takes the content server's list
    std::string GetOfferDataStorageLink() const;                // where that list is

    void onWake() override;
    void onStart() override;
    void onUpdate(float) override;

private:
    void OnOfferDataInitialized();
    void InitailizeNewOfferData();
    void OnMonthlyOfferTimerOver();
    static void SetRandomOffer();

    OfferData offerData_;
    std::optional<MonthlyOfferPersistantData> running_;
    Date started_;
    bool wasVisible_ = false;
};

/// The card in the shop. Each run draws another background until all were shown.
class MonthlyOfferPackPurchaser : public Component {
    COMPONENT(MonthlyOfferPackPurchaser, BackGroundImg, offerSpriteNames)

    Ref<Image> BackGroundImg;
    std::vector<PictureName> offerSpriteNames;

    void onEnable() override { SetNEWBGImage(); }

private:
    void SetNEWBGImage();
    std::vector<int> addedOfferIndex;
};

}  // namespace vantorel
