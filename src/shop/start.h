// Registers the services, listeners and offers of the shop.
#pragma once

namespace vantorel {

void startShop();

}  // namespace vantorel
