// A node of the scene tree. An object owns its children and components; all other code holds a Ref.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/math.h"
#include "engine/base/ref.h"
#include "engine/scene/component.h"

namespace engine {

/// The world and the UI share one coordinate system: y points up and angles are counterclockwise. Every object is a
/// rectangle around its pivot; most world objects have size 0. A unit is one reference pixel under a canvas, and 100
/// reference pixels in the world.
class Object final : public Mortal {
public:
    /// Names and tags need not be unique, and gameplay changes them. Paths use the id instead.
    std::string name, tag;

    Vec2 position;  // the pivot's offset from the anchors
    float rotation = 0;
    Vec2 scale{1, 1};
    Vec2 size;                                      // added to the distance between the anchors
    Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f};  // fractions of the parent; if they differ, it stretches
    Vec2 pivot{.5f, .5f};

    explicit Object(std::string id);
    ~Object() override;

    /// The id is unique among siblings. An object whose id is taken gets a number: "Plate", "Plate-2".
    const std::string& id() const { return id_; }
    std::string path() const;  // ids from the scene down: "Kitchen/Fryer/Flame"

    // ---- the tree
    Object* parent() const { return parent_; }
    int childCount() const { return int(children_.size()); }
    Object& child(int index) const { return *children_.at(size_t(index)); }
    std::vector<Object*> children() const;
    bool isInside(const Object& ancestor) const;  // also true for the ancestor itself
    Object& add(std::string id);
    /// Makes this the last child of `parent`. With `stay` it keeps its world position, rotation and scale.
    void setParent(Object& parent, bool stay = true);
    int index() const;   // among its siblings: later ones are drawn over earlier ones
    void setIndex(int);  // an index out of range moves it to the end

    /// Finds an object by a relative path of ids: "Plate/Food", "../Lamp", ".". A path that starts with "/" is looked
    /// up in the scene and then among the kept objects. Returns null if there is none.
    Object* find(std::string_view path) const;
    Object& need(std::string_view path) const;  // like find, but throws if there is none

    // ---- activation
    bool active() const { return active_; }  // its own flag, whatever its parents' state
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

    /// Returns the first component that is a T, or null. T may be an interface.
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
    T* getInParents() const {  // starts with this object
        for (const Object* o = this; o; o = o->parent_)
            if (T* found = o->get<T>()) return found;
        return nullptr;
    }
    /// Searches depth first, starting with this object. Skips inactive objects unless `alsoInactive` is set.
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

    // ---- transforms
    Box box() const;          // its rectangle around the pivot
    Transform local() const;  // from its own coordinates to its parent's
    Transform world() const;
    Vec2 worldPosition() const { return world().origin; }
    void setWorldPosition(Vec2);
    Vec2 localPosition() const { return local().origin; }  // relative to the parent's pivot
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

/// Resolves a path from a scene file or an action. A component is named by the path of its object.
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
