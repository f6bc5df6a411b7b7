// A single line of text that the player can edit.
#pragma once
#include <optional>
#include <string>
#include <utility>

#include "engine/scene/action.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace engine {

class TextCursor;

/// A tap starts editing. A tap elsewhere, the return key or the back key ends it. The arrow keys, "home" and "end" move
/// the cursor, and "select all" lets the next letter or "delete" replace the whole text.
class TextField : public Pressable {
    COMPONENT_FROM(TextField, Pressable, text, label, hint, focus, longest, kind, changed, submitted)
    INNER_ENUM(Kind, Any, Digits, Secret)

    std::string text;   // the initial text; change it with set()
    Ref<Text> label;    // shows the text; if it is too long, the part around the cursor, or its beginning
    Ref<Object> hint;   // shown while it is empty
    Ref<Object> focus;  // shown while it is edited
    int longest = 0;    // the maximum number of letters; 0: no limit
    Kind kind = Kind::Any;
    Action changed, submitted;

    void set(std::string);  // notifies the listeners if the text changes, and moves the cursor to its end
    void edit();            // starts editing, as a tap does
    void finish();
    bool editing() const { return editing_; }

    void tapped() override { edit(); }
    void onEnable() override { show(); }
    void onDisable() override;
    void onLateUpdate(float) override;

private:
    struct Draft {
        std::u32string letters;
        size_t cursor = 0;  // before this letter
        bool isSelected = false;
        bool operator==(const Draft&) const = default;
    };
    Draft draft() const;
    Draft with(const std::string& typed) const;  // the text and those of the typed letters that it takes
    void replace(const Draft&);
    void handleKeys();
    void moveCursor(size_t letter);
    void show();
    Draft fitting(const Draft& shown);
    size_t fittingCount(const std::u32string& letters, bool atEnd);

    bool editing_ = false;
    uint64_t openedIn_ = 0;  // the frame
    size_t cursor_ = 0;
    bool selectsAll_ = false;
    size_t firstShown_ = 0;                             // the first letter in the label while a long text is edited
    Draft fitted_;                                      // the last result of fitting()
    std::optional<std::pair<Draft, bool>> fittedFrom_;  // what it was for, and whether that was edited
    Ref<TextCursor> textCursor_;                        // on the label
};

}  // namespace engine
