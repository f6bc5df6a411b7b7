// Loads and caches records from data files: tables, tips, event calendars.
#pragma once
#include <map>
#include <memory>
#include <string>
#include <typeindex>

#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace engine {

class Resources {
public:
    template <class T>
    const T& get(const std::string& name) {
        auto& known = known_[{typeid(T), name}];
        if (!known) {
            File file = read(name);
            try {
                known = std::make_shared<T>(fromData<T>(file.data, {.strict = true}));
            } catch (const DataError& error) {
                throw DataError(file.name + ": " + error.what());
            }
        }
        return *static_cast<const T*>(known.get());
    }

private:
    struct File {
        std::string name;
        Data data;
    };
    static File read(const std::string& name);

    std::map<std::pair<std::type_index, std::string>, std::shared_ptr<void>> known_;
};

/// Returns the record in assets/data/NAME.json or NAME.xml. The file is read once, and the reference stays valid as
/// long as the Game. Throws a DataError for a missing or malformed file.
template <class T>
const T& resource(const std::string& name) {
    return state<Resources>().get<T>(name);
}

}  // namespace engine
