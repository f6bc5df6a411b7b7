// A web server on this computer, to which a sign-in provider sends the player's browser back:
//
//     RedirectReceiver receiver({8765}, [&](const FormFields& query) { return pageFor(query); });
//     openPage(loginPage + receiver.address());
//     co_await until([&] { receiver.poll(); return answered; });
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "core/online/url.h"

namespace vantorel {

class RedirectReceiver {
public:
    struct Response {
        int status = 200;
        std::string text;  // an HTML page, or with the status 302 the address to go to
    };
    /// Gets the fields that the browser brings to the front page. Other pages don't exist.
    using Handler = std::function<Response(const FormFields&)>;

    /// Listens on the first of these ports that is free; 0 is any free port.
    RedirectReceiver(const std::vector<int>& ports, Handler);
    ~RedirectReceiver();
    RedirectReceiver(const RedirectReceiver&) = delete;

    /// Returns the address to come back to, or an empty text when no port was free.
    std::string address() const;
    /// Answers what has arrived, and never waits. Call it in each frame.
    void poll();

private:
    struct Server;
    std::unique_ptr<Server> server_;
};

}  // namespace vantorel
