// Damages valid messages at random, as a broken or hostile peer would.
#pragma once
#include <random>
#include <string>
#include <vector>

#include "engine/data/data.h"

// Each call of next() picks one of the valid messages and usually swaps values inside it while it
// stays well-formed JSON; about one in 50 has its raw text damaged instead. All choices come from
// random_, so the same list and seed give the same messages in the same order, and one more draw
// anywhere changes all that follow. The list must not be empty, because below() divides by its
// size.
class DamagedMessages {
public:
    DamagedMessages(std::vector<std::string> valid, unsigned seed) : valid_(std::move(valid)), random_(seed) {}

    std::string next() {
        std::string text = valid_[below(valid_.size())];
        // A peer may disconnect after a message of an unknown form, and miss the next ones. So few are.
        if (below(50) == 0) {
            // Damages the text one to three times, but stops once an erasure has emptied it, as
            // damage() needs at least one character to choose from.
            for (size_t i = 1 + below(3); i > 0 && !text.empty(); i--) damage(text);
            return text;
        }
        engine::Data message = engine::Data::fromJson(text);
        for (auto& [key, value] : message.map())
            if ((key != "type" && key != "id" && key != "protocol") || below(50) == 0)
                value = withOtherValues(std::move(value));
        return message.toJson();
    }

private:
    size_t below(size_t end) { return size_t(random_() % end); }

    void damage(std::string& text) {
        // The piece never reaches beyond the end: with 100 characters and from = 95, length is 0
        // to 5. The + 1 keeps the argument of below() above zero.
        const size_t from = below(text.size()), length = below(std::min<size_t>(text.size() - from, 20) + 1);
        switch (below(5)) {
            case 0:
                text[from] = char(below(128));
                break;
            case 1:
                text.erase(from, length);
                break;
            case 2:
                text.insert(below(text.size()), text.substr(from, length));
                break;
            case 3:
                text.insert(from, below(2) ? "\\u0000" : "\xc3\xa9");
                break;
            case 4:
                // One time in 50 the run has 100,000 characters, which for an opening bracket
                // means very deep nesting.
                text.insert(from, std::string(below(50) ? 3 : 100'000, "[{\"0"[below(4)]));
                break;
        }
    }
    // Replaces a value as a whole one time in 12, and otherwise descends into its maps and lists.
    engine::Data withOtherValues(engine::Data data) {
        if (!below(12)) return unusualValue();
        if (data.isMap())
            for (auto& [key, value] : data.map()) value = withOtherValues(std::move(value));
        if (data.isList()) {
            for (auto& value : data.list()) value = withOtherValues(std::move(value));
            if (!data.list().empty() && !below(12)) data.list().push_back(data.list()[below(data.list().size())]);
        }
        return data;
    }
    engine::Data unusualValue() {
        using engine::Data;
        const std::vector<Data> values{Data(),
                                       true,
                                       0,
                                       -1,
                                       INT64_MIN,
                                       INT64_MAX,
                                       1e308,
                                       -.5,
                                       "",
                                       "..",
                                       "a/b",
                                       std::string("\0", 1),
                                       std::string(3000, 'x'),
                                       Data::List{},
                                       Data::List{Data(), 1, "increment"},
                                       Data::Map{},
                                       Data::Map{{"", Data::List{"removed"}}}};
        return values[below(values.size())];
    }

    std::vector<std::string> valid_;
    std::mt19937 random_;
};
