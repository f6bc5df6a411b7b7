// Runs a real OpenID Connect provider for one test, and plays the browser of a player who signs in there.
#pragma once
#include <curl/curl.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <memory>
#include <stdexcept>
#include <string>

#include "core/online/openid.h"
#include "core/online/server_sign_in.h"
#include "support/reserved_port.h"
#include "support/temp_folder.h"

// Starts a sign-in provider as a child process and then acts as the browser that a game would
// open. The constructor returns only once the provider can be found at the issuer's address, so a
// test can use issuer right away; the destructor kills the process. signIn() uses one Browser for
// the whole walk through login and consent, while open() takes a fresh one for each call. The
// ports must stay declared before issuer, which is built from their numbers.
class TestAccounts {
    TempFolder folder_;
    ReservedPort port_, gamePort_, otherGamePort_;
    pid_t process_ = 0;

public:
    /// What the server tells the games.
    const vantorel::SignInIssuer issuer{"http://127.0.0.1:" + std::to_string(port_.number) + "/api/oidc",
                                        "vantorel",
                                        "",
                                        {gamePort_.number, otherGamePort_.number}};

    TestAccounts() {
        // Built before the fork, so that the child only passes pointers to execl() and doesn't
        // need the heap, which other threads may have locked.
        const std::string folder = folder_.path / "provider", port = std::to_string(port_.number),
                          gamePort = std::to_string(gamePort_.number), other = std::to_string(otherGamePort_.number);
        process_ = fork();
        if (process_ == 0) {
            prctl(PR_SET_PDEATHSIG, SIGKILL);  // in case the test crashes
            execl("tools/sign_in_provider", "sign_in_provider", folder.c_str(), port.c_str(), gamePort.c_str(),
                  other.c_str(), nullptr);
            // Reached only when execl() fails. Unlike exit(), this runs no exit handlers that the
            // child has copied from the test.
            _exit(1);
        }
        for (int waited = 0; !vantorel::findOpenIdAddresses(issuer.issuer); waited++) {
            if (waited == 600) {
                // A destructor doesn't run when its constructor throws, so the child must be
                // stopped here. 600 waits of 0.1 seconds make at least a minute.
                stop();
                throw std::runtime_error("the sign-in provider did not start");
            }
            usleep(100'000);
        }
    }
    TestAccounts(const TestAccounts&) = delete;
    ~TestAccounts() { stop(); }

    struct Page {
        long status = 0;
        std::string text, redirect;
    };
    /// Opens a page without following a redirect.
    static Page open(const std::string& address) { return Browser().open(address); }
    /// Signs in as "ann" or "ben" where the page leads that the game has opened, and returns the last page, which the
    /// game sends.
    static Page signIn(const std::string& opened, const std::string& account) {
        Browser browser;
        const std::string page = browser.open(opened).redirect;
        const std::string host = page.substr(0, page.find("/api/"));
        browser.open(host + "/api/auth/", R"({"username":")" + account + R"(","password":"password"})");
        // A made-up redirect, so that the first round of the loop opens the page again, now after
        // the login.
        Page next{302, "", page + "&g_continue"};
        for (int redirects = 0; next.status == 302 && redirects < 5; redirects++) {
            // The mark is added once per address: the first one already has it, and a later one
            // gets it here.
            const bool asksForConsent = next.redirect.find("/api/oidc/auth?") != std::string::npos &&
                                        next.redirect.find("&g_continue") == std::string::npos;
            next = browser.open(next.redirect + (asksForConsent ? "&g_continue" : ""));
        }
        return next;
    }

private:
    /// Keeps its cookies.
    class Browser {
    public:
        Browser() { curl_easy_setopt(curl_.get(), CURLOPT_COOKIEFILE, ""); }

        Page open(const std::string& address, const std::string& json = "") {
            const std::unique_ptr<curl_slist, decltype(&curl_slist_free_all)> headers(
                curl_slist_append(nullptr, "Content-Type: application/json"), curl_slist_free_all);
            Page page;
            curl_easy_setopt(curl_.get(), CURLOPT_URL, address.c_str());
            curl_easy_setopt(curl_.get(), CURLOPT_TIMEOUT, 30L);
            curl_easy_setopt(curl_.get(), CURLOPT_HTTPHEADER, json.empty() ? nullptr : headers.get());
            // The handle serves several pages, so this undoes an earlier POST. It must come before
            // COPYPOSTFIELDS, which switches the request to POST.
            curl_easy_setopt(curl_.get(), CURLOPT_HTTPGET, 1L);
            if (!json.empty()) curl_easy_setopt(curl_.get(), CURLOPT_COPYPOSTFIELDS, json.c_str());
            curl_easy_setopt(curl_.get(), CURLOPT_WRITEDATA, &page.text);
            // The plus turns the lambda into a function pointer, because a variadic function can't
            // convert it. Returning another number than count would make libcurl abort the
            // transfer.
            curl_easy_setopt(
                curl_.get(), CURLOPT_WRITEFUNCTION, +[](char* bytes, size_t, size_t count, void* text) {
                    static_cast<std::string*>(text)->append(bytes, count);
                    return count;
                });
            // When no response arrives, the status is 0, which ends the loop in signIn() too.
            curl_easy_perform(curl_.get());
            curl_easy_getinfo(curl_.get(), CURLINFO_RESPONSE_CODE, &page.status);
            char* redirect = nullptr;
            curl_easy_getinfo(curl_.get(), CURLINFO_REDIRECT_URL, &redirect);
            // The text belongs to the handle, so the page takes a copy.
            if (redirect) page.redirect = redirect;
            return page;
        }

    private:
        std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> curl_{curl_easy_init(), curl_easy_cleanup};
    };

    void stop() {
        // With 0 or a negative number, kill() would signal a group of processes instead of the
        // child.
        if (process_ <= 0) return;
        kill(process_, SIGKILL);
        // Waits until the provider is gone, so that it can't write to its folder while that is
        // being deleted.
        waitpid(process_, nullptr, 0);
        process_ = 0;
    }
};
