// Builds objects from the files that describe them; docs/scenes.md tells how to write one.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/assets/scene_file.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace engine {

class DeclaredPopup;
class SceneBuilder;

/// state<Scenes>()
class Scenes {
public:
    Scenes();
    ~Scenes();

    /// Builds assets/scenes/NAME.xml over the next frames. The present scene ends when the new one is ready to wake; it
    /// lives on when the new one's files have errors, which are reported. False, and nothing happens, while another
    /// one loads.
    bool load(const std::string& name);
    /// The same at once: not for what lives in the present scene. Throws DataError with all that is wrong.
    void open(const std::string& name);
    bool loading() const { return bool(loading_); }
    float progress() const { return progress_; }       // 0 to 1, where it stays until the next one
    const std::string& name() const { return name_; }  // of the scene that lives
    Signal<const std::string&> loaded;                 // its name; it has woken

    /// An object of assets/templates/NAME.xml, awake on return. Its id is the file's unless one is given.
    Object& create(const std::string& name, Object& parent, const std::string& id = {});
    /// A large one, over the next frames. Answers an empty reference when its parent died or its files have errors.
    Answer<Ref<Object>> createOverFrames(const std::string& name, Object& parent, const std::string& id = {});

    /// Hears of each object that is built over frames, before it wakes: there is time to rasterise its pictures.
    Signal<Object&> prepare;
    std::function<bool()> preparing;  // while it says so, nothing that is built over frames wakes

    /// Raises `prepare` for the object and all inside it.
    void prepareTree(Object&);
    bool isPreparing() const { return preparing && preparing(); }

    /// Builds every scene and template without waking it, and returns all that is wrong.
    std::vector<std::string> check();

    void step();  // once a frame

private:
    friend class DeclaredPopup;
    void build(DeclaredPopup&);
    Object& finishAndWake(SceneBuilder&);
    struct Site;
    struct Addition {
        std::string scene, path;
        const Element* says;
    };
    std::vector<Addition> additions();
    void needSteps();
    bool workOn(Site&);
    std::unique_ptr<SceneBuilder> buildScene(const std::string& name, Object& top);
    std::unique_ptr<SceneBuilder> buildTemplate(const std::string& name, Object& parent, const std::string& id);
    void replaceScene(const std::string& name, Object& built);

    SceneFiles files_;
    std::unique_ptr<Site> loading_;
    std::vector<std::unique_ptr<Site>> creating_;
    Ref<Component> stepper_;
    std::string name_;
    float progress_ = 1;
};

Object& create(const std::string& name, Object& parent, const std::string& id = {});

}  // namespace engine
