// Lends connections to the database. Each thread waits until one is free.
#pragma once
#include <condition_variable>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "server/database.h"

namespace vantorel {

class ConnectionPool {
public:
    ConnectionPool(std::string connection, int size) : connection_(std::move(connection)), free_(size) {}

    /// Creates a connection that doesn't count as lent. Throws DatabaseError.
    std::unique_ptr<Database> connect() const;

    /// A borrowed connection, which goes back when this object is destroyed.
    class Loan {
    public:
        explicit Loan(ConnectionPool& pool) : pool_(pool), database_(pool.take()) {}  // throws DatabaseError
        Loan(const Loan&) = delete;
        ~Loan() { pool_.giveBack(std::move(database_)); }
        Database& operator*() const { return *database_; }
        Database* operator->() const { return database_.get(); }

    private:
        ConnectionPool& pool_;
        std::unique_ptr<Database> database_;
    };

private:
    std::unique_ptr<Database> take();
    void giveBack(std::unique_ptr<Database>);

    const std::string connection_;
    std::mutex mutex_;
    std::condition_variable oneIsFree_;
    std::vector<std::unique_ptr<Database>> idle_;
    int free_;  // the number that may still be lent, connected or not
};

}  // namespace vantorel
