#include "core/store/sprefs.h"

#include <array>
#include <filesystem>
#include <optional>
#include <unordered_map>

#include "core/store/cryptor.h"
#include "engine/data/describe.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

namespace fs = std::filesystem;

enum Kind { Text, Int, Float, Bool };

/// Chosen at the first start and never changed: what was written under others can neither be found nor read.
struct StoreSettings {
    std::string ENCRYPTION_KEY, STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT;
    RECORD(StoreSettings, ENCRYPTION_KEY, STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT)

    static constexpr size_t SaltLength = 8;
    std::array<std::string, 4> salts() const { return {STRING_SALT, INT_SALT, FLOAT_SALT, BOOL_SALT}; }

    static StoreSettings chosen() {
        const auto salt = [] { return Cryptor::RandomText(SaltLength); };
        return {Cryptor::RandomText(Cryptor::KeyLength), salt(), salt(), salt(), salt()};
    }
    static std::optional<StoreSettings> read(const std::string& text) {
        try {
            auto settings = fromData<StoreSettings>(Data::fromJson(text));
            bool whole = settings.ENCRYPTION_KEY.size() == Cryptor::KeyLength;
            for (const std::string& salt : settings.salts()) whole = whole && salt.size() == SaltLength;
            if (whole) return settings;
        } catch (const DataError&) {
        }
        return {};
    }
};

class Store {
public:
    Store() : Store(game().options.data) {
        game().frameEnded.listen([this] { commit(); });
    }

    const std::string* find(Kind kind, std::string_view key) { return entry(kind, key).text(); }
    bool has(Kind kind, std::string_view key) { return entry(kind, key).exists; }
    void set(Kind kind, std::string_view key, std::string value) {
        Entry& changed = entry(kind, key);
        if (changed.text() && *changed.text() == value) return;
        preferences->set(changed.name, cryptor_->Encrypt(value));
        changed.exists = true;
        changed.value = std::move(value);
    }
    void remove(Kind kind, std::string_view key) {
        Entry& removed = entry(kind, key);
        preferences->remove(removed.name);
        removed.exists = false;
        removed.value.reset();
    }
    void clear() {
        preferences->clear();
        entries_ = {};
    }

    std::unique_ptr<Preferences> preferences;

private:
    struct Entry {
        std::string name;  // in the preferences
        bool exists = false;
        std::optional<std::string> value;  // none when it can't be read
        const std::string* text() const { return value ? &*value : nullptr; }
    };
    struct KeyHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    explicit Store(const fs::path& folder) {
        const std::optional<StoreSettings> settings = folder.empty() ? std::nullopt : kept(folder);
        preferences = settings ? std::make_unique<Preferences>(folder / "save") : std::make_unique<Preferences>();
        if (!preferences->setAside().empty()) tellOfLoss(preferences->setAside(), "it is damaged");
        if (preferences->unread()) {  // what looks like a new player's save must not replace it later
            preferences = std::make_unique<Preferences>();
            tellOfLoss({}, "the disk refuses it");
        }
        use(settings ? *settings : StoreSettings::chosen());
    }

    void use(const StoreSettings& settings) {
        cryptor_.emplace(settings.ENCRYPTION_KEY);
        salts_ = settings.salts();
    }

    /// Nothing when the disk refuses them: then this run keeps nothing either.
    static std::optional<StoreSettings> kept(const fs::path& folder) {
        const fs::path file = folder / "save.settings", save = folder / "save";
        const FolderLock lock(folder);
        std::string text;
        std::error_code error;
        if (!readFile(file, text) && fs::exists(file, error)) {
            tellOfLoss({}, "the disk refuses its settings");
            return {};
        }
        if (auto settings = StoreSettings::read(text)) return settings;

        if (fs::exists(save, error)) {
            const fs::path moved = moveAside(save);
            tellOfLoss(moved, "its settings are missing or damaged");
            if (moved.empty()) return {};
        }
        if (fs::exists(file, error)) moveAside(file);
        StoreSettings settings = StoreSettings::chosen();
        if (writeFile(file, toData(settings).toJson(4), true)) return settings;
        reportError("The save", "nothing can be written to " + folder.string());
        return {};
    }

    static void tellOfLoss(const fs::path& moved, const std::string& why) {
        reportError("The save", "can't be read, " + why +
                                    (moved.empty() ? "; nothing is kept now" : "; it lies now in " + moved.string()));
    }

    Entry& entry(Kind kind, std::string_view key) {
        auto& entries = entries_[kind];
        if (auto known = entries.find(key); known != entries.end()) return known->second;

        Entry entry{Cryptor::Hash(salts_[kind] + std::string(key)), false, {}};
        if (const std::string* stored = preferences->find(entry.name)) {
            entry.exists = true;
            entry.value = cryptor_->Decrypt(*stored);
        }
        return entries.emplace(key, std::move(entry)).first->second;
    }

    void commit() {
        if (game().clock.realTime < nextTry_) return;
        const bool refused = !preferences->flush();
        if (refused && nextTry_ == 0) reportError("The save", "the disk takes no changes; they wait");
        nextTry_ = refused ? game().clock.realTime + 1 : 0;
    }

    std::optional<Cryptor> cryptor_;
    std::array<std::string, 4> salts_;
    std::array<std::unordered_map<std::string, Entry, KeyHash, std::equal_to<>>, 4> entries_;  // all that was asked for
    double nextTry_ = 0;
};

Store& store() { return state<Store>(); }

template <class Number>
Number number(Kind kind, std::string_view key, Number otherwise) {
    const std::string* text = store().find(kind, key);
    return text ? numberIn<Number>(*text).value_or(otherwise) : otherwise;
}

}  // namespace

void SPrefs::SetString(std::string_view key, std::string_view value) { store().set(Text, key, std::string(value)); }
void SPrefs::SetInt(std::string_view key, int value) { store().set(Int, key, std::to_string(value)); }
void SPrefs::SetFloat(std::string_view key, float value) { store().set(Float, key, numberText(asWritten(value))); }
void SPrefs::SetBool(std::string_view key, bool value) { store().set(Bool, key, value ? "1" : "0"); }

std::string SPrefs::GetString(std::string_view key, std::string_view otherwise) {
    const std::string* text = store().find(Text, key);
    return text ? *text : std::string(otherwise);
}
int SPrefs::GetInt(std::string_view key, int otherwise) { return number(Int, key, otherwise); }
float SPrefs::GetFloat(std::string_view key, float otherwise) { return number(Float, key, otherwise); }
bool SPrefs::GetBool(std::string_view key, bool otherwise) { return number(Bool, key, int(otherwise)) != 0; }

bool SPrefs::HasKey(std::string_view key) {
    for (const Kind kind : {Text, Int, Float, Bool})
        if (store().has(kind, key)) return true;
    return false;
}

void SPrefs::DeleteKey(std::string_view key) {
    for (const Kind kind : {Text, Int, Float, Bool}) store().remove(kind, key);
}

void SPrefs::DeleteAll() { store().clear(); }

Preferences& SPrefs::plainPreferences() { return *store().preferences; }

}  // namespace vantorel
