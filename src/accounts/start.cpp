#include "accounts/start.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/sign_in/start_sign_in.h"
#include "engine/scene/game.h"

namespace vantorel {

void startAccounts() {
    state<LoginServerReadWriteController>().start();
    startSignIn();
}

}  // namespace vantorel
