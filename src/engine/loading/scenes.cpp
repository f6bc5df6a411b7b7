/*
 * Builds scenes, templates and popups with SceneBuilder and puts them into the world, either at
 * once or over several frames. open(), create() and build() run a builder to its end and throw its
 * errors. load() and createOverFrames() leave a job that step() advances in each frame, where
 * errors go to guard() instead. In both cases a new scene replaces the current one after it is
 * complete, and templates stay switched off until then.
 */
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

/// Runs the remaining steps. Throws one DataError that lists all errors.
void finish(SceneBuilder& builder) {
    // The last call, which returns false, also sets the transforms, so the loop has to run until
    // then.
    while (builder.step()) {
    }
    std::string all;
    for (const std::string& error : builder.errors()) all += (all.empty() ? "" : "\n") + error;
    if (!all.empty()) throw DataError(all);
}

float fraction(size_t done, size_t all) { return all == 0 ? 0 : float(done) / float(all); }

// Lists each object before its children, and holds them as Refs because some may be destroyed
// before their turn.
void collect(Object& top, std::vector<Ref<Object>>& all) {
    all.push_back(&top);
    for (Object* inner : top.children()) collect(*inner, all);
}

}  // namespace

/// A scene or template that is being built over several frames.
struct Scenes::Job {
    std::string name;
    Object scene{""};  // holds a new scene outside the world until it is complete
    // Declared after the scene, so that it is destroyed before the objects it refers to.
    std::unique_ptr<SceneBuilder> builder;
    std::vector<Ref<Object>> objects;
    size_t prepared = 0;
    Answer<Ref<Object>> answer;
};

// Defined here because destroying a unique_ptr to a Job needs the complete type.
Scenes::Scenes() = default;
Scenes::~Scenes() = default;

/// Returns the shallow ones first, so that an addition can lead into an object that another file adds.
std::vector<Scenes::Addition> Scenes::additions() {
    // The depth is 0 for the scene itself, 1 for "a" and 2 for "a/b".
    const auto depthOf = [](const Addition& addition) {
        return addition.path.empty() ? 0 : 1 + std::ranges::count(addition.path, '/');
    };
    std::vector<Addition> all;
    for (const std::string& file : SceneFiles::list("scenes/additions"))
        for (const Element& element : files_.get(file, "additions").inner) {
            if (element.name != "add") throw DataError(element.error("<add to=\"...\"> belongs here"));
            for (const std::string& to : additionTargets(element)) {
                // "menu/a/b" means the path "a/b" in the scene "menu", and "menu" alone means its
                // top, with an empty path.
                const size_t slash = std::min(to.find('/'), to.size());
                const Addition addition{to.substr(0, slash), to.substr(std::min(slash + 1, to.size())), &element};
                // upper_bound puts an addition behind those of the same depth, so these keep the
                // order of the files.
                all.insert(std::ranges::upper_bound(all, depthOf(addition), {}, depthOf), addition);
            }
        }
    return all;
}

std::unique_ptr<SceneBuilder> Scenes::buildScene(const std::string& name, Object& top) {
    auto builder = std::make_unique<SceneBuilder>(files_, top, files_.get("scenes/" + name + ".xml", "scene"));
    for (const auto& [scene, path, element] : additions())
        if (scene == name) builder->addTo(path, *element);
    // replaceScene() moves just the children into the world, so a component at the top would be
    // lost. The check comes after the additions, as they could bring one too.
    if (!top.components().empty()) throw DataError("scenes/" + name + ".xml: components belong to an object");
    return builder;
}

void Scenes::replaceScene(const std::string& name, Object& built) {
    Object& scene = world().replaceScene(name);
    // The scene is off while the objects move in, so that they wake together at the end. The name
    // is set before that, and `loaded` is raised after it.
    scene.setActive(false);
    for (Object* inner : built.children()) inner->setParent(scene, false);
    name_ = name;
    scene.setActive(true);
    loaded.raise(name);
}

// The current scene stays as it is when the new one has errors, since finish() throws before
// anything is replaced.
void Scenes::open(const std::string& name) {
    Object built("");
    auto builder = buildScene(name, built);
    finish(*builder);
    replaceScene(name, built);
}

bool Scenes::load(const std::string& name) {
    // One scene loads at a time, and a second request is refused rather than queued. The file
    // itself is first read in step().
    if (loading_) return false;
    ensureStepper();
    loading_ = std::make_unique<Job>();
    loading_->name = name;
    progress_ = 0;
    return true;
}

Object& Scenes::create(const std::string& name, Object& parent, const std::string& id) {
    return finishAndWake(*buildTemplate(name, parent, id));
}

Object& Scenes::declarePopup(const std::string& name, Object& parent, const std::string& id) {
    Object& popup = parent.add(id);
    SceneBuilder::declarePopup(files_, popup, files_.get("templates/" + name + ".xml", "object"));
    return popup;
}

// The popup's own object is the top here, so an error in its parts destroys it.
void Scenes::build(DeclaredPopup& popup) {
    SceneBuilder builder(files_, popup.object(), popup.parts);
    finishAndWake(builder);
}

Object& Scenes::finishAndWake(SceneBuilder& builder) {
    Object& top = *builder.top();
    try {
        finish(builder);
    } catch (const DataError&) {
        // Leaves no half-built object in its parent. The caller still gets the error.
        destroy(top);
        throw;
    }
    top.setActive(builder.active());
    return top;
}

void Scenes::prepareTree(Object& top) {
    // Without listeners the whole walk is saved, as the test comes before the children.
    if (!prepare.hasListeners()) return;
    prepare.raise(top);
    for (Object* inner : top.children()) prepareTree(*inner);
}

