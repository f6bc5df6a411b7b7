// The documents that say whose a cloud save is. save_access.cpp has the access rules for them and for the saves.
#pragma once
#include <string>

#include "records/documents/credentials.h"
#include "records/documents/documents.h"

namespace vantorel {

/// The counter that hands out save ids. Its field holds the last id.
DocumentPath saveIdCounter();
inline constexpr const char* SaveIdCounterField = "UniqueIDDocName";
int64_t lastSaveId(const Document& counter);  // 0 before the first

/// One mapping document for each save id. It has a list of account ids for each platform, and the bound device's id.
CollectionPath saveMappings();
inline constexpr const char* MappingDeviceField = "Device";

/// The collection with the documents of one cloud save.
CollectionPath saveDocuments(const std::string& saveId);
bool belongsToSave(const DocumentPath&);  // to anybody's, as one of its documents or its mapping

/// Whether the mapping document names any device or account.
bool hasHolder(const Document& mapping);
bool listsAccount(const Document& mapping, const std::string& platform, const std::string& accountId);
bool listsAccountOf(const Caller&, const Document& mapping);
/// A holder is a caller whose device or account the mapping document names. Where players can sign in, a save with an
/// account belongs only to who is signed in: others use the same computer, have a copy of its key or find it when it is
/// lost. A profile of the social network doesn't count then, because a guest before may have linked it.
bool isHolder(const Caller&, const Document& mapping);

}  // namespace vantorel
