/*
 * Resolves the names in scripts to objects and values. Objects are searched among those that exist
 * now, by the end of their path. When that finds nothing, KnownObjects tells an object that is
 * merely gone from a misspelt name, using the paths remembered so far and then those declared in
 * the files. scriptValue() builds on the object search and reads a field of the object itself or
 * of one of its components.
 */
#include "engine/script/lookup.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

#include "engine/assets/scene_file.h"
#include "engine/scene/game.h"
#include "engine/script/commands.h"
#include "engine/view/hidden.h"

namespace engine {

namespace {

// "Title" matches "Hud/Title" but not "Hud/SubTitle", where the character before the match is "b"
// and not a slash.
bool matches(const std::string& path, const std::string& wanted) {
    return path.ends_with(wanted) && (path.size() == wanted.size() || path[path.size() - wanted.size() - 1] == '/');
}

// Without a slash, rfind() gives npos, and npos + 1 wraps to 0, so the whole path is returned.
std::string lastId(const std::string& path) { return path.substr(path.rfind('/') + 1); }

using Types = std::set<const ComponentType*>;

Types typesOf(const Object& object) {
    Types types;
    for (const auto& component : object.components()) types.insert(&component->type());
    return types;
}

/// A null `wanted` accepts everything.
bool includes(const Types& types, const ComponentType* wanted) {
    // Climbs from each type through its bases, so a derived component satisfies a request for its
    // base.
    for (const ComponentType* type : types)
        for (; type; type = type->base)
            if (type == wanted) return true;
    return !wanted;
}

/// The paths of all objects that were seen in this run or that the files declare, with their component types.
class KnownObjects {
public:
    // Types are merged and paths are never removed, so an object stays known after it is
    // destroyed, with each component type it was seen with.
    void remember(const Object& object) { paths_[object.path()].merge(typesOf(object)); }

    bool has(const std::string& wanted, const ComponentType* having) {
        const auto isKnown = [&] {
            return std::ranges::any_of(paths_, [&](const auto& known) {
                return matches(known.first, wanted) && includes(known.second, having);
            });
        };
        // The files are read only when the objects seen so far give no answer; then the same
        // question is asked again.
        if (isKnown()) return true;
        readFiles();
        return isKnown();
    }

    std::vector<std::string> ids() const {
        std::set<std::string> ids;
        for (const auto& known : paths_) ids.insert(lastId(known.first));
        return {ids.begin(), ids.end()};
    }

private:
    void readFiles() {
        // The flag is set before the reading starts, so the files are gone through at most once,
        // even if an error cuts that short.
        if (std::exchange(filesRead_, true)) return;
        for (const std::string& file : SceneFiles::list("scenes")) {
            // An addition is declared below each of its targets. Files in scenes/parts/ are
            // skipped because they count only where a scene or template includes them.
            if (file.starts_with("scenes/additions/")) {
                for (const Element& add : files_.get(file, "additions").inner)
                    for (const std::string& to : additionTargets(add)) declare(to, add);
            } else if (!file.starts_with("scenes/parts/")) {
                // With the empty path, a top object gets a path like "/Hud". matches() still
                // accepts "Hud", since a slash comes before it.
                declare("", files_.get(file, "scene"));
            }
        }
        for (const std::string& file : SceneFiles::listTemplates()) {
            try {
                const Element& root = files_.get(file, "object");
                const Data& id = root.fields["id"];
                // A template root without an id is known by its file name without the extension.
                declare(id.isNull() ? std::filesystem::path(file).stem().string() : id.asText(), root);
            } catch (const DataError&) {  // of a damaged pack
            }
        }
    }

    /// Follows templates and includes as SceneBuilder does, but builds nothing.
    void declare(const std::string& path, const Element& element, int depth = 0) {
        // Depth alone would not stop files that include each other many times side by side, so the
        // elements below one top call are counted as well. The count starts again at depth 0.
        elements_ = depth == 0 ? 0 : elements_ + 1;
        if (depth > DeepestNesting || elements_ > MostElements)
            throw DataError(element.error("this file includes itself, or far too much"));
        // This reference stays valid while the nested calls add paths, because a std::map does not
        // move its entries.
        Types& types = paths_[path];
        // The template is declared at the same path as the element that uses it, so its components
        // and children are added to that element's, and the id of the template's root is not used.
        if (const Data& from = element.fields["template"]; !from.isNull())
            declare(path, files_.get("templates/" + from.asText() + ".xml", "object"), depth + 1);
        for (const Element& inner : element.inner) {
            // Included parts also keep the current path. An element that is neither a component
            // nor an include and has no id is skipped with all it contains.
            if (inner.isComponent())
                types.insert(inner.type);
            else if (inner.name == "include")
                declare(path, files_.get("scenes/" + inner.fields["file"].asText() + ".xml", "part"), depth + 1);
            else if (const Data& id = inner.fields["id"]; !id.isNull())
                declare(path + "/" + id.asText(), inner, depth + 1);
        }
    }

