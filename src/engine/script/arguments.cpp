/*
 * Splits one script line into words and gives checked access to them. The constructor fills `all`,
 * and the accessors read it by index. Both number() and either() fetch their word through at(), so
 * a missing word is reported in one way.
 */
#include "engine/script/arguments.h"

#include <algorithm>
#include <cctype>

#include "engine/data/data.h"

namespace engine {

Arguments::Arguments(std::string_view line) {
    for (size_t i = 0; i < line.size();) {
        if (std::isspace(static_cast<unsigned char>(line[i]))) {
            i++;
        } else if (line[i] == '#') {
            break;
        } else if (line[i] == '"') {
            // A quote that is never closed takes the rest of the line: `end` becomes line.size(),
            // and `i` then lies past it, which ends the loop. `""` gives an empty argument.
            size_t end = std::min(line.find('"', i + 1), line.size());
            all.emplace_back(line.substr(i + 1, end - i - 1));
            i = end + 1;
        } else {
            // Quotes and # count only where a word starts, so `a#b` stays one word.
            size_t end = i;
            while (end < line.size() && !std::isspace(static_cast<unsigned char>(line[end]))) end++;
            all.emplace_back(line.substr(i, end - i));
            i = end;
        }
    }
}

const std::string& Arguments::at(size_t index, const char* meaning) const {
    if (index >= all.size()) throw ScriptError(std::string("missing argument: ") + meaning);
    return all[index];
}

double Arguments::number(size_t index, const char* meaning) const {
    try {
        return Data(at(index, meaning)).asNumber();
    } catch (const DataError&) {
        // A missing word has already left at() as a ScriptError, which is not caught here, so
        // `index` is in range.
        throw ScriptError("'" + all[index] + "' is not a number; expected " + meaning);
    }
}

bool Arguments::either(size_t index, const std::string& yes, const std::string& no) const {
    const std::string choices = yes + " or " + no;
    const std::string& word = at(index, choices.c_str());
    if (word != yes && word != no) throw ScriptError("expected " + choices + ", not '" + word + "'");
    return word == yes;
}

void Arguments::allowAtMost(size_t count) const {
    if (all.size() > count) throw ScriptError("unexpected argument '" + all[count] + "'");
}

}  // namespace engine
