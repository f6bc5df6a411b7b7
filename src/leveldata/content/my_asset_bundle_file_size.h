// Asks the content server for the sizes of downloads. Each routine stops with its owner.
#pragma once
#include <cstdint>
#include <functional>
#include <string>

#include "core/vantorel.h"
#include "engine/scene/routine.h"

namespace vantorel {

inline float megabytes(int64_t bytes) { return float(bytes) / 1e6F; }
/// Rounds to two decimals, and halves to even.
float roundedSize(float megabytes);

struct MyAssetBundleFileSize {
    /// Passes the bytes: 0 when the server names no length, and -1 after a failure.
    static Routine GetFileSize(const Mortal& owner, std::string url, std::function<void(int64_t)> resut);
    /// Passes the megabytes of a truck's pack, which are negative after a failure.
    static Routine GetSingleFileSize(const Mortal& owner, int TruckIndex, std::function<void(float)> callback);
    /// Asks for one missing truck after another, and passes the megabytes and the count so far after each.
    static Routine GetAllAreaSize(const Mortal& owner, std::function<void(float total, int count)> callback);
};

}  // namespace vantorel
