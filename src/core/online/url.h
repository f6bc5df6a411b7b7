// Builds and reads addresses on the web.
#pragma once
#include <map>
#include <string>
#include <string_view>

#include "core/vantorel.h"

namespace vantorel {

std::string percentEncoded(std::string_view text);

/// The fields of a query or a form: "name=Ann%20Lee&id=7".
using FormFields = std::map<std::string, std::string, std::less<>>;
std::string toForm(const FormFields&);
FormFields formFieldsIn(std::string_view form);

/// Returns whether nobody on the way can read or change a request: for https, and for http within this computer.
bool isPrivateAddress(const std::string& url);

}  // namespace vantorel
