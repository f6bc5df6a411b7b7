// The store that all simulated devices share, with the game's access rules. It shows the referee every change.
#pragma once
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "accounts/simulation/referee.h"
#include "engine/scene/game.h"
#include "records/documents/documents.h"

namespace simulation {

class Server {
public:
    struct Write {
        vantorel::Credentials sender;
        vantorel::Batch batch;
        std::vector<vantorel::Document> unchanged;
    };
    using Found = vantorel::ReadResult<std::vector<vantorel::Document>>;

    explicit Server(Referee&);
    ~Server();

    // These answer at once.
    Found get(const vantorel::Credentials&, const std::vector<vantorel::DocumentPath>&);
    Found find(const vantorel::Credentials&, const vantorel::Query&);
    vantorel::Reply commit(const Write&);

    /// Writes that are still on their way. They may arrive after their sender has given up or was killed.
    std::vector<Write> delayed;

    const Values& save(const std::string& saveId) { return saves_[saveId]; }
    const std::string& saveOfAccount() const { return saveOfAccount_; }  // empty until the first sign-in
    int writesOfOthers(const std::string& saveId, const std::string& deviceKey);

private:
    void call(const vantorel::Credentials&, const std::function<void()>& request);
    void checkMapping(const vantorel::Batch::Write&);
    void checkSave(const std::string& saveId, const Write&);

    Referee& referee_;
    std::unique_ptr<engine::Game> game_;  // its thread pool delivers the store's answers
    std::unique_ptr<vantorel::Documents> client_;
    std::map<std::string, Values> saves_;
    std::map<std::string, std::map<std::string, int>> writes_;  // by save id and device key
    std::set<std::string> drawnIds_;
    std::string saveOfAccount_;
};

/// Returns the save id of a document of a cloud save, and an empty text for any other document.
std::string saveIdOf(const vantorel::DocumentPath&);

}  // namespace simulation
