/*
 * Turns the text of an action into calls, runs them, and writes or copies them again. Codec::read
 * splits the text at semicolons, and Action::read resolves each part to an object, an operation
 * and arguments, so that mistakes show up while the scene is read and not at a click. A call holds
 * either a function from code, an operation on a component, an operation on a component that a
 * LazyObject has yet to build, or setActive on the object. Running, writing and copying tell these
 * kinds apart by which members are set.
 */
#include "engine/scene/action.h"

#include <algorithm>

#include "engine/base/guard.h"
#include "engine/scene/lazy_object.h"
#include "engine/scene/object.h"

namespace engine {

namespace {

/// Splits the text at each separator outside single quotes, and trims the parts.
std::vector<std::string_view> splitOutsideQuotes(std::string_view text, char separator) {
    // The parts are views into `text`, which must outlive them. Empty parts are kept: "a('x;y');"
    // split at ';' gives "a('x;y')" and "".
    std::vector<std::string_view> parts;
    size_t start = 0;
    bool quoted = false;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\'') quoted = !quoted;
        if (text[i] != separator || quoted) continue;
        parts.push_back(trimmed(text.substr(start, i - start)));
        start = i + 1;
    }
    if (quoted) throw DataError("a quote is open in \"" + std::string(text) + "\"");
    parts.push_back(trimmed(text.substr(start)));
    return parts;
}

/// Builds a lazy object, and calls the operation on the component that has it.
void callOnLazy(LazyObject& lazy, const Operation& operation, const Data::List& arguments) {
    lazy.build();
    // Comparing addresses instead of names finds the very operation that Action::read chose, even
    // when another component has one of the same name.
    for (const auto& component : lazy.object().components())
        if (component->type().operation(operation.name) == &operation) return operation.call(*component, arguments);
}

}  // namespace

void Action::add(std::function<void()> call) { calls_.emplace_back().run = std::move(call); }
void Action::add(const Mortal& owner, std::function<void()> call) {
    add(std::move(call));
    // An empty Ref alone can't tell a destroyed owner from a call that never had one, so this flag
    // records the difference.
    calls_.back().owned = true;
    calls_.back().owner = &owner;
}
void Action::set(std::function<void()> call) {
    clear();
    add(std::move(call));
}

void Action::operator()() const {
    // A call may change this action or destroy its owner.
    for (const Call& call : std::vector(calls_)) {
        // The order of the cases matters. A call whose component is null or gone is tried on the
        // object's LazyObject, and is skipped without a report if there is none. setActive comes
        // last, as the one case without an operation.
        if (call.run) {
            if (!call.owned || call.owner) guard("an action", call.run);
        } else if (call.operation && call.component) {
            guard("'" + call.operation->name + "' of '" + pathOf(*call.component) + "'",
                  [&] { call.operation->call(*call.component, call.arguments); });
        } else if (auto* lazy = call.operation && call.object ? call.object->get<LazyObject>() : nullptr) {
            guard("'" + call.operation->name + "' of '" + call.object->path() + "'",
                  [&] { callOnLazy(*lazy, *call.operation, call.arguments); });
        } else if (!call.operation && call.object) {
            call.object->setActive(call.arguments[0].asBool());
        }
    }
}

