#include "social/data/write_ids.h"

#include <algorithm>
#include <vector>

#include "engine/scene/game.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

constexpr const char* Field = "WriteIds";
constexpr size_t Most = 100;  // the other devices may write that often before this one asks

std::vector<std::string> idsIn(const Document& record) {
    const Data& ids = record[Field];
    return ids.isText() ? splitIds(ids.text()) : std::vector<std::string>();
}

}  // namespace

std::string WriteIds::create() {
    return std::to_string(gameClock().utc.ticks) + std::to_string(game().random.range(10'000, 99'999));
}

std::optional<bool> WriteIds::has(const Document& record, const std::string& id) {
    if (record.exists() && !record.fields.has("ID")) return {};  // games write it, and others don't see it
    return std::ranges::count(idsIn(record), id) > 0;
}

FieldValues::value_type WriteIds::noted(const Document& record, const std::string& id) {
    std::vector<std::string> ids = idsIn(record);
    if (ids.size() >= Most) ids.erase(ids.begin(), ids.end() - (Most - 1));
    ids.push_back(id);
    return {Field, joinIds(ids)};
}

}  // namespace vantorel
