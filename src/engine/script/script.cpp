#include "engine/script/script.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <sstream>
#include <utility>

#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/draw/screen.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/view/camera.h"
#include "engine/view/canvas.h"
#include "engine/view/hidden.h"

namespace engine {

namespace {

bool endsWith(const std::string& path, const std::string& wanted) {
    return path == wanted ||
           (path.size() > wanted.size() && path.ends_with(wanted) && path[path.size() - wanted.size() - 1] == '/');
}

// ---- values: "Kitchen/Fryer.Animator.state", "Title.text", "Title.position", "stored:LifeStorage"

std::optional<Data> ownValue(const Object& object, std::string_view field) {
    if (field == "name") return object.name;
    if (field == "tag") return object.tag;
    if (field == "active") return isShown(object);
    if (field == "children") return object.childCount();
    if (field == "position") return toData(object.position);
    if (field == "world") return toData(object.worldPosition());
    if (field == "rotation") return toData(object.rotation);
    if (field == "scale") return toData(object.scale);
    if (field == "size") return toData(object.box().size());
    return {};
}

Data value(const std::string& arguments) {
    if (size_t colon = arguments.find(':'); colon != std::string::npos) {
        auto& values = state<ScriptCommands>().values;
        if (auto source = values.find(arguments.substr(0, colon)); source != values.end())
            return source->second(arguments.substr(colon + 1));
    }
    size_t dot = arguments.find('.');
    if (dot == std::string::npos)
        throw ScriptError("'" + arguments + "' names no value: write Object.field or Object.Component.field");
    Object& object = scriptObject(arguments.substr(0, dot));
    std::string field = arguments.substr(dot + 1), type;
    if (size_t second = field.find('.'); second != std::string::npos)
        type = field.substr(0, second), field = field.substr(second + 1);
    if (type.empty())
        if (auto own = ownValue(object, field)) return *own;
    std::string known;
    for (const auto& component : object.components()) {
        if (!type.empty() && component->type().name != type) continue;
        const Component* raw = component.get();
        if (const Field* found = component->fields().find(field))
            return found->codec->write(found->in(raw), Enums::AsNames);
        for (const Field& other : component->fields().all()) known += " " + component->type().name + "." + other.name;
    }
    throw ScriptError("'" + object.path() + "' has no value '" + arguments.substr(dot + 1) + "'; there is" + known);
}

std::string shown(const Data& data) { return data.isText() ? data.text() : data.toJson(); }

bool compare(const Data& found, const std::string& sign, const std::string& wanted) {
    std::string text = shown(found);
    if (sign == "contains") return text.find(wanted) != std::string::npos;
    auto number = [](const std::string& word, double& result) {
        std::istringstream in(word);
        in.imbue(std::locale::classic());
        return bool(in >> result) && in.eof();
    };
    double a = 0, b = 0;
    bool numbers = number(text, a) && number(wanted, b);
    if (sign == "=") return numbers ? std::abs(a - b) < 1e-4 : text == wanted;
    if (sign == "!=") return numbers ? std::abs(a - b) >= 1e-4 : text != wanted;
    if (!numbers) throw ScriptError("'" + text + "' and '" + wanted + "' are no numbers to compare with " + sign);
    return sign == "<" ? a < b : sign == ">" ? a > b : sign == "<=" ? a <= b : a >= b;
}

// "PATH" (is there and switched on), "no PATH", "VALUE = 3"; the number of words it took
struct Condition {
    explicit Condition(const Arguments& arguments) {
        const std::string& first = arguments.at(1, "what to look for");
        if (first == "no") {
            path = arguments.at(2, "an object"), length = 3, absent = true;
        } else if (arguments.all.size() > 2 &&
                   std::ranges::count(std::vector<std::string>{"=", "!=", "<", ">", "<=", ">=", "contains"},
                                      arguments.all[2])) {
            path = first, sign = arguments.all[2], wanted = arguments.at(3, "a value"), length = 4;
        } else {
            path = first, length = 2;
        }
    }
    bool met(std::string& seen) const {
        try {
            if (!sign.empty()) {
                Data found = value(path);
                seen = path + " is " + shown(found);
                if (compare(found, sign, wanted)) return true;
                const auto& textMatches = state<ScriptCommands>().textMatches;
                return textMatches && path.ends_with(".text") && (sign == "=" || sign == "contains") &&
                       textMatches(shown(found), wanted);
            }
            Object& object = scriptObject(path);
            seen = "'" + object.path() + "' is " + (isShown(object) ? "there" : "switched off");
            return isShown(object) != absent;
        } catch (const ScriptError& error) {
            seen = error.what();
            return absent;
        }
    }
    std::string path, sign, wanted;
    size_t length;
    bool absent = false;
};

void tell(const Object& object, int depth) {
    std::string line(size_t(depth) * 2, ' ');
    line += object.id() + (object.name == object.id() ? "" : " \"" + object.name + "\"") +
            (object.active() ? "" : " (off)");
    for (const auto& component : object.components())
        line += " " + component->type().name + (component->enabled() ? "" : "(off)");
    std::printf("%s\n", line.c_str());
    for (int i = 0; i < object.childCount(); i++) tell(object.child(i), depth + 1);
}

Aim reach(Object& object) {  // waits until a tap would arrive
    Ref<Object> target = &object;
    Aim aim;
    for (double waited = 0; waited <= 5; waited += ScriptFrame) {
        if (!target) throw ScriptError("it is gone");
        aim = aimAt(*target);
        if (aim.problem.empty()) return aim;
        playFrame();
    }
    throw ScriptError("'" + target->path() + "' can't be tapped: " + aim.problem);
}

}  // namespace

Arguments::Arguments(std::string_view line) {
    for (size_t i = 0; i < line.size();) {
        if (std::isspace(static_cast<unsigned char>(line[i]))) {
            i++;
        } else if (line[i] == '#') {
            break;
        } else if (line[i] == '"') {
            size_t end = std::min(line.find('"', i + 1), line.size());
            all.emplace_back(line.substr(i + 1, end - i - 1));
            i = end + 1;
        } else {
            size_t end = i;
            while (end < line.size() && !std::isspace(static_cast<unsigned char>(line[end]))) end++;
            all.emplace_back(line.substr(i, end - i));
            i = end;
        }
    }
}

const std::string& Arguments::at(size_t index, const char* meaning) const {
    if (index >= all.size()) throw ScriptError(std::string("it needs ") + meaning);
    return all[index];
}

double Arguments::number(size_t index, const char* meaning) const {
    try {
        return Data(at(index, meaning)).asNumber();
    } catch (const DataError&) {
        throw ScriptError("'" + all[index] + "' is no number: it needs " + meaning);
    }
}

void playFrame(double seconds) {
    state<ThreadPool>().finish();
    game().step(seconds);
}

Object& scriptObject(const std::string& path) {
    std::vector<Object*> found = findAll([&](const Object& object) { return endsWith(object.path(), path); }, true);
    if (std::ranges::any_of(found, [](Object* o) { return isShown(*o); }))
        std::erase_if(found, [](Object* o) { return !isShown(*o); });
    if (auto exact = std::ranges::find(found, path, &Object::path); exact != found.end()) return **exact;
    if (found.size() == 1) return *found.front();
    if (found.empty()) {
        std::vector<std::string> ids;
        for (Object* object : findAll([](const Object&) { return true; })) ids.push_back(object->id());
        throw ScriptError("there is no '" + path + "'" + suggestion(path.substr(path.rfind('/') + 1), ids));
    }
    std::string which;
    for (size_t i = 0; i < std::min<size_t>(found.size(), 6); i++) which += " " + found[i]->path();
    throw ScriptError("'" + path + "' may be any of" + which);
}

struct Script::Inside {
    int width, height;
    std::unique_ptr<Screen> screen;
    int expectedErrors = 0;
    std::optional<End> end;

