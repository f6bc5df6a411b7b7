/*
 * Looks up a caller's account on a platform and hashes device keys into ids, with an empty text
 * where there is none.
 */
#include "records/documents/credentials.h"

#include "core/store/cryptor.h"

namespace vantorel {

std::string Caller::account(std::string_view platform) const {
    const auto found = accounts.find(platform);
    return found == accounts.end() ? "" : found->second;
}

std::string deviceIdOf(const std::string& deviceKey) { return deviceKey.empty() ? "" : Cryptor::Hash(deviceKey); }

}  // namespace vantorel
