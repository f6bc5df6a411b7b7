#include "engine/loading/scenes.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include "engine/loading/scene_builder.h"
#include "engine/scene/game.h"

namespace engine {

namespace {

constexpr int ComponentsPerFrame = 250;
constexpr std::chrono::milliseconds PreparingPerFrame{8};

class SceneStepper : public Component {
    COMPONENT(SceneStepper)
    void onUpdate(float) override { state<Scenes>().step(); }
};
DEFINE_COMPONENT(SceneStepper)

/// The rest at once. Throws all that is wrong.
void finish(SceneBuilder& building) {
    while (building.step()) {
    }
    std::string all;
    for (const std::string& error : building.errors()) all += (all.empty() ? "" : "\n") + error;
    if (!all.empty()) throw DataError(all);
}

float part(size_t done, size_t all) { return all == 0 ? 0 : float(done) / float(all); }

void collect(Object& top, std::vector<Ref<Object>>& all) {
    all.push_back(&top);
    for (Object* inner : top.children()) collect(*inner, all);
}

}  // namespace

/// Something that is built over frames.
struct Scenes::Site {
    std::string name;
    Object scene{""};  // a new scene grows here, beside the world
    std::unique_ptr<SceneBuilder> building;
    std::vector<Ref<Object>> objects;
    size_t prepared = 0;
    Answer<Ref<Object>> answer;
};

Scenes::Scenes() : files_(game().options.assets) {}
Scenes::~Scenes() = default;

std::vector<Scenes::Addition> Scenes::additions() {
    std::vector<Addition> all;
    for (const std::string& file : files_.list("scenes/additions"))
        for (const Element& says : files_.get(file, "additions").inner) {
            const Data& to = says.fields["to"];
            if (says.name != "add" || !to.isText()) throw DataError(says.error("<add to=\"...\"> belongs here"));
            size_t slash = std::min(to.text().find('/'), to.text().size());
            all.push_back({to.text().substr(0, slash), to.text().substr(std::min(slash + 1, to.text().size())), &says});
        }
    return all;
}

std::unique_ptr<SceneBuilder> Scenes::buildScene(const std::string& name, Object& top) {
    auto building = std::make_unique<SceneBuilder>(files_, top, files_.get("scenes/" + name + ".xml", "scene"));
    for (const auto& [scene, path, says] : additions())
        if (scene == name) building->addTo(path, *says);
    if (!top.components().empty()) throw DataError("scenes/" + name + ".xml: components belong to an object");
    return building;
}

void Scenes::replaceScene(const std::string& name, Object& built) {
    Object& scene = world().replaceScene(name);
    scene.setActive(false);
    for (Object* inner : built.children()) inner->setParent(scene, false);
    name_ = name;
    scene.setActive(true);
    loaded.raise(name);
}

void Scenes::open(const std::string& name) {
    Object built("");
    auto building = buildScene(name, built);
    finish(*building);
    replaceScene(name, built);
}

bool Scenes::load(const std::string& name) {
    if (loading_) return false;
    needSteps();
    loading_ = std::make_unique<Site>();
    loading_->name = name;
    progress_ = 0;
    return true;
}

Object& Scenes::create(const std::string& name, Object& parent, const std::string& id) {
    return finishAndWake(*buildTemplate(name, parent, id));
}

void Scenes::build(DeclaredPopup& popup) {
    SceneBuilder builder(files_, popup.object(), popup.parts);
    finishAndWake(builder);
}

Object& Scenes::finishAndWake(SceneBuilder& builder) {
    Object& top = *builder.top();
    try {
        finish(builder);
    } catch (const DataError&) {
        destroy(top);
        throw;
    }
    top.setActive(builder.active());
    return top;
}

void Scenes::prepareTree(Object& top) {
    if (!prepare.hasListeners()) return;
    prepare.raise(top);
    for (Object* inner : top.children()) prepareTree(*inner);
}

Answer<Ref<Object>> Scenes::createOverFrames(const std::string& name, Object& parent, const std::string& id) {
    needSteps();
    auto site = std::make_unique<Site>();
    site->name = name;
    auto answer = site->answer;
    if (guard("template '" + name + "'", [&] { site->building = buildTemplate(name, parent, id); }))
        creating_.push_back(std::move(site));
    else
        answer.give({});
    return answer;
}

std::unique_ptr<SceneBuilder> Scenes::buildTemplate(const std::string& name, Object& parent, const std::string& id) {
    const Element& says = files_.get("templates/" + name + ".xml", "object");
    const Data& own = says.fields["id"];
    Object& top = parent.add(!id.empty() ? id : own.isNull() ? name.substr(name.rfind('/') + 1) : own.text());
    top.setActive(false);
    return std::make_unique<SceneBuilder>(files_, top, says);
}

void Scenes::needSteps() {
    if (!stepper_) stepper_ = &world().kept().add("Scenes").add<SceneStepper>();
}

void Scenes::step() {
    if (loading_) {
        bool done = true;
        bool fine = guard("scene '" + loading_->name + "'", [&] {
            if (!loading_->building) loading_->building = buildScene(loading_->name, loading_->scene);
            done = workOn(*loading_);
            if (done) finish(*loading_->building);
            progress_ = loading_->building->progress();
            if (prepare.hasListeners())
                progress_ = (progress_ + part(loading_->prepared, loading_->objects.size())) / 2;
        });
        if (done) {
            progress_ = 1;
            auto site = std::exchange(loading_, nullptr);
            if (fine) replaceScene(site->name, site->scene);
        }
    }

    // What wakes may ask for more of them.
    for (auto& site : std::exchange(creating_, {})) {
        if (!workOn(*site)) {
            creating_.push_back(std::move(site));
            continue;
        }
        Ref<Object> top = site->building->top();
        if (guard("template '" + site->name + "'", [&] { finish(*site->building); })) {
            if (top) top->setActive(site->building->active());
        } else if (top) {
            destroy(*std::exchange(top, nullptr));
        }
        site->answer.give(top);
    }
}

/// False when there is more to do.
bool Scenes::workOn(Site& site) {
    bool more = true;
    for (int i = 0; i < ComponentsPerFrame && more; i++) more = site.building->step();
    if (more) return false;
    if (!site.building->top() || !prepare.hasListeners()) return true;
    if (site.objects.empty()) collect(*site.building->top(), site.objects);
    auto start = std::chrono::steady_clock::now();
    while (site.prepared < site.objects.size()) {
        if (std::chrono::steady_clock::now() - start > PreparingPerFrame) return false;
        if (const auto& object = site.objects[site.prepared++]) prepare.raise(*object);
    }
    return !isPreparing();
}

std::vector<std::string> Scenes::check() {
    std::vector<std::string> errors;
    auto attempt = [&](const auto& call) {
        try {
            call();
        } catch (const DataError& error) {
            errors.push_back(error.what());
        }
    };
    std::function<void(SceneBuilder&)> checkAll = [&](SceneBuilder& builder) {
        builder.thorough = true;
        attempt([&] { finish(builder); });
        // Each popup is built beside its declaration, so that it meets the other popups unbuilt, as it may in the game.
        for (const DeclaredPopup* popup : builder.top()->allInChildren<DeclaredPopup>(true)) {
            SceneBuilder inner(files_, popup->object().parent()->add(popup->object().id()), popup->parts);
            checkAll(inner);
        }
    };
    auto nameIn = [](const std::string& folder, const std::string& file) {
        return file.substr(folder.size(), file.size() - folder.size() - std::string_view(".xml").size());
    };
    for (const std::string& file : files_.list("scenes"))
        if (std::string name = nameIn("scenes/", file); name.find('/') == std::string::npos)
            attempt([&] {
                Object top("");
                checkAll(*buildScene(name, top));
            });
    for (const std::string& file : files_.list("templates"))
        attempt([&] {
            Object top("");
            checkAll(*buildTemplate(nameIn("templates/", file), top, {}));
        });
    attempt([&] {
        auto scenes = files_.list("scenes");
        for (const auto& [scene, path, says] : additions())
            if (std::ranges::find(scenes, "scenes/" + scene + ".xml") == scenes.end())
                errors.push_back(says->error("there is no scene '" + scene + "'"));
    });
    return errors;
}

Object& create(const std::string& name, Object& parent, const std::string& id) {
    return state<Scenes>().create(name, parent, id);
}

}  // namespace engine
