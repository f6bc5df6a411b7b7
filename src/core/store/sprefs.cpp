/*
 * Keeps a typed, decrypted cache in front of the encrypted preferences. The SPrefs functions turn
 * values into text and back, and one shared Store does the rest: it looks an entry up by type and
 * key, loads it on first use, and passes changes on to the preferences at once. Inside a
 * transaction, what a change replaces first goes to an undo log, from which a failed transaction
 * restores both the cache and the preferences.
 */
#include "core/store/sprefs.h"

#include <array>
#include <optional>
#include <set>
#include <unordered_map>

#include "core/store/cryptor.h"
#include "core/store/save_files.h"
#include "core/store/used_keys.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

using Kind = StoredType;
using enum StoredType;

class Store {
public:
    const std::string* find(Kind kind, std::string_view key) { return entry(kind, key).text(); }
    bool has(Kind kind, std::string_view key) { return entry(kind, key).exists; }
    void set(Kind kind, std::string_view key, std::string value) {
        Entry& changed = entry(kind, key);
        // An unchanged value is neither encrypted again nor logged. One that can't be decrypted
        // has no text, so it is overwritten.
        if (changed.text() && *changed.text() == value) return;
        // Must come before the changes, since it copies the entry and its encrypted text as they
        // are now.
        remember(changed);
        preferences.set(changed.name, cryptor_.Encrypt(value));
        changed.exists = true;
        changed.value = std::move(value);
    }
    void remove(Kind kind, std::string_view key) {
        Entry& removed = entry(kind, key);
        remember(removed);
        preferences.remove(removed.name);
        removed.exists = false;
        removed.value.reset();
    }
    void clear() {
        if (transactions_ > 0) throw std::logic_error("the save can't be deleted inside a transaction");
        preferences.clear();
        // Without this, reads would still find the deleted values in the cache.
        entries_ = {};
    }
    std::vector<UsedKey> used() const {
        std::vector<UsedKey> all;
        for (const Kind kind : {Text, Int, Float, Bool})
            for (const auto& [key, entry] : entries_[size_t(kind)])
                if (entry.exists) all.push_back({kind, key});
        return all;
    }
    std::set<std::string_view> changed() const {
        std::set<std::string_view> keys;
        for (const Undo& undo : undoLog_) keys.insert(undo.entry->key);
        return keys;
    }
    void transaction(const std::function<void()>& writes) {
        // Marks where this transaction's part of the log begins, so that a nested one that fails
        // undoes only its own writes.
        const size_t start = undoLog_.size();
        transactions_++;
        try {
            writes();
        } catch (...) {
            transactions_--;
            rollBackTo(start);
            throw;
        }
        // A nested transaction leaves its log in place, because the outer one may still fail and
        // must then undo these writes too.
        if (--transactions_ == 0) undoLog_.clear();
    }

    Preferences& preferences = state<SaveFiles>().preferences();

private:
    struct Entry {
        std::string name;      // in the preferences
        std::string_view key;  // in entries_
        bool exists = false;
        std::optional<std::string> value;  // nullopt when it cannot be decrypted
        const std::string* text() const { return value ? &*value : nullptr; }
    };
    struct Undo {
        Entry* entry;  // stays valid: only clear() erases entries
        Entry before;
        std::string encrypted;
    };
    struct KeyHash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    // Returns the cached entry, or loads it. Absent keys are cached as well, with exists false, so
    // later reads need neither the hash nor the preferences.
    Entry& entry(Kind kind, std::string_view key) {
        auto& entries = entries_[size_t(kind)];
        if (auto known = entries.find(key); known != entries.end()) return known->second;

        Entry entry{Cryptor::Hash(salts_[size_t(kind)] + std::string(key)), {}, false, {}};
        if (const std::string* stored = preferences.find(entry.name)) {
            // Set even if decryption fails: HasKey then returns true while the getters return
            // their default.
            entry.exists = true;
            entry.value = cryptor_.Decrypt(*stored);
        }
        const auto added = entries.emplace(key, std::move(entry)).first;
        // The view must point to the map's own key, because the caller's text may be gone later.
        added->second.key = added->first;
        return added->second;
    }

    void remember(Entry& entry) {
        if (transactions_ == 0) return;
        // The encrypted text is kept as it was, so undoing also brings back a value that can't be
        // decrypted.
        const std::string* encrypted = preferences.find(entry.name);
        undoLog_.push_back({&entry, entry, encrypted ? *encrypted : ""});
    }

    void rollBackTo(size_t size) {
        // Newest first, so that a key written twice ends with its oldest value: after 1, 2, 3 it
        // goes back to 2 and then to 1.
        for (; undoLog_.size() > size; undoLog_.pop_back()) {
            Undo& undo = undoLog_.back();
            if (undo.before.exists)
                preferences.set(undo.before.name, std::move(undo.encrypted));
            else
                preferences.remove(undo.before.name);
            *undo.entry = std::move(undo.before);
        }
    }

    const Cryptor cryptor_{state<SaveFiles>().settings().ENCRYPTION_KEY};
    // Indexed by StoredType, so salts() must keep the order text, int, float, bool. A salt for
    // each type gives the same key separate names.
    const std::array<std::string, 4> salts_ = state<SaveFiles>().settings().salts();
    std::array<std::unordered_map<std::string, Entry, KeyHash, std::equal_to<>>, 4> entries_;  // the cache, by type
    std::vector<Undo> undoLog_;
    int transactions_ = 0;  // how many are open
};

Store& store() { return state<Store>(); }

// Returns the default both for a missing value and for a text that can't be read as a Number.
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

void SPrefs::transaction(const std::function<void()>& writes) { store().transaction(writes); }

Preferences& SPrefs::plainPreferences() { return store().preferences; }

std::vector<UsedKey> usedKeys() { return store().used(); }

std::set<std::string_view> changedKeys() { return store().changed(); }

void storeNonsense(StoredType type, std::string_view key, std::string text) { store().set(type, key, std::move(text)); }

}  // namespace vantorel
