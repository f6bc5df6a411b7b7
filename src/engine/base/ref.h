// Weak references: a Ref becomes empty when the Mortal it points at is destroyed.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <typeinfo>

namespace engine {

class Mortal;

/// A pooled slot that outlives its Mortal. A Ref is valid while it has the slot's current generation.
struct Life {
    uint32_t generation = 1;
    Life* nextFree = nullptr;
};

/// Something that must end when its host is destroyed, such as a routine. The host keeps an intrusive list of them.
class Hosted {
public:
    Hosted(const Hosted&) = delete;
    Hosted& operator=(const Hosted&) = delete;

protected:
    explicit Hosted(const Mortal* host);  // null for none
    virtual ~Hosted() { detach(); }
    const Mortal* host() const { return host_; }
    /// Detaches and stops everything that `host` hosts.
    static void stopAll(const Mortal& host);

private:
    friend class Mortal;
    virtual void stop() = 0;
    void detach();

    const Mortal* host_;
    Hosted *previous_ = nullptr, *next_ = nullptr;
};

/// The base class of everything that a Ref can point at. A Mortal can also own listeners and host routines, which end
/// when it is destroyed. Create and destroy Mortals on the main thread only.
class Mortal {
public:
    Mortal();
    Mortal(const Mortal&) = delete;
    Mortal& operator=(const Mortal&) = delete;
    virtual ~Mortal();

private:
    template <class T>
    friend class Ref;
    friend class Hosted;
    Life* life_;
    mutable Hosted* hosted_ = nullptr;
};

/// Returns a type's name as it is written in code, without its namespace.
std::string typeText(const std::type_info&);
[[noreturn]] void throwEmptyRef(const std::type_info&);

/// A non-owning pointer that becomes empty when its target is destroyed. Dereferencing an empty Ref throws.
/// T may be an interface, as long as the object that implements it is a Mortal.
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

template <class T>
Ref(T*) -> Ref<T>;

}  // namespace engine
