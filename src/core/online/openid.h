// OpenID Connect. The game signs in with a provider, and the server checks the id tokens that it issues.
#pragma once
#include <optional>
#include <stop_token>
#include <string>

#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// Fetches a small JSON document. With a `form`, it is a POST request. It returns nullopt for any failure, and for an
/// address that isn't private. It blocks, so call it on a worker thread; a stop ends it within a second.
std::optional<Data> fetchJson(const std::string& url, const std::string& form = "", const std::stop_token& = {});

/// The addresses that a provider publishes.
struct OpenIdAddresses {
    std::string issuer, authorization, token, keys;
};
/// Blocks like fetchJson.
std::optional<OpenIdAddresses> findOpenIdAddresses(const std::string& issuer, const std::stop_token& = {});

/// Returns the id of the account that an id token names: for "Google" the e-mail address, otherwise the subject. It is
/// empty when the claim is missing.
std::string accountIdOf(std::string_view platform, const Data& claims);

}  // namespace vantorel
