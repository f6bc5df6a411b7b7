#include "records/players/photo_address.h"

#include <algorithm>

namespace vantorel {
namespace {

/// Players can put a server of their own under other names of these companies, so most hosts are named in full. A
/// leading dot stands for all hosts of a domain.
constexpr std::string_view PhotoHosts[] = {
    "lh3.googleusercontent.com",
    "lh4.googleusercontent.com",
    "lh5.googleusercontent.com",
    "lh6.googleusercontent.com",
    "graph.facebook.com",
    "platform-lookaside.fbsbx.com",
    ".fbcdn.net",
};

bool isInHostName(char c) { return (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '.' || c == '-'; }

}  // namespace

bool isPhotoAddress(std::string_view url) {
    constexpr std::string_view Scheme = "https://";
    if (!url.starts_with(Scheme)) return false;
    url.remove_prefix(Scheme.size());
    const std::string_view host = url.substr(0, url.find('/'));
    return std::ranges::all_of(host, isInHostName) && std::ranges::any_of(PhotoHosts, [&](std::string_view known) {
               return known.starts_with('.') ? host.ends_with(known) : host == known;
           });
}

}  // namespace vantorel
