/*
 * Turns the elements of scene files into objects in two phases. First fill() walks through an
 * element, its template and its inner elements, and creates all objects and components, but leaves
 * fields and transforms in two queues. Then step() empties the queues, when every path can find
 * its object. An element for something inside an unbuilt popup goes to that popup's parts instead.
 * The builder keeps pointers to the elements, so they and the SceneFiles must outlive it.
 */
#include "engine/loading/scene_builder.h"

#include <algorithm>
#include <utility>

#include "engine/assets/resource.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"

namespace engine {

namespace {

constexpr size_t MostErrors = 100;

struct PackRules {
    std::vector<std::string> folders, components;
    RECORD(PackRules, folders, components)
};

/// While it exists, references and actions that lead out of the object are errors. Null sets no limit.
class PackLimit {
public:
    // Limits nest: the destructor puts the outer one back, also when reading throws.
    explicit PackLimit(const Object* top) : outer_(std::exchange(current, top)) {}
    PackLimit(const PackLimit&) = delete;
    ~PackLimit() { current = outer_; }

    static inline const Object* current = nullptr;

private:
    const Object* outer_;
};

const PackRules& packRules() { return resource<PackRules>("pack_rules"); }

std::vector<std::string> componentNames() {
    std::vector<std::string> names;
    for (const ComponentType* type : ComponentType::all()) names.push_back(type->name);
    return names;
}

// Returns null for a popup that has been built, since its inner objects can then be found like any
// others.
DeclaredPopup* unbuiltPopup(const Object& object) {
    auto* popup = object.get<DeclaredPopup>();
    return popup && !popup->built() ? popup : nullptr;
}

/// Like Object::find, but also finds a popup that has moved to another parent because it is open.
Object* findDeclared(const Object& from, std::string_view path) {
    if (Object* found = from.find(path)) return found;
    size_t idStart = path.rfind('/') + 1;  // 0 without a slash
    // Only the last step may be a popup that has moved. For "a/b", "a" must be in its usual place,
    // and "b" is then recognised by where it was declared.
    if (const Object* parent = from.find(path.substr(0, idStart)))
        for (const LazyObject* lazy : parent->allInChildren<LazyObject>(true))
            if (lazy->declaredIn == parent && lazy->object().id() == path.substr(idStart)) return &lazy->object();
    return nullptr;
}

/// Returns the error for a wrong path, with a suggestion for the first step that fails.
DataError missing(const Object& from, std::string_view path) {
    size_t end = path.size();
    const Object* reached = nullptr;
    // Shortens the path from its end until a part of it exists. For "a/b/c" without a "b", it
    // tries "a/b", then reaches "a", and the suggestion compares "b" with the children of "a".
    while (!reached && end != std::string_view::npos && end > 0) {
        end = path.rfind('/', end - 1);
        reached = from.find(path.substr(0, end == std::string_view::npos ? 0 : end));
    }
    std::string step(path.substr(end == std::string_view::npos ? 0 : end + 1));
    if (reached && unbuiltPopup(*reached))
        return DataError("'" + std::string(path) + "' leads into a <popup>, which only its own objects may refer to");
    std::vector<std::string> there;
    if (reached)
        for (const Object* inner : reached->children()) there.push_back(inner->id());
    return DataError("there is no object '" + std::string(path) + "'" +
                     suggestion(step.substr(0, step.find('/')), there));
}

Object& existingObject(const std::string& path, const Reading& how) {
    // The path isn't empty here, because objectAt() returns early for an empty one.
    if (path[0] != '/') {
        if (!how.from) throw DataError("the path '" + path + "' starts nowhere: it needs a '/' in front");
        if (Object* found = findDeclared(*how.from, path)) return *found;
        throw missing(*how.from, path);
    }
    // While a scene is built, paths start at that scene and not at the current one.
    const Object* top = how.from ? how.from : &world().scene();
    while (top->parent()) top = top->parent();
    // The climb from an object in the world passes the scene and ends at its parent, so it steps
    // back to the scene.
    if (top == world().scene().parent()) top = &world().scene();
    std::string_view inside = std::string_view(path).substr(1);
    if (Object* found = findDeclared(*top, inside)) return *found;
    // Kept objects come second, so an object of the scene wins when both have the path.
    if (Object* found = findDeclared(world().kept(), inside)) return *found;
    throw missing(*top, inside);
}

}  // namespace

Object* objectAt(const Data& data, const Reading& how) {
    // No text means no object, which isn't an error.
    if (data.isNull() || data.text().empty()) return nullptr;
    Object& found = existingObject(data.text(), how);
    if (PackLimit::current && !found.isInside(*PackLimit::current))
        throw DataError("a pack's '" + data.text() + "' leads out of the pack");
    return &found;
}

/// Returns the template or part that an element names.
const Element& SceneBuilder::fileFor(const Element& user, const std::string& name, const std::string& root) {
    const Element& file = files_.get(name, root);
    // The rules guard just the step from a pack to the game's own files. A name here is a whole
    // path such as "templates/a.xml", so a listed folder has to start with "templates/" or
    // "scenes/" to match.
    if (user.isFromPack && !file.isFromPack) {
        const auto& folders = packRules().folders;
        if (std::ranges::none_of(folders, [&](const std::string& folder) { return name.starts_with(folder); }))
            throw DataError("a pack can't use " + name);
    }
    return file;
}

/// Returns false when there is too much to build. Templates that each hold the next one twice would never end.
bool SceneBuilder::count(const Element& element) {
    // The comparison is == and not >=, so that the error is added once while the callers are still
    // returning.
    if (++elements_ == MostElements) addError(element.error("the templates are too large together"));
    return !hasGivenUp();
}

// Both limits are final, as neither the elements nor the errors are ever taken back. Building and
// reading then stop early, and the errors so far are reported.
bool SceneBuilder::hasGivenUp() const { return elements_ >= MostElements || errors_.size() >= MostErrors; }

void SceneBuilder::addError(std::string error) {
    // An error in a template would otherwise be listed for every use of the template.
    if (std::ranges::find(errors_, error) == errors_.end()) errors_.push_back(std::move(error));
}

// Runs one attempt and turns its DataError into an entry of the list, so that the elements after
// it are still tried. Other exceptions pass through.
template <class Attempt>
void SceneBuilder::collectError(const Element& element, int line, Attempt&& attempt) {
    try {
        attempt();
    } catch (const DataError& error) {
        addError(element.error(error.what(), line));
    }
}

SceneBuilder::SceneBuilder(SceneFiles& files, Object& top, const Element& element) : files_(files), top_(&top) {
    fill(top, element);
}

SceneBuilder::SceneBuilder(SceneFiles& files, Object& top, const std::vector<DeclaredPopup::Part>& parts)
    : files_(files), top_(&top) {
    // Later parts change what earlier ones have built, so their order must stay. A part that fails
    // doesn't stop the next ones.
    for (const auto& part : parts) collectError(*part.element, 0, [&] { change(top, part.path, *part.element); });
}

void SceneBuilder::addTo(const std::string& path, const Element& element) {
    collectError(element, 0, [&] { change(*top_, path, element); });
}

/// Applies an element to the object at the path. A popup on the way keeps the element until it is built.
void SceneBuilder::change(Object& from, const std::string& path, const Element& element) {
    const bool adds = element.name == "add";
    // Tries each beginning of the path: for "a/b/c" these are "a", "a/b" and "a/b/c". If "a/b" is
    // an unbuilt popup, it gets the element with the remaining path "c". An empty path skips the
    // loop and means `from` itself.
    for (size_t end = 0; end < path.size();) {
        end = std::min(path.find('/', end + 1), path.size());
        const Object* passed = from.find(path.substr(0, end));
        if (DeclaredPopup* popup = passed ? unbuiltPopup(*passed) : nullptr) {
            popup->parts.push_back({path.substr(std::min(end + 1, path.size())), &element});
            // Components for the popup itself change the types that are noted for its top object.
            // Those for objects deeper inside don't.
            if (end == path.size()) collectTypes(files_, *popup, element);
            return;
        }
    }
    Object* found = from.find(path);
    // A path that leads out of `from` is refused as well, so that an override can't change objects
    // elsewhere.
    if (!found || !found->isInside(from))
        throw DataError("there is no object '" + path + (adds ? "' to add to" : "' to override"));
    if (adds)
        addInner(*found, element);
    else
        fill(*found, element);
}

// Applies the template first, then the element's own attributes, then what it holds, all to the
// same object. Whatever is nearer to the user therefore overrides what the template has set.
void SceneBuilder::fill(Object& object, const Element& element) {
    // An element that is still open has led back to itself through templates or includes, which
    // would recurse without end.
    if (std::ranges::find(open_, &element) != open_.end()) throw DataError("this file is inside itself");
    if (std::ssize(open_) == DeepestNesting) throw DataError("templates are nested too deeply");
    open_.push_back(&element);
    Object* const outerPackTop = packTop_;
    // Only the outermost element from a pack sets this. The templates that it uses then share its
    // limit, and may refer to anything inside its object.
    if (element.isFromPack && !packTop_) packTop_ = &object;
    if (const Data& from = element.fields["template"]; !from.isNull())
        collectError(element, 0,
                     [&] { fill(object, fileFor(element, "templates/" + from.text() + ".xml", "object")); });
    collectError(element, 0, [&] { setAttributes(object, element); });
    addInner(object, element);
    packTop_ = outerPackTop;
    open_.pop_back();
}

void SceneBuilder::setAttributes(Object& object, const Element& element) {
    if (element.fields.map().empty()) return;
    auto given = fromData<Attributes>(element.fields, {.strict = true});
    object.name = given.name.value_or(object.name);
    object.tag = given.tag.value_or(object.tag);
    // The top object must stay off while its components lack their fields, so the wish is stored
    // for whoever finishes the build. The last element that names it decides.
    if (top_ == &object)
        active_ = given.active.value_or(active_);
    else
        object.setActive(given.active.value_or(object.active()));
    // Transforms wait until all fields are read, because a height of 0 needs the object's picture.
    // A template's attributes enter the queue before those of its user, and so the user's are
    // applied last.
    transforms_.push_back({&object, &element, std::move(given)});
}

// Adds the components before the inner objects, in two passes over the same elements. When count()
// refuses an element, the rest is dropped.
void SceneBuilder::addInner(Object& object, const Element& of) {
    std::vector<Component*> inherited;  // from templates; an element of the same type changes one of these
    for (const auto& component : object.components()) inherited.push_back(component.get());
    for (const Element& inner : of.inner) {
        if (!inner.isComponent()) continue;
        if (!count(inner)) return;
        if (!inner.type) {
            addError(
                inner.error("there is no component <" + inner.name + ">" + suggestion(inner.name, componentNames())));
            continue;
        }
        if (inner.isFromPack && !std::ranges::count(packRules().components, inner.name)) {
            addError(inner.error("a pack can't use <" + inner.name + ">"));
            continue;
        }
        auto known = std::ranges::find(inherited, inner.type, [](auto* c) { return c ? &c->type() : nullptr; });
        // Each inherited component can be changed once. If the template gives one component of a
        // type and this element names two, the first changes the inherited one and the second adds
        // another.
        Component& component = known == inherited.end() ? object.add(*inner.type) : *std::exchange(*known, nullptr);
        if (!inner.enabled.isNull()) collectError(inner, 0, [&] { component.setEnabled(inner.enabled.asBool()); });
        // The fields may refer to objects that don't exist yet, so they wait for step(). A
        // template's fields stand in the queue before those that override them.
        components_.push_back({&component, &inner, inner.isFromPack ? packTop_ : nullptr});
        state<SceneBuilderEvents>().componentDeclared.raise(component, inner);
    }
    for (const Element& inner : of.inner) {
        if (inner.isComponent()) continue;
        if (!count(inner)) return;
        collectError(inner, 0, [&] {
            // A popup in a pack fails this test and ends as an error in the last branch.
            if (inner.name == "object" || (inner.name == "popup" && !inner.isFromPack)) {
                addObject(object, inner);
            } else if (inner.name == "override") {
                const Data& id = inner.fields["id"];
                if (id.isNull() || id.text().empty()) throw DataError("an override needs an id");
                change(object, id.text(), inner);
            } else if (inner.name == "include") {
                // An include has no object of its own: the part's content goes right into this
                // object.
                fill(object, fileFor(inner, "scenes/" + inner.fields["file"].asText() + ".xml", "part"));
            } else {
                throw DataError("<" + of.name + "> holds no <" + inner.name + ">" +
                                suggestion(inner.name, {"object", "popup", "override", "include"}));
            }
        });
    }
}

void SceneBuilder::addObject(Object& parent, const Element& element) {
    const Data& id = element.fields["id"];
    if (id.isNull() || id.text().empty()) throw DataError("an object needs an id");
    if (id.text().find_first_of("/.") != std::string::npos)
        throw DataError("the id '" + id.text() + "' would break paths: it holds a '/' or '.'");
    // Paths find objects by their ids, so a second one with the same id would be ambiguous.
    if (parent.find(id.text()))
        throw DataError("there is an object '" + id.text() + "' here already; <override id=\"" + id.text() +
                        "\"> changes it");
    // A popup's content stays unread here, which also keeps its elements out of this builder's
    // count.
    if (element.name == "popup")
        declarePopup(files_, parent.add(id.text()), element);
    else
        fill(parent.add(id.text()), element);
}

// Needs no builder, so that Scenes can declare a popup outside a build. The object keeps the
// element as its first part, with an empty path for itself.
void SceneBuilder::declarePopup(SceneFiles& files, Object& object, const Element& element) {
    object.setActive(false);
    auto& popup = object.add<DeclaredPopup>();
    // findDeclared() recognises the popup by this after it has moved to another parent.
    popup.declaredIn = object.parent();
    popup.parts.push_back({"", &element});
    collectTypes(files, popup, element);
}

/// Notes which components the element and its templates give the popup's top object.
void SceneBuilder::collectTypes(SceneFiles& files, DeclaredPopup& popup, const Element& element) {
    // Follows the templates from the element to the innermost one, then turns the chain round. If
    // A uses B and B uses C, the types come in the order C, B, A, as fill() would add them.
    std::vector<const Element*> chain{&element};
    while (!chain.back()->fields["template"].isNull()) {
        const Element* base = &files.get("templates/" + chain.back()->fields["template"].text() + ".xml", "object");
        // Without this check, templates that use each other would make the chain grow forever.
        if (std::ranges::find(chain, base) != chain.end()) throw DataError("this file is inside itself");
        chain.push_back(base);
    }
    std::ranges::reverse(chain);
    for (const Element* link : chain)
        for (const Element& inner : link->inner)
            if (inner.type) popup.addType(*inner.type);
}

bool SceneBuilder::step() {
    if (hasGivenUp()) return false;
    if (next_ < components_.size()) {
        readFields(components_[next_++]);
        return true;
    }
    // The queue is emptied before it is run, so further calls after the end do nothing. finish()
    // in Scenes relies on that when a job has already taken all its steps.
    for (const auto& [object, element, attributes] : std::exchange(transforms_, {}))
        if (object) collectError(*element, 0, [&] { attributes.applyTransform(*object); });
    return false;
}

void SceneBuilder::readFields(const PendingFields& pending) {
    // The component may have been destroyed since it was queued.
    if (!pending.component) return;
    Component& component = *pending.component;
    const Element& element = *pending.element;
    auto read = [&](const Data& fields) {
        // A null `within` lifts the limit for the game's own elements, and the former limit
        // returns when the read ends.
        const PackLimit limit(pending.within.get());
        component.fields().read(fields, &component, element.name.c_str(),
                                {.from = &component.object(), .strict = true, .thorough = thorough});
    };
    // The fast way reads all fields at once, but stops at the first error. Only then is each field
    // read alone.
    try {
        read(element.fields);
    } catch (const DataError&) {
        // Reads the fields again one by one, to report each error with its line.
        for (const auto& [name, value] : element.fields.map()) {
            if (hasGivenUp()) return;
            auto lines = element.lines.find(name);
            if (lines == element.lines.end()) {
                collectError(element, 0, [&] { read(Data::Map{{name, value}}); });
                continue;
            }
            // A field with several lines holds a list with one entry for each. With three lines,
            // each entry is read as a list of one, so that its error names its own line.
            for (size_t i = 0; i < lines->second.size(); i++)
                collectError(element, lines->second[i], [&] {
                    read(Data::Map{{name, lines->second.size() == 1 ? value : Data::List{value.list()[i]}}});
                });
        }
    }
}

}  // namespace engine
