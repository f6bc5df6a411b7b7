#include "records/documents/document_views.h"

#include <map>
#include <utility>

namespace vantorel {

namespace {

std::map<CollectionPath, DocumentView::Functions>& views() {
    static std::map<CollectionPath, DocumentView::Functions> all;
    return all;
}

}  // namespace

DocumentView::DocumentView(const CollectionPath& collection, Functions functions) {
    views()[collection] = std::move(functions);
}

void addToHidden(const Batch::Write& write, const Caller& caller, Batch& stored) {
    stored.writes.push_back(write);
    if (write.kind == Batch::Kind::Remove || write.document.id() == caller.claimedPlayer) return;
    stored.writes.back().kind = Batch::Kind::Merge;
    for (auto& [name, value] : stored.writes.back().fields)
        if (value.kind == FieldValue::Kind::Increment) value.kind = FieldValue::Kind::Data;
}

bool hasView(const CollectionPath& collection) { return views().contains(collection); }

Document shownTo(const std::string& player, const Document& stored, const DocumentLookup& lookUp) {
    const auto view = views().find(stored.path.collection());
    if (!stored.exists() || view == views().end() || !view->second.show) return stored;
    return view->second.show(stored, player, lookUp);
}

Batch storedFor(const Caller& caller, const Batch& batch) {
    if (caller.isOperator) return batch;
    Batch stored;
    stored.dependencies = batch.dependencies;
    for (const Batch::Write& write : batch.writes) {
        const auto view = views().find(write.document.collection());
        if (view != views().end() && view->second.write)
            view->second.write(write, caller, stored);
        else
            stored.writes.push_back(write);
    }
    return stored;
}

void complete(Document& written, const Document& stored, const std::string& player, const Document* read) {
    const auto view = views().find(written.path.collection());
    if (view != views().end() && view->second.complete) view->second.complete(written, stored, player, read);
}
bool merges(const Document& read, const Document& now, const std::string& player) {
    const auto view = views().find(now.path.collection());
    return view != views().end() && view->second.merges && view->second.merges(read, now, player);
}

}  // namespace vantorel
