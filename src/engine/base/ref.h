// References to things that may die.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <typeinfo>

namespace engine {

struct Life {
    uint32_t generation = 1;
    Life* nextFree = nullptr;
};

/// Base of all that is owned elsewhere and watched by Ref.
class Mortal {
public:
    Mortal();
    Mortal(const Mortal&) = delete;
    Mortal& operator=(const Mortal&) = delete;
    virtual ~Mortal();

private:
    template <class T>
    friend class Ref;
    Life* life_;
};

/// Returns a type's name as it is written in code, without its namespace.
std::string typeText(const std::type_info&);
[[noreturn]] void throwEmptyRef(const std::type_info&);

/// Points at a thing that others own, and becomes empty when it dies. Using an empty one throws.
/// T may be an interface: it must be set from the object that implements it.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* thing) : thing_(thing) {
        if (!thing) return;
        if constexpr (std::is_base_of_v<Mortal, U>)
            life_ = static_cast<const Mortal*>(thing)->life_;
        else
            life_ = dynamic_cast<const Mortal&>(*thing).life_;
        generation_ = life_->generation;
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : thing_(other.thing_), life_(other.life_), generation_(other.generation_) {}

    T* get() const { return life_ && life_->generation == generation_ ? thing_ : nullptr; }
    explicit operator bool() const { return get(); }
    T& operator*() const {
        if (T* thing = get()) return *thing;
        throwEmptyRef(typeid(T));
    }
    T* operator->() const { return &**this; }
    bool operator==(const Ref& other) const { return get() == other.get(); }
    bool operator==(const T* other) const { return get() == other; }
    bool operator==(std::nullptr_t) const { return !get(); }

private:
    template <class U>
    friend class Ref;
    T* thing_ = nullptr;
    Life* life_ = nullptr;
    uint32_t generation_ = 0;
};

}  // namespace engine
