// A line that the player types.
#pragma once
#include <string>

#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace engine {

/// Tapped, it takes what is typed until another thing is tapped or "return" is pressed.
class TextField : public Pressable {
    COMPONENT_FROM(TextField, Pressable, text, label, hint, longest, kind, changed, submitted)
    INNER_ENUM(Kind, Any, Digits, Secret)

    std::string text;  // later use set()
    Ref<Text> label;   // shows it
    Ref<Object> hint;  // shown while it is empty
    int longest = 0;   // letters; 0: any number
    Kind kind = Kind::Any;
    Action changed, submitted;

    void set(std::string);  // tells the listeners when that is new
    void edit();            // as if tapped
    void finish();
    bool editing() const { return editing_; }

    void tapped() override { edit(); }
    void onEnable() override { show(); }
    void onDisable() override;
    void onLateUpdate(float) override;

private:
    void type(const std::string& typed);
    void show();
    bool editing_ = false;
};

}  // namespace engine
