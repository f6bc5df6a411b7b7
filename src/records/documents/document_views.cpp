/*
 * Keeps a table of view functions by collection and applies them between what a store holds and
 * what a player reads or writes. Constructing a DocumentView fills the table; the functions that
 * stores call look up the collection in it. Where a view or one of its functions is missing,
 * documents and writes pass through unchanged, and merges answers false.
 */
#include "records/documents/document_views.h"

#include <map>
#include <utility>

namespace vantorel {

namespace {

// Created on first use, because views declared as globals elsewhere may register before the
// globals here are initialized.
std::map<CollectionPath, DocumentView::Functions>& views() {
    static std::map<CollectionPath, DocumentView::Functions> all;
    return all;
}

/// Returns null if the collection has no view.
const DocumentView::Functions* viewOf(const CollectionPath& collection) {
    // An entry for exactly this collection wins over a pattern with a star. Among several matching
    // patterns, the first in path order does.
    if (const auto view = views().find(collection); view != views().end()) return &view->second;
    for (const auto& [pattern, functions] : views())
        if (pattern.text().find('*') != std::string::npos && matches(pattern.text(), collection.text()))
            return &functions;
    return nullptr;
}

}  // namespace

DocumentView::DocumentView(const CollectionPath& collection, Functions functions) {
    views()[collection] = std::move(functions);
}

void addToHidden(const Batch::Write& write, const Caller& caller, Batch& stored) {
    stored.writes.push_back(write);
    if (write.kind == Batch::Kind::Remove || write.document.id() == caller.claimedPlayer) return;
    // An update would fail on a missing document, and a merge doesn't. For the same reason the
    // loop turns increment(5) into the plain value 5.
    stored.writes.back().kind = Batch::Kind::Merge;
    for (auto& [name, value] : stored.writes.back().fields)
        if (value.kind == FieldValue::Kind::Increment) value.kind = FieldValue::Kind::Data;
}

bool hasView(const CollectionPath& collection) {
    const auto* const view = viewOf(collection);
    return view && view->show;
}

Document shownTo(const std::string& player, const Document& stored, const DocumentLookup& lookUp) {
    const auto* const view = stored.exists() ? viewOf(stored.path.collection()) : nullptr;
    return view && view->show ? view->show(stored, player, lookUp) : stored;
}

Batch storedFor(const Caller& caller, const Batch& batch) {
    if (caller.isOperator) return batch;
    Batch stored;
    stored.dependencies = batch.dependencies;
    for (const Batch::Write& write : batch.writes) {
        const auto* const view = viewOf(write.document.collection());
        if (view && view->write)
            view->write(write, caller, stored);
        else
            stored.writes.push_back(write);
    }
    return stored;
}

void complete(Document& written, const Document& stored, const std::string& player, const Document* read) {
    const auto* const view = viewOf(written.path.collection());
    if (view && view->complete) view->complete(written, stored, player, read);
}
bool merges(const Document& read, const Document& now, const std::string& player) {
    const auto* const view = viewOf(now.path.collection());
    return view && view->merges && view->merges(read, now, player);
}

}  // namespace vantorel
