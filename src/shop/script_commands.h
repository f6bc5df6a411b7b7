// The script commands of the module shop.
#pragma once

namespace vantorel {

void addShopCommands();

}  // namespace vantorel
