// Finds a popup of the current scene by its class. A popup is built the first time that somebody needs it:
//
//     openPopup<GiftPopup>();
//     getPopup<NotEnoughKeysPopupController>().OpenPopup(truck);
//     if (auto* gift = builtPopup<GiftPopup>()) gift->ClosePanel();
//
// The class is that of any component on the popup's top object. No lookup searches the scene tree.
#pragma once
#include "core/vantorel.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Every popup calls this when it wakes, so that one made with create() is found too.
void registerPopup(PopOpenCloseAnim&);

bool hasPopup(const ComponentType&);
Component* builtPopup(const ComponentType&);
Component& getPopup(const ComponentType&);

/// Returns whether the scene has the popup, built or not. Doesn't build it.
template <class T>
bool hasPopup() {
    return hasPopup(T::componentType());
}

/// Returns the popup, or null when it isn't built, and so isn't open either. Doesn't build it.
template <class T>
T* builtPopup() {
    return static_cast<T*>(builtPopup(T::componentType()));
}

/// Returns the popup, and builds it if necessary. Throws when the scene doesn't have it.
template <class T>
T& getPopup() {
    return static_cast<T&>(getPopup(T::componentType()));
}

/// Opens the popup, and builds it if necessary. Throws when the scene doesn't have it.
template <class T>
T& openPopup() {
    T& popup = getPopup<T>();
    popup.object().template need<PopOpenCloseAnim>().OpenPanel();
    return popup;
}

/// The type of a popup's `instance` member: `->` is getPopup, and a test for null is hasPopup.
template <class T>
struct PopupRef {
    explicit operator bool() const { return hasPopup<T>(); }
    T& operator*() const { return getPopup<T>(); }
    T* operator->() const { return &getPopup<T>(); }
};

}  // namespace vantorel
