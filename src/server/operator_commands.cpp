/*
 * Runs one command as an operator: it reads the document first, then prints, removes or replaces
 * it, and turns a failed reply into an exception.
 */
#include "server/operator_commands.h"

#include <cstdio>
#include <iostream>
#include <iterator>
#include <stdexcept>

#include "engine/base/guard.h"
#include "records/documents/messages.h"

namespace vantorel {

namespace {

void check(const Reply& reply) {
    if (!reply) throw std::runtime_error(reply.text);
}

}  // namespace

void runOperatorCommand(ServerStore& store, OperatorCommand command, const std::string& text) {
    Caller caller;
    caller.isOperator = true;
    const DocumentPath path = documentPath(text);
    std::vector<StoredDocument> found;
    check(store.read()->get(caller, {path}, found));
    // Only Set may create a document. The check above comes first, because a failed read may leave
    // nothing in the list.
    if (command != OperatorCommand::Set && !found[0]->exists()) throw std::runtime_error("there is no " + text);

    if (command == OperatorCommand::Get) {
        print(found[0]->fields.toJson(2));
        // Output is buffered, so a full disk may show only when it is flushed.
        if (std::fflush(stdout) || std::ferror(stdout)) throw std::runtime_error("can't write the output");
    } else if (command == OperatorCommand::Remove) {
        check(store.commit(caller, Batch().remove(path), {}, nullptr));
    } else {
        // Reads up to the end of the input.
        const std::string json(std::istreambuf_iterator<char>(std::cin), {});
        check(store.commit(caller, Batch().set(path, Data::fromJson(json).map()), {}, nullptr));
    }
}

}  // namespace vantorel
