#include "accounts/identity/save_ids.h"

#include <algorithm>
#include <optional>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "accounts/identity/registered_accounts.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "records/access/save_access.h"

namespace vantorel {

namespace {

constexpr double Timeout = 15;  // real seconds

using Mappings = std::optional<std::vector<Document>>;  // nullopt when the query failed

std::string fieldOf(const PlatformAccount& account) { return std::string(nameOf(account.platform)); }

/// Counts a request, or logs why it failed. Returns whether it succeeded.
bool note(const Reply& reply, RequestType type, const std::string& operation) {
    if (reply)
        DebugClass::debug(type, operation);
    else
        DebugClass::DebugErrorMessage(operation + " failed: " + reply.text);
    return bool(reply);
}

Routine findMappings(Documents& store, Query query, Mappings& found) {
    auto [reply, mappings] = co_await store.find(query);
    if (note(reply, RequestType::Read, "IsUniqueIDExistFor")) found = std::move(mappings);
}

Query boundToDevice() { return Query(saveMappings()).equal(MappingDeviceField, platform().deviceId); }

void mirrorAccounts(const Document& mapping) {
    EmailIDsEntriesInLocal local;
    for (const auto& [name, ids] : mapping.fields.map()) {
        if (!ids.isList()) continue;
        std::erase_if(local.AllEmaills, [&field = name](const auto& entry) { return entry.Platform == field; });
        for (const Data& id : ids.list())
            if (id.isText()) local.RegisterEmailInLocal(name, id.text());
    }
    local.SaveEmailsEntries();
}

void rememberAsRegistered(const PlatformAccount& account) {
    EmailIDsEntriesInLocal local;
    if (!local.IsNeedToDoEntryInServer(account.id)) return;
    local.RegisterEmailInLocal(fieldOf(account), account.id);
    local.SaveEmailsEntries();
}

/// Returns the fields that bind this device to a mapping document, and add the account to it.
FieldValues ownEntries(const Document& mapping, const std::optional<PlatformAccount>& account) {
    FieldValues entries;
    if (!platform().deviceId.empty()) entries.emplace(MappingDeviceField, platform().deviceId);
    if (!account) return entries;
    const std::string field = fieldOf(*account);
    if (listsAccount(mapping, field, account->id)) return entries;
    Data::List ids = mapping[field].isList() ? mapping[field].list() : Data::List();
    ids.emplace_back(account->id);
    entries.emplace(field, std::move(ids));
    return entries;
}

/// Raises the counter and creates the mapping document in one commit, so no two players get the same id.
Routine GenerateAndGetUniqueId(Documents& store, std::optional<PlatformAccount> account, std::string& saveId) {
    std::string drawn;
    const Reply reply = co_await store.transact({saveIdCounter()}, [&](const std::vector<Document>& read) {
        const int64_t next = lastSaveId(read.front()) + 1;
        drawn = std::to_string(next);
        return Batch()
            .set(saveIdCounter(), {{SaveIdCounterField, next}})
            .set(saveMappings() / drawn, ownEntries({}, account));
    });
    if (!note(reply, RequestType::Update, "GenerateAndGetUniqueId")) co_return;
    if (account) rememberAsRegistered(*account);
    saveId = drawn;
}

Routine addAccount(Documents& store, DocumentPath mapping, PlatformAccount account, std::string& saveId) {
    const Reply reply = co_await store.transact({mapping}, [&](const std::vector<Document>& read) {
        return Batch().update(mapping, ownEntries(read.front(), account));
    });
    if (!note(reply, RequestType::Update, "AddPlatformEntryInUniqueID")) co_return;
    rememberAsRegistered(account);
    saveId = mapping.id();
}

/// Unbinds this device from every save but one.
Routine RemovePlatformEntryInServer(Documents& store, std::vector<Document> bound, std::string keptId) {
    Batch unbind;
    for (const Document& mapping : bound)
        if (mapping.id() != keptId) unbind.update(mapping.path, {{MappingDeviceField, removed()}});
    if (!unbind.writes.empty()) note(co_await store.commit(unbind), RequestType::Update, "RemovePlatformEntryInServer");
}

/// Whether somebody has signed in to the save with such an account.
bool hasAccount(const Document& mapping, SignInPlatform platform) {
    const Data& accounts = mapping[std::string(nameOf(platform))];
    return accounts.isList() && !accounts.list().empty();
}
/// After a sign-out, the next player on the device may be somebody else. A newly installed game doesn't know of any
/// sign-in, so its player finds the progress again.
bool isLeftSave(const Document& mapping) {
    return !Identity::isSignedIn() && EmailIDsEntriesInLocal().hasSignIn() &&
           (hasAccount(mapping, SignInPlatform::Google) || hasAccount(mapping, SignInPlatform::Apple));
}

/// Finds the mapping document that lists the account, or else this device's. `found` gets a document that doesn't exist
/// when there is neither, and stays empty when a query fails. On a shared tablet, the save of the player who has signed
/// out stays theirs. Otherwise the next one could read their chats, write in their name and delete everything.
Routine IsUniqueIDExistFor(Documents& store, PlatformAccount account, std::optional<Document>& found) {
    Mappings listing, bound;
    co_await findMappings(store, Query(saveMappings()).contains(fieldOf(account), account.id), listing);
    if (listing) co_await findMappings(store, boundToDevice(), bound);
    if (!listing || !bound) co_return;

    std::vector<Document> candidates = listing->empty() ? *bound : *listing;
    if (listing->empty())
        std::erase_if(candidates, [&](const Document& each) { return hasAccount(each, account.platform); });
    const Document mapping = candidates.empty() ? Document() : candidates.front();
    if (mapping.exists()) mirrorAccounts(mapping);
    co_await RemovePlatformEntryInServer(store, *bound, mapping.exists() ? mapping.id() : "");
    found = mapping;
}

Routine settle(Documents& store, PlatformAccount account, std::string& saveId) {
    // The store refuses the registration when another device has just registered the account. The second lookup then
    // finds that save.
    for (int attempt = 0; attempt < 2 && saveId.empty(); attempt++) {
        std::optional<Document> mapping;
        co_await IsUniqueIDExistFor(store, account, mapping);
        if (!mapping) co_return;
        if (listsAccount(*mapping, fieldOf(account), account.id) && mapping->fields.has(MappingDeviceField))
            saveId = mapping->id();
        else if (mapping->exists())
            co_await addAccount(store, mapping->path, account, saveId);
        else
            co_await GenerateAndGetUniqueId(store, account, saveId);
    }
}

}  // namespace

template <class T>
Answer<T> FirebaseUniqueIDManager::request(T failure, std::function<Routine(Documents&, T&)> body) {
    if (InternetConnection::isStoreOff()) return Answer<T>(failure);
    const Answer<T> answer;
    latest_ = run(*this, [=, previous = latest_]() mutable -> Routine {
        co_await previous;
        auto& cloud = state<FirebaseCommonInitilizer>();
        cloud.InitializeFirebaseAgain();
        co_await until([&] { return cloud.IsInitSuccess != FirebaseCommonInitilizer::NotInitialised; });
        // Until it is known whether the player's data is deleted, the progress must not get into another save.
        co_await until([] { return !SPrefs::HasKey(keyForStore(AccountKeys::SaveInDeletion)); });
        T result = failure;
        if (documents()) co_await body(*documents(), result);
        answer.give(result);
    });
    run(*this, [=, work = latest_]() mutable -> Routine {
        co_await untilOrAtMost(Timeout, [&] { return !work.running(); });
        work.stop();
        answer.give(failure);
    });
    return answer;
}

Answer<std::string> FirebaseUniqueIDManager::ConfigureLoginWithUniqueID(const PlatformAccount& account) {
    return request<std::string>("", [=](Documents& store, std::string& id) { return settle(store, account, id); });
}

Answer<std::string> FirebaseUniqueIDManager::AddPlatformEntryInUniqueID(const std::string& saveId,
                                                                        const PlatformAccount& account) {
    const bool isRegistered = !EmailIDsEntriesInLocal().IsNeedToDoEntryInServer(account.id);
    if (isRegistered && !CheckQNL_STORE::IsTester()) return Answer<std::string>(saveId);
    return request<std::string>("", [=](Documents& store, std::string& id) -> Routine {
        if (isRegistered)
            id = saveId;
        else
            co_await addAccount(store, saveMappings() / saveId, account, id);
        if (!CheckQNL_STORE::IsTester()) co_return;
        std::optional<Document> mapping;
        co_await IsUniqueIDExistFor(store, account, mapping);
        DebugClass::DebugNormalMessage(mapping && mapping->exists() ? "It exits...." + mapping->id()
                                                                    : "Not Exist2....");
    });
}

Answer<std::string> FirebaseUniqueIDManager::CheckUniqueID_WithDeivce() {
    return request<std::string>("", [](Documents& store, std::string& id) -> Routine {
        Mappings bound;
        co_await findMappings(store, boundToDevice(), bound);
        if (!bound) co_return;
        const auto own = std::ranges::find_if_not(*bound, isLeftSave);
        if (own != bound->end()) {
            id = own->id();
            co_return;
        }
        co_await RemovePlatformEntryInServer(store, *bound, "");
        co_await GenerateAndGetUniqueId(store, {}, id);
    });
}

Answer<Reply> FirebaseUniqueIDManager::Delete(const std::string& saveId) {
    if (saveId.empty()) return Answer<Reply>(Reply());
    const Reply unreachable{Reply::Error::Offline, "the store can't be reached"};
    return request<Reply>(unreachable, [=](Documents& store, Reply& reply) -> Routine {
        reply = co_await store.remove(saveMappings() / saveId);
        note(reply, RequestType::Delete, "Delete Unique ID: " + saveId);
    });
}

}  // namespace vantorel
