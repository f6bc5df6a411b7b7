/*
 * Keeps the declared rules in lists and answers who may read, write or search, and how a
 * collection is treated. Declarations only append; each question then matches a path against the
 * patterns in order of declaration. For access and searches, one rule that agrees is enough, and
 * without one the answer is no, except for operators and reads of public collections. Questions
 * about tidying, growth and sharing take the first entry that fits.
 */
#include "records/documents/document_rules.h"

#include <algorithm>
#include <optional>

namespace vantorel {

namespace {

constexpr std::string_view Owner = "{player}";

struct Rule {
    std::string pattern;
    std::function<bool(const Access&)> allows;
    DocumentRule::Tidy tidy;
    size_t owner;  // the position of the star that stands for the owner, or npos
};

struct OfQueries {
    std::string pattern;
    std::function<bool(const QueryRule::Request&)> allows;
};

struct Shared {
    std::string pattern;
    SharedCollection::Members members;
    std::string request;
};

struct Growing {
    std::string pattern;
    GrowingCollection::KeepNewest keepNewest;
};

// This list and those below are created at first use, because rules are declared as globals in
// other source files, whose order of initialisation isn't fixed.
std::vector<Rule>& rules() {
    static std::vector<Rule> all;
    return all;
}

std::vector<OfQueries>& queryRules() {
    static std::vector<OfQueries> all;
    return all;
}

std::vector<Shared>& sharedCollections() {
    static std::vector<Shared> all;
    return all;
}

std::vector<Growing>& growingCollections() {
    static std::vector<Growing> all;
    return all;
}

std::vector<CollectionPath>& publicCollections() {
    static std::vector<CollectionPath> all;
    return all;
}

std::vector<PlayerClaimRule::Accepts>& claimRules() {
    static std::vector<PlayerClaimRule::Accepts> all;
    return all;
}

// Cuts the first name and its slash off the path: "a/b" gives "a" and leaves "b". The last name
// has no slash after it, so both lengths are limited to the size.
std::string_view takeName(std::string_view& path) {
    const size_t end = std::min(path.find('/'), path.size());
    const std::string_view name = path.substr(0, end);
    path.remove_prefix(std::min(end + 1, path.size()));
    return name;
}

/// Returns the names that the stars matched, or nullopt if the path doesn't match.
std::optional<std::vector<std::string>> match(std::string_view pattern, std::string_view path) {
    std::vector<std::string> names;
    while (!pattern.empty() && !path.empty()) {
        const std::string_view wanted = takeName(pattern), name = takeName(path);
        if (wanted == "*")
            names.emplace_back(name);
        else if (wanted != name)
            return {};
    }
    // What is left over on either side means that one path is longer than the other.
    if (!pattern.empty() || !path.empty()) return {};
    return names;
}

}  // namespace

DocumentRule::DocumentRule(std::string pattern, std::function<bool(const Access&)> allows, Tidy tidy) {
    const size_t owner = pattern.find(Owner);
    if (owner != pattern.npos) pattern.replace(owner, Owner.size(), "*");
    rules().push_back({std::move(pattern), std::move(allows), std::move(tidy), owner});
}

QueryRule::QueryRule(std::string pattern, std::function<bool(const Request&)> allows) {
    queryRules().push_back({std::move(pattern), std::move(allows)});
}

PublicCollection::PublicCollection(CollectionPath collection) { publicCollections().push_back(std::move(collection)); }

SharedCollection::SharedCollection(std::string pattern, Members members, std::string request) {
    sharedCollections().push_back({std::move(pattern), std::move(members), std::move(request)});
}

GrowingCollection::GrowingCollection(std::string pattern, KeepNewest keepNewest) {
    growingCollections().push_back({std::move(pattern), std::move(keepNewest)});
}

PlayerClaimRule::PlayerClaimRule(Accepts accepts) { claimRules().push_back(std::move(accepts)); }

bool matches(std::string_view pattern, std::string_view path) { return match(pattern, path).has_value(); }

bool isOwn(const DocumentPath& path, const std::string& player) {
    const std::string text = path.text();
    if (text.find(player) == text.npos) return false;  // which is quick, and true of most
    return std::ranges::any_of(rules(), [&](const Rule& rule) {
        if (rule.owner == std::string::npos) return false;
        const auto names = match(rule.pattern, text);
        return names && (*names)[size_t(std::count(&rule.pattern[0], &rule.pattern[rule.owner], '*'))] == player;
    });
}

// Fills in only the owner's star. Others remain, so the results are patterns and not always paths.
std::vector<std::string> ownDocuments(const std::string& player) {
    std::vector<std::string> patterns;
    for (const Rule& rule : rules())
        if (rule.owner != std::string::npos)
            patterns.push_back(std::string(rule.pattern).replace(rule.owner, 1, player));
    return patterns;
}

std::vector<std::string> documentPatterns() {
    std::vector<std::string> patterns;
    for (const Rule& rule : rules()) patterns.push_back(rule.pattern);
    return patterns;
}

std::string provenPlayer(const Caller& caller, const DocumentLookup& stored) {
    // An empty claim ends here, before a claim rule could accept it.
    if (caller.claimedPlayer.empty()) return "";
    const bool proven = std::ranges::any_of(claimRules(), [&](const auto& accepts) { return accepts(caller, stored); });
    return proven ? caller.claimedPlayer : "";
}

// Compares the collection itself, so a star has no meaning in a public collection's path.
bool isPublic(const CollectionPath& collection) {
    return std::ranges::find(publicCollections(), collection) != publicCollections().end();
}

// Takes a copy, because the names in it are set anew for each rule that matches.
bool isAllowed(Access access) {
    if (access.caller.isOperator) return true;
    // Being public opens a collection to reads alone; writes still need a rule.
    if (!access.writes && isPublic(access.before.path.collection())) return true;
    const std::string path = access.before.path.text();
    for (const Rule& rule : rules()) {
        auto names = match(rule.pattern, path);
        if (!names) continue;
        // Must come before the call, so that the rule sees the names from its own pattern.
        access.names = std::move(*names);
        // Inside the loop, an error counts as a refusal by this rule alone, and later rules can
        // still allow the access.
        try {
            if (rule.allows(access)) return true;
        } catch (const DataError&) {  // a field of another kind than the rule expects
        }
    }
    return false;
}

bool maySearch(const Caller& caller, const Query& query, const DocumentLookup& stored) {
    return caller.isOperator || std::ranges::any_of(queryRules(), [&](const OfQueries& rule) {
               const auto names = match(rule.pattern, query.collection.text());
               // A rule without a function allows the search by its pattern alone. It is tested
               // first, since calling an empty std::function throws.
               return names && (!rule.allows || rule.allows({caller, query, stored, *names}));
           });
}

const DocumentRule::Tidy* tidyingOf(const DocumentPath& document) {
    // Rules without a tidy function are passed over, so a later rule for the same path can supply
    // it. The pointer leads into the list and holds only until another rule is declared.
    for (const Rule& rule : rules())
        if (rule.tidy && match(rule.pattern, document.text())) return &rule.tidy;
    return nullptr;
}

// Returns null for a collection that matches no growing pattern. The pointer holds until another
// growing collection is declared.
const GrowingCollection::KeepNewest* newestOf(const CollectionPath& collection) {
    for (const Growing& growing : growingCollections())
        if (match(growing.pattern, collection.text())) return &growing.keepNewest;
    return nullptr;
}

// Asks only the first shared collection that matches. Without one the result is nullopt, which is
// different from an empty list of members.
std::optional<std::vector<std::string>> membersOf(const CollectionPath& collection, const DocumentLookup& stored) {
    for (const Shared& shared : sharedCollections())
        if (const auto names = match(shared.pattern, collection.text())) return shared.members(*names, stored);
    return {};
}
// Searches in the same order as membersOf, so the request and the members come from the same
// declaration.
std::string requestIn(const CollectionPath& collection) {
    for (const Shared& shared : sharedCollections())
        if (match(shared.pattern, collection.text())) return shared.request;
    return "";
}

}  // namespace vantorel
