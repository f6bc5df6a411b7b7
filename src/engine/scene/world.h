// All living objects of a run, and the order in which they live.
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

    Object& scene() const { return *scene_; }  // parent of all that ends with the scene
    Object& kept() const { return *kept_; }    // parent of what outlives scenes
    /// Ends the present scene at once and starts an empty one. Its objects are built switched off and then woken.
    Object& replaceScene(const std::string& name);

    // The steps of a frame.
    void start();
    void update(float seconds);
    void lateUpdate(float seconds);
    void sweep();  // what was destroyed goes now

    void clear();  // ends everything, at the end of a run

    void destroy(Object&);
    void destroy(Component&);
    /// A copy of the living tree: described fields, names, children, and references inside it turned to the copies.
    Object& copy(const Object&, Object& parent, const std::string& id = {});
    void each(const std::function<void(Component&)>&) const;  // all running components, in tree order

private:
    friend class Object;
    friend class Component;
    void treeChanged(Object&);  // switches on or off what its switch and place now say
    void wake(Component&);
    void wakeOnly(Component&);
    void enable(Component&);
    void disable(Component&);
    void end(Object&);

    std::unique_ptr<Object> top_;
    Object *scene_ = nullptr, *kept_ = nullptr;
    std::vector<Ref<Component>> starting_;
    std::vector<Component*> updating_, updatingLate_;  // null where one has left, until the frame's end
    bool holes_ = false;
    std::vector<Ref<Object>> doomed_;
    std::vector<Ref<Component>> doomedComponents_;
};

/// At the end of the frame. Until then it lives on.
void destroy(Object&);
void destroy(Component&);
Object& copy(const Object&, Object& parent, const std::string& id = {});
/// It and its children survive scene changes.
void keep(Object&);

// ---- search: in tree order, the scene before what is kept; switched-off objects only when asked for
std::vector<Object*> findAll(const std::function<bool(const Object&)>&, bool alsoInactive = false);
Object* findByName(std::string_view name, bool alsoInactive = false);
std::vector<Object*> findByTag(std::string_view tag, bool alsoInactive = false);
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
/// The first one stays; a copy destroys its object. False for a copy.
template <class T>
bool firstStays(Ref<T>& instance, T& self) {
    if (instance && instance != &self) {
        destroy(self.object());
        return false;
    }
    instance = &self;
    return true;
}
/// The first one is the instance; copies live on beside it.
template <class T>
void firstWins(Ref<T>& instance, T& self) {
    if (!instance) instance = &self;
}

}  // namespace engine
