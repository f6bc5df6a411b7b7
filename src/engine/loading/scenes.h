// Loads scenes and creates objects from templates. docs/scenes.md describes the files.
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

/// Get it with state<Scenes>().
class Scenes {
public:
    Scenes();
    ~Scenes();

    /// Builds assets/scenes/NAME.xml over the next frames, and then replaces the current scene. If the files have
    /// errors, it reports them and keeps the current scene. Returns false and does nothing while another scene loads.
    bool load(const std::string& name);
    /// Replaces the scene at once, so don't call it from an object of the current scene. Throws DataError with all
    /// errors.
    void open(const std::string& name);
    bool loading() const { return bool(loading_); }
    float progress() const { return progress_; }       // from 0 to 1; stays 1 until the next load
    const std::string& name() const { return name_; }  // of the current scene
    Signal<const std::string&> loaded;                 // raised with the scene's name after it has woken

    /// Creates and wakes an object from assets/templates/NAME.xml. Without an id it gets the one in the file.
    Object& create(const std::string& name, Object& parent, const std::string& id = {});
    /// Creates a large object over the next frames. The answer is empty if the parent died or the files have errors.
    Answer<Ref<Object>> createOverFrames(const std::string& name, Object& parent, const std::string& id = {});

    /// Declares assets/templates/NAME.xml as a popup, like a <popup> element: it is built when somebody first needs it.
    Object& declarePopup(const std::string& name, Object& parent, const std::string& id);

    /// Raised for objects that will soon be drawn, so that the window can start to rasterise their pictures.
    Signal<Object&> prepare;
    std::function<bool()> preparing;  // while it returns true, loading scenes and opening popups wait

    /// Raises `prepare` for the object and all inside it.
    void prepareTree(Object&);
    bool isPreparing() const { return preparing && preparing(); }

    /// Builds every scene, template and popup without waking it, and returns all errors.
    std::vector<std::string> check();

    void step();  // is called once a frame

private:
    friend class DeclaredPopup;
    void build(DeclaredPopup&);
    Object& finishAndWake(SceneBuilder&);
    struct Job;
    struct Addition {
        std::string scene, path;
        const Element* element;
    };
    std::vector<Addition> additions();
    void ensureStepper();
    bool advance(Job&);
    std::unique_ptr<SceneBuilder> buildScene(const std::string& name, Object& top);
    std::unique_ptr<SceneBuilder> buildTemplate(const std::string& name, Object& parent, const std::string& id);
    void replaceScene(const std::string& name, Object& built);

    SceneFiles files_;
    std::unique_ptr<Job> loading_;
    std::vector<std::unique_ptr<Job>> creating_;
    Ref<Component> stepper_;
    std::string name_;
    float progress_ = 1;
};

Object& create(const std::string& name, Object& parent, const std::string& id = {});

}  // namespace engine
