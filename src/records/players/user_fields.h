// The fields of the user document, and how each is kept in step with the player's save.
#pragma once
#include <span>
#include <string>

#include "core/vantorel.h"
#include "records/documents/document_field.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

struct UserField {
    /// What the game does with the document's key.
    enum Use { Both, OnlyWritten, OnlyRead, Unused };
    /// When a document that was just read takes the save's value.
    enum Overlay {
        Keep,
        Always,
        Present,
        PresentNotBlank,
        PresentPositive,
        PresentGender,
        LaterDate,     // so that a purchase on another device counts here too
        Linked,        // present, and the player has linked the social network
        SocialSignIn,  // takes whether the player has linked it
    };
    /// When the save takes the document's value.
    enum Adopt { Never, Greater, Set, NotBlank };
    /// When a later check takes the save's value into the document.
    enum Compare {
        Ignore,
        EvenIfMissing,  // a missing key counts as 0, false or empty
        IfPresent,
        IfNotBlank,
        IfDate,         // a text that is no number is deleted, and the document keeps its value but is written
        IfDateQuietly,  // the same, but the document isn't written
        IfFirstDate,    // only while the document has no date
        Completed,      // StaticGameVariables::IsAllLevelCompleted
        Name,
        Achievements,
    };

    const char* key;
    FieldOf<LBUserDetail> field;
    Use use = Both;
    const char* saveKey = nullptr;  // empty when it is the same as `key`
    Overlay overlay = Keep;
    Adopt adopt = Never;
    Compare compare = Ignore;

    std::string_view saveName() const { return saveKey && *saveKey ? saveKey : key; }
};

/// Lists the 95 keys in the document's order.
std::span<const UserField> userFields();

}  // namespace vantorel
