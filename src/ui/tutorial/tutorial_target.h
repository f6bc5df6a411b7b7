// Names an object that a tutorial needs.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

/// A scene file gives a path, as it does for a Ref. The path is followed only when a step needs the object, so it may
/// lead into a kitchen or a popup that is built later. Code assigns an object instead.
class TutorialTarget {
public:
    TutorialTarget() = default;
    TutorialTarget(Object* object);

    bool isSet() const { return !path_.empty(); }
    /// Throws DataError when there is no such object.
    Object& need() const;
    template <class T>
    T& need() const {
        return need().need<T>();
    }

private:
    friend struct engine::Codec<TutorialTarget>;
    std::string path_;
    Ref<Object> from_;  // where the path starts
};

}  // namespace vantorel

template <>
struct engine::Codec<vantorel::TutorialTarget> {
    static void read(const Data&, vantorel::TutorialTarget&, const Reading&);
    static Data write(const vantorel::TutorialTarget& target, Enums) { return target.path_; }
};
