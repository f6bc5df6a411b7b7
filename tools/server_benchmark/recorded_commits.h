// Records the statements with which the servers store commits, and lets pgbench repeat them. That shows what the
// database could do if the servers cost nothing.
#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

class RecordedCommits {
public:
    /// Start the database with these options.
    static std::vector<std::string> databaseOptions();

    /// Records what the servers do while `play` runs.
    RecordedCommits(const std::filesystem::path& databaseFolder, const std::string& connection,
                    const std::function<void()>& play);

    /// Returns how many commits a second pgbench completes on so many connections.
    double repeat(int connections, int seconds) const;

private:
    struct Statement {
        std::string sql;
        std::vector<std::string> values;
    };
    using Transaction = std::vector<Statement>;
    static std::string scriptOf(const Transaction&, std::vector<std::string>& variables);

    const std::string connection_;
    std::vector<std::vector<Transaction>> players_;  // the commits of each, in order
};
