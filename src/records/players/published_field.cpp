#include "records/players/published_field.h"

#include <algorithm>
#include <stdexcept>

#include "records/players/lb_user_detail.h"

namespace vantorel {
namespace {

std::vector<const PublishedField*>& declared() {
    static std::vector<const PublishedField*> fields;
    return fields;
}

}  // namespace

PublishedField::PublishedField(std::string savedAs, Value none, const PublishedRules& how)
    : saveKey(std::move(savedAs)), key(how.key.empty() ? saveKey : how.key), empty(std::move(none)), rules(how) {
    const auto place = std::ranges::lower_bound(declared(), key, {}, &PublishedField::key);
    if (place != declared().end() && (*place)->key == key)
        throw std::logic_error("the player's document has two fields named " + key);
    declared().insert(place, this);
}
PublishedField::~PublishedField() { std::erase(declared(), this); }

const std::vector<const PublishedField*>& PublishedField::all() { return declared(); }

Data PublishedField::read(const Data& value) const {
    return std::visit(
        [&](auto field) {
            if (!value.isNull()) readField(value, field);
            return Data(field);
        },
        empty);
}
Data PublishedField::in(const LBUserDetail& player) const { return read(player.value(key)); }
void PublishedField::set(LBUserDetail& player, const Data& value) const { player.setValue(key, read(value)); }

}  // namespace vantorel
