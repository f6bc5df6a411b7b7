#include "shop/start.h"

#include "shop/script_commands.h"
#include "shop/store/start_store.h"

namespace vantorel {

void startShop() {
    startStore();
    addShopCommands();
}

}  // namespace vantorel
