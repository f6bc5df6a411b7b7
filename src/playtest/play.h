// Plays a script, over as many processes as it asks for: a restarted game is a new process with the same save.
#pragma once
#include <string>

struct PlayArguments {
    std::string script;  // a file, or - for standard input
    int width = 1212, height = 540;
    // How the next process goes on:
    std::string folder, date;
    int line = 1;

    bool take(const std::string& name, const std::string& value);  // false: no such argument
};

/// 0 when the whole script was carried out.
int playScript(PlayArguments);
