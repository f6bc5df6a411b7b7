// What players see and write of documents that a store keeps in another form. Paths and fields stay the same for them,
// so games of all versions work together. Declare a view beside the collection's access rule:
//
//     const DocumentView letters(CollectionPath("Letters"), {.show = withOwnClaim, .write = toOwnClaims});
//
// Operators see and write what is stored.
#pragma once
#include <functional>
#include <string>

#include "records/documents/document_rules.h"

namespace vantorel {

class DocumentView {
public:
    struct Functions {
        /// Returns an existing document as the player sees it. Whoever sees nothing of it gets one that doesn't exist.
        /// The player is empty for what everybody sees. Without the function, that is the stored document.
        std::function<Document(const Document& stored, const std::string& player, const DocumentLookup&)> show = {};
        /// Adds to the batch what is stored in place of the caller's write.
        std::function<void(const Batch::Write&, const Caller&, Batch&)> write = {};
        /// Puts back into a written document what the player, who has changed the shown one, doesn't see. If others
        /// have changed what the store merges, it also gets the fields on which the player's change depends, and keeps
        /// both changes. Anybody can claim to have read anything there, of any length.
        std::function<void(Document& written, const Document& stored, const std::string& player, const Document* read)>
            complete = {};
        /// Whether the store merges what others have changed since the player has read the document. They could do it
        /// all the time, and a game on a slow line would start its own change again and again.
        std::function<bool(const Document& read, const Document& now, const std::string& player)> merges = {};
    };
    DocumentView(const CollectionPath&, Functions);  // a star stands for any name
};

/// The function `write` for documents that only their owners see. Others add to them, whether they replace, update or
/// merge them, and whether they write a number or increment one. Otherwise the answer would tell whether the document
/// exists, or what it holds.
void addToHidden(const Batch::Write&, const Caller&, Batch& stored);

// Stores call these.
/// The player must be proven, or else anybody could see what only that one may.
Document shownTo(const std::string& player, const Document& stored, const DocumentLookup&);
bool hasView(const CollectionPath&);  // whether players may see something else than what is stored
/// Returns what is stored for a caller's commit. Calling it again changes nothing.
Batch storedFor(const Caller&, const Batch&);
// These call the view's function of the same name, if there is one.
void complete(Document& written, const Document& stored, const std::string& player, const Document* read);
bool merges(const Document& read, const Document& now, const std::string& player);

}  // namespace vantorel
