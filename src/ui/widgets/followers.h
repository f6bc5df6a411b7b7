// Components that copy another object's position or size at the end of each frame. The Raise functions update them
// at once.
#pragma once
#include "core/vantorel.h"
#include "engine/view/layout.h"
#include "ui/widgets/layout_refresher.h"

namespace vantorel {

class ContentFollower : public Arranged {
    COMPONENT_FROM(ContentFollower, Arranged, targetRectTransform, followerType, offset)
    INNER_ENUM(FollowerType, ANCHORED_POSITION_FOLLOWER, WORLD_POSITION_FOLLOWER)

    Ref<Object> targetRectTransform;
    /// Chooses between copying Object::position (for objects with the same anchors) and the world position.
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
    Vec2 minMaxWidthClamp, minMaxHeightClamp;  // a maximum of 0 means no limit

    static void RaiseOnSizeChange() { LayoutRefresher::RaiseOnLayoutRefresh(); }
    bool measure() override;
};

/// Copies the target's height, but only when OnSetObjectHeight is called.
class ContentHeightSetter : public Component {
    COMPONENT(ContentHeightSetter, targetRectTransform, heightOffset)
    ACTIONS(OnSetObjectHeight)

    Ref<Object> targetRectTransform;
    int heightOffset = 0;  // added to the target's height

    void OnSetObjectHeight();
};

}  // namespace vantorel
