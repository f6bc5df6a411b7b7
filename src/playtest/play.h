// Plays a script, over as many processes as it asks for: a restarted game is a new process with the same save.
#pragma once
#include <string>
#include <vector>

#include "engine/platform/command_line.h"

struct PlayArguments {
    std::string script;  // a file, or - for standard input
    int width = 1212, height = 540;
    bool hasSize = false;               // --size was given
    std::vector<std::string> settings;  // each is "name=value"
    // How the next process goes on:
    std::string folder, date;
    int line = 1;

    /// Returns the command-line options that set these fields.
    std::vector<engine::Option> options();
};

/// 0 when the whole script was carried out.
int playScript(PlayArguments);
