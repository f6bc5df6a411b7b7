// Builds objects from the elements of scene files.
#pragma once
#include <string>
#include <vector>

#include "engine/assets/scene_file.h"
#include "engine/base/signal.h"
#include "engine/loading/attributes.h"
#include "engine/loading/declared_popup.h"

namespace engine {

/// state<SceneBuilderEvents>(), for tools that need to know which file a component came from.
struct SceneBuilderEvents {
    /// Raised for each element that adds or overrides a component, before the component has its fields.
    Signal<Component&, const Element&> componentDeclared;
};

/// The constructor creates the objects and components. `step` then reads the components' fields, which may refer to any
/// of the objects, and finally sets all transforms. Nothing wakes meanwhile. Errors are collected instead of thrown, so
/// that they can all be reported at once.
///
/// Templates of packs come from a server, so they are limited: they use only what assets/data/pack_rules.xml lists, and
/// refer only to objects inside themselves.
class SceneBuilder {
public:
    /// `top` must be switched off, or outside the world.
    SceneBuilder(SceneFiles&, Object& top, const Element& element);
    SceneBuilder(SceneFiles&, Object& top, const std::vector<DeclaredPopup::Part>&);

    bool thorough = false;  // see Reading::thorough

    void addTo(const std::string& path, const Element& element);
    /// Lets the object build itself from the element when it is first needed.
    static void declarePopup(SceneFiles&, Object&, const Element&);
    bool step();  // reads one component; returns false when none is left
    float progress() const { return components_.empty() ? 1 : float(next_) / float(components_.size()); }
    const Ref<Object>& top() const { return top_; }
    bool active() const { return active_; }  // whether the file wants `top` switched on
    const std::vector<std::string>& errors() const { return errors_; }

private:
    struct PendingFields {
        Ref<Component> component;
        const Element* element;
        Ref<Object> within;  // where the references of a pack may lead; null for the game's own elements
    };
    struct PendingTransform {
        Ref<Object> object;
        const Element* element;
        Attributes attributes;
    };

    void fill(Object&, const Element&);
    void setAttributes(Object&, const Element&);
    void addInner(Object&, const Element& of);
    void addObject(Object& parent, const Element&);
    static void collectTypes(SceneFiles&, DeclaredPopup&, const Element&);
    void change(Object& from, const std::string& path, const Element&);
    void readFields(const PendingFields&);
    const Element& fileFor(const Element& user, const std::string& name, const std::string& root);
    bool count(const Element&);
    bool hasGivenUp() const;
    void addError(std::string);
    template <class Attempt>
    void collectError(const Element&, int line, Attempt&&);

    SceneFiles& files_;
    Ref<Object> top_;
    bool active_ = true;
    std::vector<const Element*> open_;  // the elements being applied, outermost first
    Object* packTop_ = nullptr;         // of the outermost template from a pack that is being applied
    int elements_ = 0;                  // that were applied; one in a template counts for each use
    std::vector<PendingFields> components_;
    size_t next_ = 0;
    std::vector<PendingTransform> transforms_;
    std::vector<std::string> errors_;
};

}  // namespace engine
