#pragma once

namespace engine {

class ScriptCommands;

/// Registers the commands that need no game module: waiting, checking, input and the clock.
void addEngineCommands(ScriptCommands&);
/// Registers the commands that control the running Script. They are defined in script.cpp.
void addRunnerCommands(ScriptCommands&);

}  // namespace engine
