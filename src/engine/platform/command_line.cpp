/*
 * Walks the arguments once, finds each option by its exact name and hands the value to its
 * callback; the help is laid out from the same kind of table.
 */
#include "engine/platform/command_line.h"

#include <algorithm>

namespace engine {

void parseOptions(const std::vector<Option>& options, const std::vector<std::string>& arguments) {
    for (size_t i = 0; i < arguments.size(); i++) {
        const size_t equals = arguments[i].find('=');
        // Without an equals sign `equals` is npos, and substr then takes the whole argument.
        const std::string name = arguments[i].substr(0, equals);
        const auto option = std::ranges::find(options, name, &Option::name);
        if (option == options.end()) throw UsageError("unknown option '" + name + "'");

        const bool takesValue = !option->valueName.empty();
        std::string value;
        if (equals != std::string::npos) {
            if (!takesValue) throw UsageError(name + " takes no value");
            value = arguments[i].substr(equals + 1);
        } else if (takesValue && i + 1 < arguments.size()) {
            // The next argument is taken even if it starts with dashes. The increment keeps the
            // loop from reading it again as an option.
            value = arguments[++i];
        }
        // Catches both `--play=` and a `--play` that ends the command line.
        if (takesValue && value.empty()) throw UsageError(name + " needs " + option->valueName);
        // Options take effect as they are read, so those before a faulty one have already been
        // applied when this throws.
        if (!option->apply(value)) throw UsageError(name + " needs " + option->valueName + ", not '" + value + "'");
    }
}

std::string describeOptions(const std::vector<Option>& options) {
    const auto synopsis = [](const Option& option) { return "  " + option.name + " " + option.valueName; };
    size_t width = 0;
    for (const Option& option : options) width = std::max(width, synopsis(option).size());

    std::string text;
    for (const Option& option : options) {
        if (option.help.empty()) continue;
        std::string line = synopsis(option);
        line.resize(width + 2, ' ');
        text += line + option.help + "\n";
    }
    return text;
}

}  // namespace engine
