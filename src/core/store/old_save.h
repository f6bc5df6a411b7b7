// The progress of releases that didn't encrypt the save. They left it in plain entries.
#pragma once
#include <map>
#include <string>

#include "core/vantorel.h"

namespace vantorel {

class OldSave {
public:
    static OldSave read();
    void write() const;  // puts the plain entries back after the save was reset

    int highestLevel() const;
    /// The stocks under the keys that they have today. Stocks that the old release didn't store are 0.
    std::map<std::string, int> stocks() const;

private:
    int value(const std::string& oldKey) const;
    std::map<std::string, std::string> entries_;
};

}  // namespace vantorel
