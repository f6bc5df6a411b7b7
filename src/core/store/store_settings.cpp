/*
 * Makes the key and salts of a new save at random, and converts them to JSON and back.
 */
#include "core/store/store_settings.h"

#include "core/store/cryptor.h"

namespace vantorel {

namespace {
// parse() refuses salts of another length, so changing this shuts out key files written before.
constexpr size_t SaltLength = 8;
}

StoreSettings StoreSettings::random() {
    const auto salt = [] { return Cryptor::randomText(SaltLength); };
    return {Cryptor::randomText(Cryptor::KeyLength), salt(), salt(), salt(), salt()};
}

std::optional<StoreSettings> StoreSettings::parse(const std::string& json) {
    try {
        auto settings = fromData<StoreSettings>(Data::fromJson(json));
        bool valid = settings.ENCRYPTION_KEY.size() == Cryptor::KeyLength;
        for (const std::string& salt : settings.salts()) valid = valid && salt.size() == SaltLength;
        if (valid) return settings;
    } catch (const DataError&) {
    }
    // Reached after a DataError as well as after a wrong length.
    return {};
}

std::string StoreSettings::serialise() const { return toData(*this).toJson(4); }

}  // namespace vantorel
