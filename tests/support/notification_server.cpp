/*
 * The constructor starts a dbus-daemon on a socket in the given folder, connects to it and takes
 * the name of the desktop's notification service. Calls from the tested program are handled only
 * while waitUntil() runs, on the test's own thread, so the recorded lists need no lock. click()
 * and dismiss() play the user's part by sending signals back.
 */
#include "support/notification_server.h"

#include <sys/wait.h>
#include <systemd/sd-bus.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <stdexcept>

namespace {
constexpr const char *Service = "org.freedesktop.Notifications", *Path = "/org/freedesktop/Notifications";
}

NotificationServer::NotificationServer(const std::filesystem::path& folder)
    : address("unix:path=" + (folder / "bus").string()) {
    const std::string config = folder / "bus.conf";
    std::ofstream(config) << "<busconfig><type>session</type><listen>" << address << "</listen>"
                          << "<policy context=\"default\"><allow send_destination=\"*\"/><allow "
                             "receive_sender=\"*\"/><allow own=\"*\"/></policy>"
                          << "</busconfig>";
    int ready[2];  // the daemon writes its address there once it accepts connections; the socket's file exists earlier
    if (pipe(ready) < 0) throw std::runtime_error("no pipe for the message bus");
    daemon_ = fork();
    if (daemon_ == 0) {
        // The alarm stays set across execlp, so it ends the daemon even if the test has crashed.
        alarm(300);  // it never outlives its test for long
        _exit(execlp("dbus-daemon", "dbus-daemon", "--nofork", ("--config-file=" + config).c_str(),
                     ("--print-address=" + std::to_string(ready[1])).c_str(), nullptr));
    }
    // With this end still open here, the read below would block forever if the daemon ended
    // without writing.
    close(ready[1]);
    char first;
    const bool isReady = read(ready[0], &first, 1) == 1;
    close(ready[0]);
    // sd-bus takes a plain function, so the object comes back as `self`, which is the `this` given
    // to sd_bus_add_object.
    const auto handler = [](sd_bus_message* message, void* self, sd_bus_error*) {
        return static_cast<NotificationServer*>(self)->handle(message);
    };
    if (!isReady || sd_bus_new(&bus_) < 0 || sd_bus_set_address(bus_, address.c_str()) < 0 ||
        sd_bus_set_bus_client(bus_, 1) < 0 || sd_bus_start(bus_) < 0 || sd_bus_request_name(bus_, Service, 0) < 0 ||
        sd_bus_add_object(bus_, nullptr, Path, handler, this) < 0)
        throw std::runtime_error("the message bus doesn't work");
}

NotificationServer::~NotificationServer() {
    sd_bus_flush_close_unref(bus_);
    kill(daemon_, SIGTERM);
    waitpid(daemon_, nullptr, 0);
}

int NotificationServer::handle(sd_bus_message* message) {
    const char *application = nullptr, *icon = nullptr, *title = nullptr, *text = nullptr, *hint = nullptr,
               *path = nullptr;
    uint32_t number = 0;
    if (sd_bus_message_is_method_call(message, Service, "CloseNotification")) {
        sd_bus_message_read(message, "u", &number);
        closed.push_back(number);
        return sd_bus_reply_method_return(message, "");
    }
    // With 0, sd-bus treats the call as not handled and goes on to answer it itself.
    if (!sd_bus_message_is_method_call(message, Service, "Notify")) return 0;
    sd_bus_message_read(message, "susss", &application, &number, &icon, &title, &text);
    sd_bus_message_skip(message, "as");
    sd_bus_message_enter_container(message, 'a', "{sv}");
    sd_bus_message_enter_container(message, 'e', "sv");
    // The first hint is read, whatever its name, and kept if its value is a string. A notification
    // without one adds a title but no path, so the two lists can differ in length.
    if (sd_bus_message_read(message, "sv", &hint, "s", &path) > 0) imagePaths.emplace_back(path);
    titles.emplace_back(title);
    // The number is the title's index plus 1, so titles must not be removed during a test, or
    // numbers would repeat.
    return sd_bus_reply_method_return(message, "u", uint32_t(titles.size()));
}

void NotificationServer::click(uint32_t number) {
    // The token goes first, so that the program already has it when it handles the click.
    sd_bus_emit_signal(bus_, Path, Service, "ActivationToken", "us", number, ActivationToken);
    sd_bus_emit_signal(bus_, Path, Service, "ActionInvoked", "us", number, "default");
}

void NotificationServer::dismiss(uint32_t number) {
    constexpr uint32_t ByTheUser = 2;
    sd_bus_emit_signal(bus_, Path, Service, "NotificationClosed", "uu", number, ByTheUser);
}

bool NotificationServer::waitUntil(const std::function<bool()>& done) {
    // Each turn handles one piece of work or, if there is none, waits up to 10 ms; 6000 such waits
    // make the minute.
    for (int wait = 0; wait < 6000 && !done(); wait++)
        if (sd_bus_process(bus_, nullptr) == 0) sd_bus_wait(bus_, 10'000);
    return done();
}
