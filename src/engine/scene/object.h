// The tree of living objects. Parents own their children and components; everyone else holds a Ref.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/math.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace engine {

/// World and interface share one space: y up, angles counterclockwise. Every object is a rectangle around its pivot;
/// most objects of the world have the size 0 and are just a point. Below a canvas a unit is a reference pixel, in the
/// world it is 100 of them.
class Object final : public Mortal {
public:
    /// Game data: many objects may share a name or tag, and play changes them. Paths use the id instead.
    std::string name, tag;

    Vec2 position;  // of the pivot, from the anchors
    float rotation = 0;
    Vec2 scale{1, 1};
    Vec2 size;                                      // what it measures beyond its anchors
    Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f};  // in the parent's rectangle; apart, the object stretches with it
    Vec2 pivot{.5f, .5f};

    explicit Object(std::string id);
    ~Object() override;

    /// Unique among its siblings and never changing; a copy beside its original is numbered: "Plate", "Plate-2".
    const std::string& id() const { return id_; }
    std::string path() const;  // ids from the scene down: "Kitchen/Fryer/Flame"

    // ---- the tree
    Object* parent() const { return parent_; }
    int childCount() const { return int(children_.size()); }
    Object& child(int index) const { return *children_.at(size_t(index)); }
    std::vector<Object*> children() const;
    bool isInside(const Object& ancestor) const;  // or is it
    Object& add(std::string id);
    /// Becomes the last child there. `stay` keeps its place, turn and size on the screen.
    void setParent(Object& parent, bool stay = true);
    int index() const;   // among its siblings: later ones are drawn over earlier ones
    void setIndex(int);  // out of range: the last

    /// By ids from here: "Plate/Food", "../Lamp", "." ; a path that starts with "/" begins at the scene or a kept
    /// object.
    Object* find(std::string_view path) const;
    Object& need(std::string_view path) const;  // throws with the path and what there is instead

    // ---- on and off
    bool active() const { return active_; }  // its own switch
    bool activeInTree() const { return live_; }
    void setActive(bool);

    // ---- components
    template <class T, class... Args>
    T& add(Args&&... args) {
        auto made = std::make_unique<T>(std::forward<Args>(args)...);
        T& component = *made;
        attach(std::move(made));
        return component;
    }
    Component& add(const ComponentType&);
    const std::vector<std::unique_ptr<Component>>& components() const { return components_; }

    /// The first component that is a T, which may be an interface.
    template <class T>
    T* get() const {
        for (const auto& component : components_)
            if (auto* found = dynamic_cast<T*>(component.get())) return found;
        return nullptr;
    }
    template <class T>
    T& need() const {
        if (T* found = get<T>()) return *found;
        missing(typeid(T));
    }
    template <class T>
    T* getInParents() const {  // itself first
        for (const Object* o = this; o; o = o->parent_)
            if (T* found = o->get<T>()) return found;
        return nullptr;
    }
    /// In tree order, itself first. Switched-off objects count only when asked for.
    template <class T>
    T* getInChildren(bool alsoInactive = false) const {
        if (!alsoInactive && !active_) return nullptr;
        if (T* found = get<T>()) return found;
        for (const auto& inner : children_)
            if (T* found = inner->getInChildren<T>(alsoInactive)) return found;
        return nullptr;
    }
    template <class T>
    std::vector<T*> allInChildren(bool alsoInactive = false) const {
        std::vector<T*> all;
        collect(all, alsoInactive);
        return all;
    }

    // ---- places
    Box box() const;          // its rectangle around the pivot
    Transform local() const;  // from its own coordinates to its parent's
    Transform world() const;
    Vec2 worldPosition() const { return world().origin; }
    void setWorldPosition(Vec2);
    Vec2 localPosition() const { return local().origin; }  // from the parent's pivot, wherever the anchors are
    void setLocalPosition(Vec2);

private:
    friend class World;
    void attach(std::unique_ptr<Component>);
    Object& adopt(std::unique_ptr<Object>);
    std::unique_ptr<Object> release();
    Vec2 anchorPoint() const;
    [[noreturn]] void missing(const std::type_info&) const;
    template <class T>
    void collect(std::vector<T*>& all, bool alsoInactive) const {
        if (!alsoInactive && !active_) return;
        for (const auto& component : components_)
            if (auto* found = dynamic_cast<T*>(component.get())) all.push_back(found);
        for (const auto& inner : children_) inner->collect(all, alsoInactive);
    }

    std::string id_;
    Object* parent_ = nullptr;
    std::vector<std::unique_ptr<Component>> components_;
    std::vector<std::unique_ptr<Object>> children_;
    bool active_ = true, live_ = false, doomed_ = false;
};

// Scene files and actions name objects and components by the path of an object.
Object* objectAt(const Data& path, const Reading&);

template <class T>
struct Codec<Ref<T>> {
    static void read(const Data& data, Ref<T>& value, const Reading& how) {
        Object* found = objectAt(data, how);
        if constexpr (std::is_same_v<T, Object>)
            value = found;
        else {
            value = found ? found->get<T>() : nullptr;
            if (found && !value) throw DataError("'" + data.asText() + "' has no " + typeText(typeid(T)));
        }
    }
    static Data write(const Ref<T>& value, Enums) {
        if (!value) return {};
        if constexpr (std::is_same_v<T, Object>)
            return "/" + value->path();
        else if constexpr (std::is_base_of_v<Component, T>)
            return "/" + pathOf(*value);
        else
            return "/" + pathOf(dynamic_cast<const Component&>(*value));
    }
    static void copy(const Ref<T>& from, Ref<T>& to, const Copies& copies) {
        to = from;
        if (!from) return;
        if constexpr (std::is_polymorphic_v<T>)
            if (auto copied = copies.find(dynamic_cast<const Mortal*>(from.get())); copied != copies.end())
                to = dynamic_cast<T*>(copied->second);
    }
};

}  // namespace engine
