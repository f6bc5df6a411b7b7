// Plays the game from a script, one command a line, under a clock that only the script moves. docs/play.md lists them.
#pragma once
#include <functional>
#include <map>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/data/data.h"
#include "engine/scene/object.h"

namespace engine {

struct ScriptError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A line's words; "several words" in quotation marks are one.
class Arguments {
public:
    explicit Arguments(std::string_view line);
    const std::string& at(size_t index, const char* meaning) const;  // throws, naming what is missing
    std::string text(size_t index, const std::string& otherwise) const {
        return index < all.size() ? all[index] : otherwise;
    }
    double number(size_t index, const char* meaning) const;
    double number(size_t index, const char* meaning, double otherwise) const {
        return index < all.size() ? number(index, meaning) : otherwise;
    }

    std::vector<std::string> all;
};

/// What scripts can say. Rooms add their own: state<ScriptCommands>().commands["lives"] = ...
struct ScriptCommands {
    std::map<std::string, std::function<void(const Arguments&)>, std::less<>> commands;
    /// Values besides those of objects: "stored:LifeStorage" asks values["stored"] for "LifeStorage".
    std::map<std::string, std::function<Data(const std::string&)>, std::less<>> values;
    /// When set, it decides `X.text = ...` and `X.text contains ...` where the plain comparison fails.
    std::function<bool(const std::string& shown, const std::string& expected)> textMatches;
};

class Script {
public:
    enum class End { Done, Failed, Restart, Kill };

    /// `width` and `height` are those of the window that pictures show.
    Script(std::string name, const std::string& text, int width = 1212, int height = 540);
    ~Script();

    /// From this line on, counted from 1. `line` tells where it ended: after a restart the next run goes on there.
    End run(int firstLine);
    int line() const { return line_; }

private:
    struct Inside;
    void addCommands();
    void carryOut(const std::string& line);

    std::string name_;
    std::vector<std::string> lines_;
    int line_ = 0;
    std::unique_ptr<Inside> inside_;
};

/// Under the script's clock, with all that was asked of other threads done.
inline constexpr double ScriptFrame = 1. / 60;  // seconds
void playFrame(double seconds = ScriptFrame);

/// By ids, from wherever they are unmistakable: "Popup/Title" finds "Hud/Popup/Title". Throws a ScriptError with what
/// comes close.
Object& scriptObject(const std::string& path);

}  // namespace engine
