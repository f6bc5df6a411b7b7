// A component gives an object behaviour. It lists its fields and actions once, for scene files, copies and scripts:
//
//     class Customer : public Component {
//         COMPONENT(Customer, patience, plate)
//         ACTIONS(leave)
//         float patience = 24;
//         Ref<Object> plate;
//         void leave();
//         void onUpdate(float seconds) override;
//     };
//
//     DEFINE_COMPONENT(Customer)  // in customer.cpp
#pragma once
#include <memory>
#include <string>
#include <typeinfo>
#include <vector>

#include "engine/base/ref.h"
#include "engine/data/describe.h"
#include "engine/scene/operation.h"

namespace engine {

class Object;
class Component;
struct Drawing;
struct Touch;

struct ComponentType {
    std::string name;
    const ComponentType* base;
    std::unique_ptr<Component> (*create)();  // null for an abstract class
    bool updates, updatesLate, draws;
    Operations operations;

    const Operation* operation(std::string_view) const;  // searches the base types too
    static const ComponentType* find(std::string_view name);
    static std::vector<const ComponentType*> all();
};

class Component : public Mortal {
public:
    Component() = default;

    Object& object() const { return *object_; }
    bool enabled() const { return enabled_; }  // its own flag, whatever the object's state
    bool running() const { return running_; }  // enabled, and its object is active in the tree
    void setEnabled(bool);

    // Lifecycle callbacks, in order. Every component of a scene wakes before any of them is enabled.
    virtual void onWake() {}
    virtual void onEnable() {}
    virtual void onStart() {}  // once, in the first frame in which it runs, before updates
    virtual void onUpdate(float /*seconds of game time*/) {}
    virtual void onLateUpdate(float) {}  // after routines, tweens and state machines
    virtual void onDisable() {}
    virtual void onDestroy() {}  // called only if onWake was

    /// Copies state that is not among the listed fields. It runs after those were copied and before onWake.
    virtual void onCopy(const Component& /*original*/) {}

    virtual void onPause(bool) {}  // the app goes to the background or returns
    virtual void onFocus(bool) {}
    virtual void onQuit() {}

    virtual void surround(Drawing&) {}  // before anything of the object is drawn
    virtual void draw(Drawing&) {}
    virtual void drawn(Drawing&) {}  // after the object's children

