// Owns all objects of a run and calls the lifecycle callbacks of their components.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/scene/object.h"

namespace engine {

class World {
public:
    World();
    ~World();

    Object& scene() const { return *scene_; }  // the root of the current scene
    Object& kept() const { return *kept_; }    // the root of the objects that outlive scenes
    /// Destroys the current scene immediately and returns the root of a new, empty one.
    Object& replaceScene(const std::string& name);

    // The steps of a frame.
    void start();
    void update(float seconds);
    void lateUpdate(float seconds);
    void sweep();  // deletes what destroy() marked

    void clear();  // destroys all objects at the end of a run

    void destroy(Object&);
    void destroy(Component&);
    /// Copies an object with its children and listed fields. References within the tree point at the copies.
    Object& copy(const Object&, Object& parent, const std::string& id = {});
    void each(const std::function<void(Component&)>&) const;  // visits running components in tree order

private:
    friend class Object;
    friend class Component;
    void treeChanged(Object&);  // updates a subtree after its active flag or its parent changed
    void wake(Component&);
    void wakeOnly(Component&);
    void enable(Component&);
    void disable(Component&);
    void end(Object&);

    std::unique_ptr<Object> top_;
    Object *scene_ = nullptr, *kept_ = nullptr;
    std::vector<Ref<Component>> starting_;
    std::vector<Component*> updating_, updatingLate_;  // a disabled one leaves a null until the frame ends
    bool holes_ = false;
    std::vector<Ref<Object>> doomed_;
    std::vector<Ref<Component>> doomedComponents_;
};

/// Marks an object or a component for destruction at the end of the frame.
void destroy(Object&);
void destroy(Component&);
Object& copy(const Object&, Object& parent, const std::string& id = {});
/// Lets the object and its children survive scene changes.
void keep(Object&);

// ---- Searches go through the scene, then the kept objects. They skip inactive objects unless `alsoInactive` is set.
std::vector<Object*> findAll(const std::function<bool(const Object&)>&, bool alsoInactive = false);
Object* findByName(std::string_view name, bool alsoInactive = false);
World& world();

template <class T>
std::vector<T*> findAll(bool alsoInactive = false) {
    auto all = world().scene().allInChildren<T>(alsoInactive);
    auto kept = world().kept().allInChildren<T>(alsoInactive);
    all.insert(all.end(), kept.begin(), kept.end());
    return all;
}
template <class T>
T* findFirst(bool alsoInactive = false) {
    T* found = world().scene().getInChildren<T>(alsoInactive);
    return found ? found : world().kept().getInChildren<T>(alsoInactive);
}

// ---- singletons: static inline Ref<X> instance;
/// Makes `self` the instance. If there already is another, it destroys the object of `self` and returns false.
template <class T>
bool firstStays(Ref<T>& instance, T& self) {
    if (instance && instance != &self) {
        destroy(self.object());
        return false;
    }
    instance = &self;
    return true;
}
/// Makes `self` the instance unless there already is one. Duplicates are not destroyed.
template <class T>
void firstWins(Ref<T>& instance, T& self) {
    if (!instance) instance = &self;
}

}  // namespace engine
