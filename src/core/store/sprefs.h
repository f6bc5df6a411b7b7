// The player's save: values by key. MyDB, above it, knows what the values mean.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace engine {
class Preferences;
}

namespace vantorel {

/// A key can hold a text, a whole number, a decimal and a truth value at once, and none of them sees another:
/// what SetInt stored is not there for GetString. What can't be read counts as absent.
///
/// All that a frame writes reaches the disk together when the frame ends, or not at all; there is nothing to call for
/// it. Reading is cheap enough for every frame.
class SPrefs {
public:
    static void SetString(std::string_view key, std::string_view value);
    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetBool(std::string_view key, bool value);

    static std::string GetString(std::string_view key, std::string_view otherwise = "");
    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static bool GetBool(std::string_view key, bool otherwise = false);

    static bool HasKey(std::string_view key);     // of any kind
    static void DeleteKey(std::string_view key);  // of every kind
    static void DeleteAll();                      // the plain entries too

    /// Runs `writes`. If it throws, its changes to the save are undone and the exception is passed on. Transactions may
    /// be nested. They don't cover the plain entries, and DeleteAll throws inside one.
    static void transaction(const std::function<void()>& writes);

    /// Where the entries lie, beside plain ones: a tester's switches and the saves of old releases.
    static Preferences& plainPreferences();
};

}  // namespace vantorel
