// Finds the objects and values that a script names.
//
// A script names an object by the end of its path: "Popup/Title" finds "Hud/Popup/Title". When several objects match,
// shown ones are preferred, and then the one whose whole path was given. Otherwise the name is ambiguous.
#pragma once
#include <string>

#include "engine/data/data.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace engine {

/// Returns the object, shown or not. Throws ScriptError when there is none or the name is ambiguous.
Object& scriptObject(const std::string& path);

/// Like scriptObject(), but returns null for an object that is known and does not exist now: it was destroyed, is in
/// another scene or is not built yet. An object is known when a scene or template file declares it, or when
/// rememberObjects() saw it. Any other name is taken as misspelt and throws.
/// With `having`, only objects with a component of that type or of a derived one count.
Object* scriptObjectIfPresent(const std::string& path, const ComponentType* having = nullptr);

/// Makes all objects that exist now known. The runner calls this before every line.
void rememberObjects();

/// Reads "Title.text", "Fryer.Animator.state" or "stored:Lives". Throws ScriptError when there is no such value.
Data scriptValue(const std::string& name);
/// Returns the value as scripts print and compare it.
std::string scriptText(const Data&);

}  // namespace engine
