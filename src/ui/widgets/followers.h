// Things that stand where another object stands, or are as large as it. They keep up by themselves; the Raise functions
// are for who can't wait for the frame's end.
#pragma once
#include "core/vantorel.h"
#include "engine/view/layout.h"
#include "ui/widgets/layout_refresher.h"

namespace vantorel {

class ContentFollower : public Arranged {
    COMPONENT_FROM(ContentFollower, Arranged, targetRectTransform, followerType, offset)
    INNER_ENUM(FollowerType, ANCHORED_POSITION_FOLLOWER, WORLD_POSITION_FOLLOWER)

    Ref<Object> targetRectTransform;
    /// By Object::position, for objects that are anchored alike, or by the place in the world.
    FollowerType followerType = FollowerType::ANCHORED_POSITION_FOLLOWER;
    Vec2 offset;

    static void RaiseOnUpdateContentFollower() { LayoutRefresher::RaiseOnLayoutRefresh(); }
    bool arrange() override;
};

class ContentSizeFollower : public Arranged {
    COMPONENT_FROM(ContentSizeFollower, Arranged, targetRectTransform, isChangeWidth, extraWidthToAdd, minMaxWidthClamp,
                   isChangeHeight, extraHeightToAdd, minMaxHeightClamp)

    Ref<Object> targetRectTransform;
    bool isChangeWidth = false, isChangeHeight = false;
    float extraWidthToAdd = 0, extraHeightToAdd = 0;
    Vec2 minMaxWidthClamp, minMaxHeightClamp;  // a maximum of 0 is none

    static void RaiseOnSizeChange() { LayoutRefresher::RaiseOnLayoutRefresh(); }
    bool measure() override;
};

/// Takes the other's height only when it is told to.
class ContentHeightSetter : public Component {
    COMPONENT(ContentHeightSetter, targetRectTransform, heightOffset)
    ACTIONS(OnSetObjectHeight)

    Ref<Object> targetRectTransform;
    int heightOffset = 0;  // what it is higher

    void OnSetObjectHeight();
};

}  // namespace vantorel
