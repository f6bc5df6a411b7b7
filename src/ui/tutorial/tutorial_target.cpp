#include "ui/tutorial/tutorial_target.h"

#include <algorithm>

namespace vantorel {

TutorialTarget::TutorialTarget(Object* object) : path_(object ? "." : ""), from_(object) {}

/// Follows one id at a time, because an open popup has moved away from the parent that its path names.
Object& TutorialTarget::need() const {
    if (!isSet()) throw DataError("the step names no object");
    if (!from_) throw DataError("the step's object was destroyed");
    Object* reached = from_.get();
    for (size_t begin = 0; begin < path_.size();) {
        const size_t end = std::min(path_.find('/', begin + 1), path_.size());
        reached = objectAt(path_.substr(begin, end - begin), {.from = reached});
        begin = end + 1;
    }
    return *reached;
}

}  // namespace vantorel

void engine::Codec<vantorel::TutorialTarget>::read(const Data& data, vantorel::TutorialTarget& target,
                                                   const Reading& how) {
    target.path_ = data.asText();
    target.from_ = how.from;
}
