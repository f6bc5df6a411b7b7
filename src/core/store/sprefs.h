// The player's save, as a key-value store. What the player owns goes through MyDB, which builds on it.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace engine {
class Preferences;
}

namespace vantorel {

/// A key has a separate string, int, float and bool: GetString does not see what SetInt stored. A value that cannot be
/// read counts as absent.
///
/// The writes of a frame are saved atomically when the frame ends, without any further call. Reading is cheap enough to
/// do in every frame.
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

    static bool HasKey(std::string_view key);     // of any type
    static void DeleteKey(std::string_view key);  // of every type
    static void DeleteAll();                      // also the unencrypted entries

    /// Runs `writes`. If it throws, its changes to the save are undone and the exception is passed on. Transactions may
    /// be nested. They don't cover the plain entries, and DeleteAll throws inside one.
    static void transaction(const std::function<void()>& writes);

    /// Returns the underlying store. It also has unencrypted entries: a tester's switches and old releases' saves.
    static Preferences& plainPreferences();
};

}  // namespace vantorel
