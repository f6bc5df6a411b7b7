// A single line of text that the player can edit.
#pragma once
#include <string>

#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace engine {

/// A tap starts editing. A tap elsewhere, the return key or the back key ends it.
class TextField : public Pressable {
    COMPONENT_FROM(TextField, Pressable, text, label, hint, focus, longest, kind, changed, submitted)
    INNER_ENUM(Kind, Any, Digits, Secret)

    std::string text;   // the initial text; change it with set()
    Ref<Text> label;    // shows the text; if it is too long, its end while it is edited, and else its beginning
    Ref<Object> hint;   // shown while it is empty
    Ref<Object> focus;  // shown while it is edited
    int longest = 0;    // the maximum number of letters; 0: no limit
    Kind kind = Kind::Any;
    Action changed, submitted;

    void set(std::string);  // notifies the listeners if the text changes
    void edit();            // starts editing, as a tap does
    void finish();
    bool editing() const { return editing_; }

    void tapped() override { edit(); }
    void onEnable() override { show(); }
    void onDisable() override;
    void onLateUpdate(float) override;

private:
    std::string with(const std::string& typed) const;  // the text and those of the typed letters that it takes
    void show();
    std::string fitting(const std::string& shown);
    bool editing_ = false;
    std::string fitted_, fittedFrom_;  // the last result of fitting(), and what it was for
};

}  // namespace engine
