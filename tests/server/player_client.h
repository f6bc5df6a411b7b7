// A client that follows the protocol. It blocks until it gets an answer.
#pragma once
#include <string>

#include "records/documents/messages.h"
#include "server/raw_web_socket.h"

namespace vantorel {

class PlayerClient : public RawWebSocket {
    int64_t lastId_ = 0, lastCommit_ = 0;

public:
    explicit PlayerClient(const std::string& address, const std::string& deviceKey = "key",
                          const std::string& player = "", const ProxyWords& proxy = {})
        : RawWebSocket(address, proxy), welcome(readMessage()), identity(identify({deviceKey, {}, player})) {}
    const Data welcome, identity;  // the server's first messages

    Data identify(const Credentials& credentials, const std::string& run = "r1") {
        Data request = toMessage(credentials);
        request["protocol"] = ProtocolVersion;
        request["run"] = run;
        post("identify", std::move(request.map()));
        return readMessage();
    }
    Data get(const DocumentPath& path) {
        post("get", {{"paths", Data::List{path.text()}}});
        return readMessage();
    }
    Data find(const Query& query) {
        post("find", {{"query", toMessage(query)}});
        return readMessage();
    }
    Data commit(const Batch& batch) {
        post("commit", {{"number", ++lastCommit_}, {"writes", toMessage(batch)}});
        return readMessage();
    }
    Data listen(const Query& query) {
        post("listen", {{"query", toMessage(query)}});
        return readMessage();
    }
    /// Sends a request without waiting for the answer. Returns its id, or 0 when the server has disconnected.
    int64_t post(const std::string& type, Data::Map fields) {
        fields["type"] = type;
        fields["id"] = ++lastId_;
        return send(Data(std::move(fields)).toJson()) ? lastId_ : 0;
    }
};

}  // namespace vantorel
