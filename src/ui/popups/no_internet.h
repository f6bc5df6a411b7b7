// "No internet": what the network watch shows.
#pragma once

namespace vantorel {

void provideNoInternetPanels();

}  // namespace vantorel