Answer<Ref<Object>> Scenes::createOverFrames(const std::string& name, Object& parent, const std::string& id) {
    ensureStepper();
    auto job = std::make_unique<Job>();
    job->name = name;
    auto answer = job->answer;
    if (guard("template '" + name + "'", [&] { job->builder = buildTemplate(name, parent, id); }))
        creating_.push_back(std::move(job));
    else
        answer.give({});
    return answer;
}

std::unique_ptr<SceneBuilder> Scenes::buildTemplate(const std::string& name, Object& parent, const std::string& id) {
    const Element& element = files_.get("templates/" + name + ".xml", "object");
    const Data& own = element.fields["id"];
    // The caller's id comes first, then the template's own, then the last part of its name:
    // "shop/item" becomes "item", and a name without a slash stays whole.
    Object& top = parent.add(!id.empty() ? id : own.isNull() ? name.substr(name.rfind('/') + 1) : own.text());
    // Switched off before it gets components, as SceneBuilder requires.
    top.setActive(false);
    return std::make_unique<SceneBuilder>(files_, top, element);
}

void Scenes::ensureStepper() {
    if (!stepper_) stepper_ = &world().kept().add("Scenes").add<SceneStepper>();
}

void Scenes::step() {
    if (loading_) {
        // Stays true when something below throws, so that a failed job ends instead of being tried
        // again in each frame.
        bool done = true;
        bool fine = guard("scene '" + loading_->name + "'", [&] {
            if (!loading_->builder) loading_->builder = buildScene(loading_->name, loading_->scene);
            done = advance(*loading_);
            // The steps are all taken by now, so this just throws the collected errors, and `fine`
            // becomes false.
            if (done) finish(*loading_->builder);
            progress_ = loading_->builder->progress();
            // Reading and preparing count half each: with all fields read and 1 of 4 objects
            // prepared, the progress is (1 + .25) / 2 = .625.
            if (prepare.hasListeners())
                progress_ = (progress_ + fraction(loading_->prepared, loading_->objects.size())) / 2;
        });
        if (done) {
            progress_ = 1;
            // Clears loading_ before the new scene wakes, so that its objects can already call
            // load().
            auto job = std::exchange(loading_, nullptr);
            if (fine) replaceScene(job->name, job->scene);
        }
    }

    // An object that wakes may start further jobs.
    for (auto& job : std::exchange(creating_, {})) {
        if (!advance(*job)) {
            creating_.push_back(std::move(job));
            continue;
        }
        Ref<Object> top = job->builder->top();
        if (guard("template '" + job->name + "'", [&] { finish(*job->builder); })) {
            if (top) top->setActive(job->builder->active());
        } else if (top) {
            // Empties `top` as well, so that the answer below is null after an error.
            destroy(*std::exchange(top, nullptr));
        }
        job->answer.give(top);
    }
}

/// Returns true when the job is complete.
bool Scenes::advance(Job& job) {
    // Takes up to 250 steps, and prepares objects once no step is left. In later frames step()
    // returns false again at once, and preparing goes on at job.prepared.
    bool more = true;
    for (int i = 0; i < ComponentsPerFrame && more; i++) more = job.builder->step();
    if (more) return false;
    if (!job.builder->top() || !prepare.hasListeners()) return true;
    // Happens once, because the list then holds at least the top object.
    if (job.objects.empty()) collect(*job.builder->top(), job.objects);
    auto start = std::chrono::steady_clock::now();
    while (job.prepared < job.objects.size()) {
        // The time is checked between objects, so a slow listener can still exceed it. The rest
        // waits for the next frame.
        if (std::chrono::steady_clock::now() - start > PreparingPerFrame) return false;
        if (const auto& object = job.objects[job.prepared++]) prepare.raise(*object);
    }
    // Listeners may need longer than their call, so the job isn't complete while isPreparing()
    // holds.
    return !isPreparing();
}

// Builds every scene and template outside the world and gathers the errors. Each attempt catches
// its own, so one bad file doesn't hide those of the next.
std::vector<std::string> Scenes::check() {
    std::vector<std::string> errors;
    auto attempt = [&](const auto& call) {
        try {
            call();
        } catch (const DataError& error) {
            errors.push_back(error.what());
        }
    };
    // A std::function, because it calls itself for popups inside popups.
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
        // Cuts off the folder and the ending: "scenes/menu.xml" becomes "menu".
        return file.substr(folder.size(), file.size() - folder.size() - std::string_view(".xml").size());
    };
    // Names that still hold a slash are files in subfolders, such as additions, and not scenes of
    // their own.
    for (const std::string& file : SceneFiles::list("scenes"))
        if (std::string name = nameIn("scenes/", file); name.find('/') == std::string::npos)
            attempt([&] {
                Object top("");
                checkAll(*buildScene(name, top));
            });
    for (const std::string& file : SceneFiles::listTemplates())
        attempt([&] {
            Object top("");
            checkAll(*buildTemplate(nameIn("templates/", file), top, {}));
        });
    attempt([&] {
        auto scenes = SceneFiles::list("scenes");
        // buildScene() skips additions whose scene doesn't match, so a misspelt scene would go
        // unnoticed without this.
        for (const auto& [scene, path, element] : additions())
            if (std::ranges::find(scenes, "scenes/" + scene + ".xml") == scenes.end())
                errors.push_back(element->error("there is no scene '" + scene + "'"));
    });
    return errors;
}

Object& create(const std::string& name, Object& parent, const std::string& id) {
    return state<Scenes>().create(name, parent, id);
}

}  // namespace engine
