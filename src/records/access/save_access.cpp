#include "records/access/save_access.h"

#include <algorithm>
#include <set>

#include "records/documents/document_field.h"
#include "records/documents/document_index.h"
#include "records/documents/document_rules.h"

namespace vantorel {

namespace {

bool isOwnDevice(const Caller& caller, const Data& device) { return !caller.device.empty() && device == caller.device; }

constexpr std::string_view SignIns[] = {"Google", "Apple"};

int64_t countSignIns(const Document& mapping) {
    int64_t count = 0;
    for (const std::string_view platform : SignIns)
        if (const Data& accounts = mapping[platform]; accounts.isList()) count += int64_t(accounts.list().size());
    return count;
}

bool mayUseCounter(const Access& access) {
    if (access.caller.device.empty()) return false;
    return !access.writes || access.after.fields == Data::Map{{SaveIdCounterField, lastSaveId(access.before) + 1}};
}

bool mayChangeDevice(const Access& access) {
    const Document& named = access.after.fields.has(MappingDeviceField) ? access.after : access.before;
    return isOwnDevice(access.caller, named[MappingDeviceField]);
}

/// The list may only grow by the caller's account. An account has one save, even when two devices register it at once,
/// or one commit writes several saves. Where players can sign in, a save has one account: games offer no second one,
/// and somebody with a copy of the device's key could add theirs while the player is signed in.
bool mayChangeAccounts(const Access& access, const std::string& platform) {
    const std::string account = access.caller.account(platform);
    const Query listing = Query(saveMappings()).contains(platform, account);
    if (account.empty() || access.anyStored(listing) || access.countWritten(listing) > 1) return false;
    if (access.caller.needsAccount && std::ranges::count(SignIns, platform) > 0 && countSignIns(access.after) > 1)
        return false;
    Data::List expected = access.before[platform].isList() ? access.before[platform].list() : Data::List();
    expected.emplace_back(account);
    return access.after[platform] == expected;
}

bool changesOnlyOwnEntries(const Access& access) {
    std::set<std::string> fields;
    for (const Document* document : {&access.before, &access.after})
        if (document->exists())
            for (const auto& field : document->fields.map()) fields.insert(field.first);
    return std::ranges::all_of(fields, [&](const std::string& field) {
        if (access.before.fields.has(field) == access.after.fields.has(field) &&
            access.before[field] == access.after[field])
            return true;
        return field == MappingDeviceField ? mayChangeDevice(access) : mayChangeAccounts(access, field);
    });
}

/// The id of a deleted save is never drawn again, so nobody can take over its place.
bool drawsItsId(const Access& access) {
    if (access.after.id() == access.caller.reservedSaveId) return true;
    const int64_t drawn = lastSaveId(access.other(saveIdCounter()));
    return drawn > lastSaveId(access.otherBefore(saveIdCounter())) && access.after.id() == std::to_string(drawn);
}

bool mayUseMapping(const Access& access) {
    if (!access.before.exists())
        return isHolder(access.caller, access.after) && drawsItsId(access) && changesOnlyOwnEntries(access);
    if (!isHolder(access.caller, access.before)) return false;
    return !access.writes || !access.after.exists() || changesOnlyOwnEntries(access);
}

const DocumentRule counterRule("UniqueIDRoot/UniqueIDDoc", mayUseCounter);
const DocumentRule mappingRule("UniqueIDPlatformRootNewTST/{player}", mayUseMapping);

/// A save has one document for each truck. Games may have more trucks than this version knows.
bool isPartOfSave(std::string_view name) {
    constexpr std::string_view Truck = "TruckDoc_";
    constexpr int MostTrucks = 200;
    if (!name.starts_with(Truck)) return name == "GlobalData" || name == "LogInDevice";
    name.remove_prefix(Truck.size());
    const int number = numberIn<int>(name).value_or(0);
    return number > 0 && number <= MostTrucks && name == std::to_string(number);
}

/// A save must fit into one answer, also on a slow line. Otherwise a device of the player could make it so long that no
/// game reads or deletes it any more. Games write two texts for a truck, which take less than a tenth of this.
bool tidyTruck(Document& document, size_t bytes, const Caller&, const DocumentLookup&, Date) {
    constexpr size_t LongestTruck = 10'000, LongestText = 4'900, MostFields = 50;
    if (document.id() == "GlobalData") return false;
    Data::Map& fields = document.fields.map();
    const auto isOfNoGame = [](const auto& field) {
        const Data& value = field.second;
        return value.isList() || value.isMap() || (value.isText() && lengthInJson(value.text()) > LongestText);
    };
    const bool isShorter = std::erase_if(fields, isOfNoGame) > 0;
    if (isShorter) bytes = document.fields.toJson().size();
    if (bytes <= LongestTruck && fields.size() <= MostFields) return isShorter;
    const std::string number = document.id().substr(document.id().rfind('_') + 1);
    const std::set<std::string> known{"TruckLevels_" + number, "TruckUpgrades_" + number};
    return std::erase_if(fields, [&](const auto& field) { return !known.contains(field.first); }) > 0 || isShorter;
}

const DocumentRule saveRule(
    "SaveUserDataRoot/{player}/Data/*",
    [](const Access& access) {
        return isHolder(access.caller, access.other(saveMappings() / access.names[0])) &&
               (!access.writes || !access.after.exists() || isPartOfSave(access.names[1]));
    },
    tidyTruck);
const PlayerClaimRule claimRule([](const Caller& caller, const DocumentLookup& stored) {
    return isHolder(caller, stored(saveMappings() / caller.claimedPlayer));
});

const DocumentIndex mappingIndexes[] = {
    DocumentIndex(Query(saveMappings()).equal(MappingDeviceField, "")),
    DocumentIndex(Query(saveMappings()).contains("Google", "")),
    DocumentIndex(Query(saveMappings()).contains("Apple", "")),
    DocumentIndex(Query(saveMappings()).contains("Facebook", "")),
};

}  // namespace

DocumentPath saveIdCounter() { return CollectionPath("UniqueIDRoot") / "UniqueIDDoc"; }
CollectionPath saveMappings() { return CollectionPath("UniqueIDPlatformRootNewTST"); }
CollectionPath saveDocuments(const std::string& saveId) { return CollectionPath("SaveUserDataRoot") / saveId / "Data"; }
bool belongsToSave(const DocumentPath& path) {
    return path.collection() == saveMappings() || path.text().starts_with("SaveUserDataRoot/");
}

int64_t lastSaveId(const Document& counter) {
    const Data& value = counter[SaveIdCounterField];
    return value.isInt() ? value.asInt() : 0;
}

bool hasHolder(const Document& mapping) {
    return mapping.exists() && std::ranges::any_of(mapping.fields.map(), [](const auto& field) {
               const Data& holders = field.second;
               return holders.isText() ? !holders.text().empty() : holders.isList() && !holders.list().empty();
           });
}

bool listsAccount(const Document& mapping, const std::string& platform, const std::string& accountId) {
    const Data& accounts = mapping[platform];
    return !accountId.empty() && accounts.isList() && std::ranges::count(accounts.list(), Data(accountId)) > 0;
}
bool listsAccountOf(const Caller& caller, const Document& mapping) {
    return std::ranges::any_of(
        caller.accounts, [&](const auto& account) { return listsAccount(mapping, account.first, account.second); });
}
bool isHolder(const Caller& caller, const Document& mapping) {
    const auto isSignedIn = [&](std::string_view platform) {
        return listsAccount(mapping, std::string(platform), caller.account(platform));
    };
    if (caller.needsAccount && countSignIns(mapping) > 0) return std::ranges::any_of(SignIns, isSignedIn);
    return isOwnDevice(caller, mapping[MappingDeviceField]) || listsAccountOf(caller, mapping);
}

}  // namespace vantorel
