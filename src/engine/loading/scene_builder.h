// Turns what scene files say into objects.
#pragma once
#include <string>
#include <vector>

#include "engine/assets/scene_file.h"
#include "engine/loading/attributes.h"
#include "engine/loading/declared_popup.h"

namespace engine {

/// The objects stand after the constructor; `step` then gives their components their fields, which may refer to any of
/// the objects, and then all their places. Nothing wakes meanwhile. Faults are gathered, so that a person sees all of
/// them at once.
class SceneBuilder {
public:
    /// `top` is switched off, or outside the world.
    SceneBuilder(SceneFiles&, Object& top, const Element& says);
    SceneBuilder(SceneFiles&, Object& top, const std::vector<DeclaredPopup::Part>&);

    bool thorough = false;  // see Reading

    void addTo(const std::string& path, const Element& says);
    bool step();  // one component; false when none is left
    float progress() const { return components_.empty() ? 1 : float(next_) / float(components_.size()); }
    const Ref<Object>& top() const { return top_; }
    bool active() const { return active_; }  // what the file says of `top`
    const std::vector<std::string>& errors() const { return errors_; }

private:
    void fill(Object&, const Element&);
    void setAttributes(Object&, const Element&);
    void addInner(Object&, const Element& of);
    void addObject(Object& parent, const Element&);
    void declarePopup(Object&, const Element&);
    void collectTypes(DeclaredPopup&, const Element&);
    void change(Object& from, const std::string& path, const Element&);
    void readFields(Component&, const Element&);
    void complain(std::string);
    template <class Try>
    void gather(const Element&, int line, Try&&);

    struct Filling {
        Ref<Component> component;
        const Element* says;
    };
    struct Placing {
        Ref<Object> object;
        const Element* says;
        Attributes attributes;
    };
    SceneFiles& files_;
    Ref<Object> top_;
    bool active_ = true;
    std::vector<const Element*> open_;  // what is being filled in, from the outside in
    std::vector<Filling> components_;
    size_t next_ = 0;
    std::vector<Placing> places_;
    std::vector<std::string> errors_;
};

}  // namespace engine