    virtual const ComponentType& type() const = 0;
    virtual void describe(Fields&) const {}
    const Fields& fields() const;  // the listed fields, starting with those of the base class

protected:
    static void addOperations(Operations&) {}

private:
    friend class Object;
    friend class World;
    Object* object_ = nullptr;
    int updating_ = -1, updatingLate_ = -1;
    bool enabled_ = true, running_ = false, woke_ = false, started_ = false, doomed_ = false;
};

inline Reading Operations::readingOf(Component& component) { return {.from = &component.object()}; }

/// Returns the path of the component's object.
std::string pathOf(const Component&);

// ---- registration

/// Adds a type to the registry before `main` starts. DEFINE_COMPONENT creates one for each component.
struct TypeRegistrar {
    explicit TypeRegistrar(const ComponentType& (*type)());
};

template <class... DrawingMethods>
inline constexpr bool overridesDrawing = !(std::is_same_v<DrawingMethods, void (Component::*)(Drawing&)> && ...);

/// Declares a component and lists the fields that scene files set. Needs DEFINE_COMPONENT in the .cpp file.
#define COMPONENT(Type, ...) COMPONENT_FROM(Type, ::engine::Component __VA_OPT__(, ) __VA_ARGS__)

/// Declares a component that derives from another one.
// The lists of fields and actions are templates, so only the file with DEFINE_COMPONENT compiles their codecs.
#define COMPONENT_FROM(Type, Base, ...)                                                                        \
public:                                                                                                        \
    using Self = Type;                                                                                         \
    using BaseComponent = Base;                                                                                \
    const ::engine::ComponentType& type() const override;                                                      \
    void describe(::engine::Fields& described) const override;                                                 \
    static const ::engine::ComponentType& componentType();                                                     \
                                                                                                               \
private:                                                                                                       \
    template <class FieldList>                                                                                 \
    void addOwnFields(FieldList& described) const {                                                            \
        described.add(static_cast<const ::engine::Component*>(this), #__VA_ARGS__ __VA_OPT__(, ) __VA_ARGS__); \
    }                                                                                                          \
    static const ::engine::TypeRegistrar registrar;                                                            \
                                                                                                               \
public:

/// Lists the member functions that buttons, clips and scripts may call.
#define ACTIONS(...)                                       \
protected:                                                 \
    template <class OperationList>                         \
    static void addOperations(OperationList& operations) { \
        ENGINE_EACH(ENGINE_ADD_OPERATION, __VA_ARGS__)     \
    }                                                      \
                                                           \
public:
#define ENGINE_ADD_OPERATION(Method) operations.template add<&Self::Method>(#Method);

template <class T>
ComponentType makeComponentType(const char* name) {
    ComponentType type{};
    type.name = name;
    if constexpr (!std::is_same_v<typename T::BaseComponent, Component>) type.base = &T::BaseComponent::componentType();
    if constexpr (!std::is_abstract_v<T>)
        type.create = []() -> std::unique_ptr<Component> { return std::make_unique<T>(); };
    return type;
}

/// Defines and registers a component. Write it once, in the component's .cpp file and namespace.
#define DEFINE_COMPONENT(Type)                                                                                       \
    const ::engine::ComponentType& Type::componentType() {                                                           \
        static const ::engine::ComponentType type = [] {                                                             \
            auto made = ::engine::makeComponentType<Type>(#Type);                                                    \
            addOperations(made.operations);                                                                          \
            made.updates = !std::is_same_v<decltype(&Type::onUpdate), void (::engine::Component::*)(float)>;         \
            made.updatesLate = !std::is_same_v<decltype(&Type::onLateUpdate), void (::engine::Component::*)(float)>; \
            made.draws = ::engine::overridesDrawing<decltype(&Type::draw), decltype(&Type::surround)>;               \
            return made;                                                                                             \
        }();                                                                                                         \
        return type;                                                                                                 \
    }                                                                                                                \
    const ::engine::ComponentType& Type::type() const { return componentType(); }                                    \
    void Type::describe(::engine::Fields& described) const {                                                         \
        BaseComponent::describe(described);                                                                          \
        addOwnFields(described);                                                                                     \
    }                                                                                                                \
    const ::engine::TypeRegistrar Type::registrar{&Type::componentType};

// Applies a macro to each argument, up to 256 of them.
#define ENGINE_EACH(Macro, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH_STEP(Macro, __VA_ARGS__)))
#define ENGINE_EACH_STEP(Macro, First, ...) Macro(First) __VA_OPT__(ENGINE_EACH_AGAIN ENGINE_PARENS(Macro, __VA_ARGS__))
#define ENGINE_EACH_AGAIN() ENGINE_EACH_STEP
#define ENGINE_PARENS ()
#define ENGINE_EXPAND(...) ENGINE_EXPAND_3(ENGINE_EXPAND_3(ENGINE_EXPAND_3(ENGINE_EXPAND_3(__VA_ARGS__))))
#define ENGINE_EXPAND_3(...) ENGINE_EXPAND_2(ENGINE_EXPAND_2(ENGINE_EXPAND_2(ENGINE_EXPAND_2(__VA_ARGS__))))
#define ENGINE_EXPAND_2(...) ENGINE_EXPAND_1(ENGINE_EXPAND_1(ENGINE_EXPAND_1(ENGINE_EXPAND_1(__VA_ARGS__))))
#define ENGINE_EXPAND_1(...) __VA_ARGS__

}  // namespace engine