    void shoot(const std::string& file) {
        if (!screen) screen = std::make_unique<Screen>(Screen::Kind::Offscreen, "", width, height, pictures(), fonts());
        if (resizeView(screen->view())) game().step(0);
        const Camera* camera = mainCamera();
        screen->draw(camera ? camera->background : Camera().background, drawView);
        if (auto folder = std::filesystem::path(file).parent_path(); !folder.empty())
            std::filesystem::create_directories(folder);
        screen->save(file);
    }
};

Script::Script(std::string name, const std::string& text, int width, int height)
    : name_(std::move(name)), inside_(std::make_unique<Inside>(width, height)) {
    std::istringstream in(text);
    for (std::string line; std::getline(in, line);) lines_.push_back(line);
    addCommands();
}
Script::~Script() = default;

void Script::addCommands() {
    auto& commands = state<ScriptCommands>().commands;
    commands["wait"] = [](const Arguments& arguments) {
        double length = arguments.number(1, "seconds");
        for (double t = 0; t < length - 1e-9; t += ScriptFrame) playFrame();
    };
    commands["until"] = [](const Arguments& arguments) {
        Condition condition(arguments);
        double limit = arguments.number(condition.length, "the seconds to wait at most", 10);
        std::string seen;
        for (double t = 0; !condition.met(seen); t += ScriptFrame) {
            if (t >= limit) throw ScriptError("after " + numberText(limit) + " s still: " + seen);
            playFrame();
        }
    };
    commands["expect"] = [](const Arguments& arguments) {
        std::string seen;
        if (!Condition(arguments).met(seen)) throw ScriptError(seen);
    };
    auto& values = state<ScriptCommands>().values;
    values["played"] = [](const std::string& sound) {
        return int(std::ranges::count(sounds().played(), sound, &Sounds::Played::name));
    };
    commands["tap"] = [](const Arguments& arguments) {
        Aim aim = reach(scriptObject(arguments.at(1, "an object")));
        auto& input = state<Input>();
        input.press(0, aim.point);
        playFrame();
        input.release(0);
        playFrame();
    };
    commands["taps"] = [](const Arguments& arguments) {
        // Its own source of chance: the game's stays where it would be without them.
        Random random(uint64_t(arguments.number(2, "a seed", 1)));
        auto& input = state<Input>();
        for (int left = int(arguments.number(1, "how many")); left > 0; left--) {
            Vec2 half = state<View>().size * .5f;
            input.press(0, viewTransform()({random.range(-half.x, half.x), random.range(-half.y, half.y)}));
            playFrame();
            input.release(0);
            playFrame();
        }
    };
    commands["drag"] = [](const Arguments& arguments) {  // drag FROM TO, or drag FROM by X Y in reference pixels
        Vec2 from = reach(scriptObject(arguments.at(1, "an object"))).point, to;
        if (arguments.at(2, "where to") == "by")
            to = from + Vec2{float(arguments.number(3, "x")), float(arguments.number(4, "y"))} / PixelsPerUnit;
        else
            to = aimAt(scriptObject(arguments.all[2])).point;
        auto& input = state<Input>();
        input.press(0, from);
        for (int i = 1; i <= 12; i++) {
            playFrame();
            input.move(0, lerp(from, to, float(i) / 12));
        }
        playFrame();
        input.release(0);
        playFrame();
    };
    commands["wheel"] = [](const Arguments& arguments) {  // wheel List -3: three notches down
        const Object& object = scriptObject(arguments.at(1, "an object"));
        state<Input>().wheel(object.world()(object.box().centre()), {0, float(arguments.number(2, "the notches"))});
        playFrame();
    };
    commands["key"] = [](const Arguments& arguments) {
        state<Input>().key(arguments.at(1, "a key"));
        playFrame();
    };
    commands["type"] = [](const Arguments& arguments) {
        state<Input>().type(arguments.at(1, "a text"));
        playFrame();
    };
    commands["shot"] = [this](const Arguments& arguments) { inside_->shoot(arguments.at(1, "a file")); };
    commands["scene"] = [](const Arguments& arguments) { state<Scenes>().open(arguments.at(1, "a scene")); };
    commands["size"] = [this](const Arguments& arguments) {
        inside_->width = int(arguments.number(1, "a width")), inside_->height = int(arguments.number(2, "a height"));
        inside_->screen.reset();
    };
    commands["tree"] = [](const Arguments& arguments) {
        if (arguments.all.size() > 1) return tell(scriptObject(arguments.all[1]), 0);
        for (Object* top : {&world().scene(), &world().kept()}) tell(*top, 0);
    };
    commands["get"] = [](const Arguments& arguments) {
        std::printf("%s\n", shown(value(arguments.at(1, "a value"))).c_str());
    };
    commands["date"] = [](const Arguments& arguments) {
        auto date = Date::parse(arguments.at(1, "a date"));
        if (!date) throw ScriptError("'" + arguments.all[1] + "' is no date like 2026-12-26T10:00");
        game().clock.utc = *date;
    };
    commands["random"] = [](const Arguments& arguments) {
        game().random = Random(uint64_t(arguments.number(1, "a seed")));
    };
    commands["errors"] = [this](const Arguments& arguments) {
        inside_->expectedErrors = int(arguments.number(1, "how many to expect"));
    };
    commands["restart"] = [this](const Arguments&) { inside_->end = End::Restart; };
    commands["kill"] = [this](const Arguments&) {
        playFrame();  // what the line before has changed gets the frame that keeps it
        inside_->end = End::Kill;
    };
}

void Script::carryOut(const std::string& line) {
    Arguments arguments(line);
    if (arguments.all.empty()) return;
    auto& commands = state<ScriptCommands>().commands;
    auto command = commands.find(arguments.all[0]);
    if (command == commands.end()) {
        std::vector<std::string> known;
        for (const auto& [name, run] : commands) known.push_back(name);
        throw ScriptError("there is no command '" + arguments.all[0] + "'" + suggestion(arguments.all[0], known));
    }
    command->second(arguments);
}

Script::End Script::run(int firstLine) {
    auto failed = [&](const std::string& what) {
        std::fflush(stdout);
        std::fprintf(stderr, "%s:%d: %s\n    %s\n", name_.c_str(), line_,
                     line_ ? lines_[size_t(line_) - 1].c_str() : "", what.c_str());
        return End::Failed;
    };
    for (line_ = firstLine; line_ <= int(lines_.size()) && !inside_->end; line_++) {
        try {
            carryOut(lines_[size_t(line_) - 1]);
        } catch (const std::exception& error) {
            return failed(error.what());
        }
        if (game().errors() > inside_->expectedErrors)
            return failed("the game met an error: " + game().errorTexts().back());
    }
    if (game().errors() < inside_->expectedErrors) {
        line_--;
        return failed("it expected more errors than the " + std::to_string(game().errors()) + " that came");
    }
    return inside_->end.value_or(End::Done);
}

}  // namespace engine
