// A rewarded ad that is always ready, and that ends when the test says so:
//
//     ReadyAds& ads = ReadyAds::provide();
//     panel.WatchAds();
//     ads.watcher->GiveAdWatchReward();
#pragma once
#include "core/services/ads_service.h"

struct ReadyAds : vantorel::AdsService {
    engine::Ref<vantorel::IAdRewardProvider> watcher;  // who has asked for the ad

    static ReadyAds& provide() {
        vantorel::provide<vantorel::AdsService>(std::make_unique<ReadyAds>());
        return static_cast<ReadyAds&>(vantorel::service<vantorel::AdsService>());
    }
    bool IsRewardedVideoAdReady() const override { return true; }
    void WatchAdToGetReward(engine::Ref<vantorel::IAdRewardProvider> who, std::function<void(bool)>,
                            vantorel::WatchAdTypes) override {
        watcher = who;
    }
};
