/*
 * Keeps the tree of owned objects and works out each one's place from its ancestors. Moves between
 * parents go through release() and adopt(), which change the owning list and parent_ together; the
 * world hears of them afterwards through treeChanged(). Boxes and transforms aren't stored: each
 * call climbs the parents again, so a change to position, scale or anchors takes effect at once,
 * and deep trees cost more.
 */
#include "engine/scene/object.h"

#include <algorithm>

#include "engine/scene/world.h"

namespace engine {

Object::Object(std::string id) : name(id), id_(std::move(id)) {}
Object::~Object() = default;

std::string Object::path() const {
    // Paths leave out the roots of the scene and of the kept objects.
    if (!parent_ || !parent_->parent_) return "";
    std::string above = parent_->path();
    return above.empty() ? id_ : above + "/" + id_;
}

std::vector<Object*> Object::children() const {
    std::vector<Object*> all;
    all.reserve(children_.size());
    for (const auto& inner : children_) all.push_back(inner.get());
    return all;
}

bool Object::isInside(const Object& ancestor) const {
    for (const Object* o = this; o; o = o->parent_)
        if (o == &ancestor) return true;
    return false;
}

Object& Object::add(std::string id) {
    Object& made = adopt(std::make_unique<Object>(std::move(id)));
    engine::world().treeChanged(made);
    return made;
}

Object& Object::adopt(std::unique_ptr<Object> object) {
    auto taken = [&](const std::string& id) {
        return std::ranges::any_of(children_, [&](const auto& sibling) { return sibling->id_ == id; });
    };
    if (taken(object->id_)) {
        // Takes the first free number from 2: with "Plate" and "Plate-2" present, another "Plate"
        // becomes "Plate-3".
        int number = 2;
        while (taken(object->id_ + "-" + std::to_string(number))) number++;
        object->id_ += "-" + std::to_string(number);
    }
    object->parent_ = this;
    children_.push_back(std::move(object));
    return *children_.back();
}

// Needs a parent. The result is the only owner, so dropping it destroys the object and its
// children.
std::unique_ptr<Object> Object::release() {
    auto& siblings = parent_->children_;
    auto self = std::ranges::find(siblings, this, &std::unique_ptr<Object>::get);
    std::unique_ptr<Object> released = std::move(*self);
    siblings.erase(self);
    parent_ = nullptr;
    return released;
}

void Object::setParent(Object& parent, bool stay) {
    // Must come before release(): an object under its own descendant would form a ring that no
    // root owns.
    if (parent.isInside(*this)) throw std::logic_error("'" + path() + "' cannot move into itself");
    Transform before = world();
    parent.adopt(release());
    if (stay) {
        Transform outer = parent.world();
        rotation = before.degrees() - outer.degrees();
        Vec2 inner = before.scale(), around = outer.scale();
        // Undoes the parent's scale: a world scale of 2 inside a parent of 4 gives 0.5. A parent
        // squashed to 0 on an axis would divide by zero, so that axis gets 0.
        scale = {around.x == 0 ? 0 : inner.x / around.x, around.y == 0 ? 0 : inner.y / around.y};
        setWorldPosition(before.origin);
    }
    engine::world().treeChanged(*this);
}

int Object::index() const {
    if (!parent_) return 0;
    return int(std::ranges::find(parent_->children_, this, &std::unique_ptr<Object>::get) - parent_->children_.begin());
}

void Object::setIndex(int wanted) {
    if (!parent_) return;
    auto& siblings = parent_->children_;
    int last = int(siblings.size()) - 1, now = index();
    if (wanted < 0 || wanted > last) wanted = last;
    auto at = siblings.begin();
    // Rotates only the stretch between both places, so the others keep their order: in A B C D,
    // moving 0 to 2 gives B C A D, and moving 3 to 1 gives A D B C.
    if (now < wanted) std::rotate(at + now, at + now + 1, at + wanted + 1);
    if (now > wanted) std::rotate(at + wanted, at + now, at + now + 1);
}

Object* Object::find(std::string_view path) const {
    const Object* at = this;
    if (path.starts_with('/')) {
        path.remove_prefix(1);
        Object* found = engine::world().scene().find(path);
        return found ? found : engine::world().kept().find(path);
    }
    while (!path.empty()) {
        std::string_view step = path.substr(0, path.find('/'));
        // The last step has no slash after it, so its length plus one would run past the end.
        path.remove_prefix(std::min(path.size(), step.size() + 1));
        if (step.empty() || step == ".") continue;
        if (step == "..") {
            // Above the topmost object this is null, which ends the search below.
            at = at->parent_;
        } else {
            auto found =
                std::ranges::find(at->children_, step, [](const auto& inner) { return std::string_view(inner->id_); });
            at = found == at->children_.end() ? nullptr : found->get();
        }
        if (!at) return nullptr;
    }
    return const_cast<Object*>(at);
}

Object& Object::need(std::string_view path) const {
    if (Object* found = find(path)) return *found;
    std::string there;
    for (const auto& inner : children_) there += (there.empty() ? "" : ", ") + inner->id_;
    throw std::logic_error("'" + this->path() + "' has no '" + std::string(path) + "', only " +
                           (there.empty() ? "nothing" : there));
}

void Object::missing(const std::type_info& type) const {
    throw std::logic_error("'" + path() + "' has no " + typeText(type));
}

void Object::setActive(bool active) {
    if (active_ == active) return;
    active_ = active;
    engine::world().treeChanged(*this);
}

Component& Object::add(const ComponentType& type) {
    if (!type.create) throw std::logic_error(type.name + " is only a base of other components");
    auto made = type.create();
    Component& component = *made;
    attach(std::move(made));
    return component;
}

void Object::attach(std::unique_ptr<Component> component) {
    component->object_ = this;
    components_.push_back(std::move(component));
    // object_ is already set, so the component can reach its object when it wakes. In a tree that
    // isn't live, it isn't woken here.
    if (live_) engine::world().wake(*components_.back());
}

Vec2 Object::anchorPoint() const {
    if (!parent_) return {};
    return parent_->box().at(anchorMin + (anchorMax - anchorMin) * pivot);
}

Box Object::box() const {
    Vec2 full = size;
    // A parent 100 wide, anchors 0 and 1 and a size of -20 give 80; a pivot of 0.25 then spans -20
    // to 60.
    if (parent_ && anchorMin != anchorMax) full += (anchorMax - anchorMin) * parent_->box().size();
    return {-(pivot * full), (Vec2{1, 1} - pivot) * full};
}

Transform Object::local() const { return Transform::of(anchorPoint() + position, rotation, scale); }

Transform Object::world() const { return parent_ ? parent_->world() * local() : local(); }

void Object::setWorldPosition(Vec2 outside) { setLocalPosition(parent_ ? parent_->world().inverse(outside) : outside); }

void Object::setLocalPosition(Vec2 inside) { position = inside - anchorPoint(); }

}  // namespace engine