    std::map<std::string, Types> paths_;
    SceneFiles files_;
    bool filesRead_ = false;
    int elements_ = 0;  // that one file has declared so far
};

std::vector<Object*> allObjects() {
    return findAll([](const Object&) { return true; }, true);
}

/// Returns null when nothing matches. Throws when the name is ambiguous.
Object* findObject(const std::string& path, const ComponentType* having) {
    const std::string id = lastId(path);
    std::vector<Object*> found = findAll(
        [&](const Object& object) {
            // The id is compared first, so paths and component types are looked at only for
            // objects whose id fits.
            return object.id() == id && matches(object.path(), path) && includes(typesOf(object), having);
        },
        true);
    // Hidden objects drop out only if a shown one matches. This comes before the exact comparison,
    // so for "Popup/Title" a shown "Hud/Popup/Title" wins over a hidden "Popup/Title".
    if (std::ranges::any_of(found, [](Object* object) { return isShown(*object); }))
        std::erase_if(found, [](Object* object) { return !isShown(*object); });
    if (auto exact = std::ranges::find(found, path, &Object::path); exact != found.end()) return *exact;
    if (found.size() <= 1) return found.empty() ? nullptr : found.front();

    constexpr size_t MaxListed = 6;
    std::string candidates;
    for (size_t i = 0; i < std::min(found.size(), MaxListed); i++) candidates += " " + found[i]->path();
    throw ScriptError("'" + path + "' is ambiguous; it matches" + candidates);
}

/// Suggests a replacement for the first id of the path that is not among `ids`.
std::string suggestId(const std::string& path, const std::vector<std::string>& ids) {
    // For "Hud/Popup/Titel" with "Hud" and "Popup" among the ids, the suggestion is for "Titel".
    // When every id is there but not in this order, nothing is suggested.
    for (const auto& id : std::filesystem::path(path))
        if (std::ranges::find(ids, id.string()) == ids.end()) return suggestion(id.string(), ids);
    return {};
}

std::optional<Data> objectField(const Object& object, std::string_view field) {
    if (field == "name") return object.name;
    if (field == "tag") return object.tag;
    // Reports whether the object counts as shown, by the same test that conditions use.
    if (field == "active") return isShown(object);
    if (field == "children") return object.childCount();
    if (field == "position") return toData(object.position);
    if (field == "world") return toData(object.worldPosition());
    if (field == "rotation") return toData(object.rotation);
    if (field == "scale") return toData(object.scale);
    if (field == "size") return toData(object.box().size());
    return {};
}

}  // namespace

Object& scriptObject(const std::string& path) {
    if (Object* found = findObject(path, nullptr)) return *found;
    std::vector<std::string> ids;
    for (const Object* object : allObjects()) ids.push_back(object->id());
    throw ScriptError("there is no object '" + path + "'" + suggestId(path, ids));
}

Object* scriptObjectIfPresent(const std::string& path, const ComponentType* having) {
    if (Object* found = findObject(path, having)) return found;
    auto& known = state<KnownObjects>();
    if (known.has(path, having)) return nullptr;
    // `having` cannot be null here, because has() would then have returned true one line earlier.
    if (known.has(path, nullptr)) throw ScriptError("'" + path + "' has no " + having->name);
    throw ScriptError("unknown object '" + path + "': no file declares it, and it has not existed so far" +
                      suggestId(path, known.ids()));
}

void rememberObjects() {
    auto& known = state<KnownObjects>();
    for (const Object* object : allObjects()) known.remember(*object);
}

Data scriptValue(const std::string& name) {
    // The colon is looked for first, so the part after it may contain dots.
    if (const size_t colon = name.find(':'); colon != std::string::npos)
        return state<ScriptCommands>().value(name.substr(0, colon), name.substr(colon + 1));
    const size_t dot = name.find('.');
    if (dot == std::string::npos)
        throw ScriptError("'" + name + "' is not a value: write Object.field or Object.Component.field");
    Object& object = scriptObject(name.substr(0, dot));
    std::string field = name.substr(dot + 1), type;
    // "Fryer.Animator.state" is split into object "Fryer", type "Animator" and field "state".
    // "Title.text" leaves the type empty.
    if (const size_t second = field.find('.'); second != std::string::npos)
        type = field.substr(0, second), field = field.substr(second + 1);
    // The object's own fields win over component fields of the same name; naming the component
    // type reaches the latter. Without a type, the first component that has the field is used.
    if (type.empty())
        if (auto own = objectField(object, field)) return *own;
    std::string known;
    for (const auto& component : object.components()) {
        if (!type.empty() && component->type().name != type) continue;
        const Component* raw = component.get();
        if (const Field* found = component->fields().find(field))
            return found->codec->write(found->in(raw), Enums::AsNames);
        for (const Field& other : component->fields().all()) known += " " + component->type().name + "." + other.name;
    }
    throw ScriptError("'" + object.path() + "' has no value '" + name.substr(dot + 1) + "'" +
                      (known.empty() ? "" : "; it has" + known));
}

// Text is returned without JSON quotes, so that a script can compare it with a bare word.
std::string scriptText(const Data& data) { return data.isText() ? data.text() : data.toJson(); }

}  // namespace engine