Action::Call Action::read(std::string_view text, Object& from) {
    // For "../Tabs.select(2)", the bracket is at 14 and the dot at 7, which gives the path
    // "../Tabs", the name "select" and the argument "2". The dot is searched before the bracket,
    // so that one in an argument such as 0.5 doesn't count. Without a bracket, `bracket` is the
    // length of the text.
    size_t bracket = std::min(text.find('('), text.size()), dot = text.substr(0, bracket).rfind('.');
    std::string name(trimmed(text.substr(0, bracket)));
    Call call;
    call.object = &from;
    if (dot != std::string_view::npos) {
        name = trimmed(text.substr(dot + 1, bracket - dot - 1));
        call.object = objectAt(text.substr(0, dot), {.from = &from});
        if (!call.object) throw DataError("\"" + std::string(text) + "\" names no object");
    }
    if (bracket < text.size()) {
        if (text.back() != ')') throw DataError("a bracket is open in \"" + std::string(text) + "\"");
        std::string_view inside = trimmed(text.substr(bracket + 1, text.size() - bracket - 2));
        if (!inside.empty())
            for (std::string_view argument : splitOutsideQuotes(inside, ',')) {
                // Quotes are removed when they enclose the whole argument. The length test keeps a
                // single character from counting as both the opening and the closing quote.
                bool quoted = argument.size() > 1 && argument.front() == '\'' && argument.back() == '\'';
                call.arguments.emplace_back(quoted ? argument.substr(1, argument.size() - 2) : argument);
            }
    }

    std::vector<std::string> known{"setActive"};
    // The first match wins, in the order of the components and then of the lazy types. For a lazy
    // type the component stays null, which later sends the call through callOnLazy. All names seen
    // on the way are collected for the suggestion in the error.
    auto lookIn = [&](const ComponentType& own, Component* component) {
        if (call.operation) return;
        if ((call.operation = own.operation(name))) call.component = component;
        for (const ComponentType* type = &own; type; type = type->base)
            for (const Operation& operation : type->operations.all()) known.push_back(operation.name);
    };
    for (const auto& component : call.object->components()) lookIn(component->type(), component.get());
    if (const auto* lazy = call.object->get<LazyObject>())
        for (const ComponentType* type : lazy->types()) lookIn(*type, nullptr);
    if (!call.operation && name != "setActive") {
        throw DataError("'" + call.object->id() + "' has no operation '" + name + "'" + suggestion(name, known));
    }
    size_t wanted = call.operation ? call.operation->arguments : 1;
    if (call.arguments.size() != wanted)
        throw DataError("'" + name + "' takes " + std::to_string(wanted) +
                        (wanted == 1 ? " argument, not " : " arguments, not ") + std::to_string(call.arguments.size()));
    // A lazy operation has no component to check against yet, so for it just the number of
    // arguments is verified here. The result of asBool is dropped, as the call serves to reject a
    // bad value early.
    if (call.component)
        call.operation->check(*call.component, call.arguments);
    else if (!call.operation)
        call.arguments[0].asBool();
    return call;
}

void Codec<Action>::read(const Data& data, Action& action, const Reading& how) {
    action.clear();
    if (data.isNull()) return;
    if (!how.from) throw DataError("only objects of a scene have actions");
    // Skipping empty parts allows a semicolon at the end and an empty text.
    for (std::string_view part : splitOutsideQuotes(data.text(), ';'))
        if (!part.empty()) action.calls_.push_back(Action::read(part, *how.from));
}

Data Codec<Action>::write(const Action& action, Enums) {
    std::string text;
    for (const auto& call : action.calls_) {
        // Functions from code have no text form, and a call whose object is gone has no path, so
        // both are left out.
        if (call.run || !call.object) continue;
        text += (text.empty() ? "/" : "; /") + call.object->path() + "." +
                (call.operation ? call.operation->name : "setActive");
        // Each argument is quoted, so that commas and semicolons in it survive the next read. The
        // result looks like "/Menu/Hint.setActive('false')".
        for (size_t i = 0; i < call.arguments.size(); i++)
            text += (i == 0 ? "('" : ", '") + call.arguments[i].text() + "'";
        if (!call.arguments.empty()) text += ")";
    }
    return text;
}

void Codec<Action>::copy(const Action& from, Action& to, const Copies& copies) {
    to.clear();
    for (Action::Call call : from.calls_) {
        if (call.run) continue;
        // `call` is already a copy, so the original action stays unchanged. The temporary Ref
        // keeps the old target apart from the variable that copyValue writes to.
        copyValue(Ref<Object>(call.object), call.object, copies);
        copyValue(Ref<Component>(call.component), call.component, copies);
        to.calls_.push_back(std::move(call));
    }
}

}  // namespace engine
