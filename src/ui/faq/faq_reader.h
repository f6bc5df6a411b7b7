// Reads the questions and answers of the help popup from a property list such as assets/data/ui/faq.xml.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"

namespace vantorel {

class FAQReader {
public:
    /// A <dict>. Keys and values are paired by their positions, and each key has its value.
    struct Dict {
        std::vector<std::string> Key;     // at the top the headings of the topics, in a topic its questions
        std::vector<std::string> String;  // the answers
        std::vector<Dict> Dict2;          // the topics
    };

    /// Reads assets/data/NAME.xml, and reports an error when that isn't a property list.
    explicit FAQReader(const std::string& name);

    bool Read = false;  // false after an error
    Dict plist;
};

}  // namespace vantorel
