// A content server for tests and scripts. It runs on the game's clock, and can be slow, cut or offline:
//
//     ScriptedContentServer& server = scriptedContentServer();
//     server.files[contentUrl("tuning.json")] = "{}";
//     server.duration = 2;
#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "leveldata/content/content_server.h"

namespace vantorel {

class ScriptedContentServer : public ContentServer {
public:
    std::map<std::string, std::string> files;  // by address; others are read from the local content folder
    float duration = 0;                        // of each transfer, in real seconds
    bool cutsFiles = false;                    // getFile loses its connection halfway
    bool isDiskFull = false;                   // getFile can't write its file
    bool offline = false;                      // running transfers fail too
    std::vector<std::string> requested;        // the addresses, in order

    bool isReachable() const override { return !offline; }

private:
    Transfer start(Request) override;
    Routine serve(Request, Transfer);
    TransferResult answer(const Request&) const;
};

/// Returns the run's scripted server. The first call puts it in the place of the real one.
ScriptedContentServer& scriptedContentServer();

}  // namespace vantorel
