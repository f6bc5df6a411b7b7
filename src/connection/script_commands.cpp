/*
 * Lets scripts wait until nothing is left for the server to answer, or ask whether it is out of
 * reach. Both look at documents() when they run, not when they are registered.
 */
#include "connection/script_commands.h"

#include "connection/cloud.h"
#include "connection/server_documents.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"

namespace vantorel {

namespace {

void awaitServer(const Arguments& arguments) {
    const auto* server = dynamic_cast<const ServerDocuments*>(documents());
    if (!server) return;  // the store on this device answers in the next frame
    const double longest = arguments.number(1, "a time limit in seconds", 30);
    // Time is counted in script frames, and the limit is checked before a frame is played, so a
    // limit of 0 still allows one frame.
    for (double waited = 0; server->isWaitingForAnswers(); waited += ScriptFrame) {
        if (waited > longest) throw ScriptError("the server doesn't answer");
        playFrame();
    }
    // The loop also ends when the server counts as away, because isWaitingForAnswers() is false
    // then.
    if (server->isAway()) throw ScriptError("the server can't be reached");
}

}  // namespace

void addServerCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("await_server [SECONDS]", "Waits until the server has answered everything, at most 30 seconds.",
                 awaitServer);
    commands.addValue("server:away", "Whether the server can't be reached.", [](const std::string& name) -> Data {
        if (name != "away") throw ScriptError("a server has no '" + name + "'");
        return documents() && documents()->isAway();
    });
}

}  // namespace vantorel
