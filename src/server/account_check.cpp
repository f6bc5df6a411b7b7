#include "server/account_check.h"

namespace vantorel {

namespace {

struct NoAccounts : AccountCheck {
    std::string verify(const std::string&, const std::string&, const std::string&) override { return ""; }
};

}  // namespace

std::unique_ptr<AccountCheck> makeAccountCheck(const SignInProviders&) { return std::make_unique<NoAccounts>(); }

}  // namespace vantorel
