// Plays a script. After `restart`, `kill` or `player`, a new process continues it.
#pragma once
#include <string>
#include <vector>

#include "engine/platform/command_line.h"

struct PlayArguments {
    std::string script;  // a file, or - for standard input
    int width = 1212, height = 540;
    bool hasSize = false;               // --size was given
    std::vector<std::string> settings;  // each is "name=value"
    std::string server;                 // the argument of --server; empty when it wasn't given
    // Where the next process continues:
    std::string folder, date, player = "first";
    int line = 1;

    /// Returns the command-line options that set these fields.
    std::vector<engine::Option> options();
};

/// Returns the exit status: 0 when the whole script has passed.
int playScript(PlayArguments);
