/*
 * Cleans what a text field holds, and tells the player by a toast when a text or the device's
 * clock can't be used. Typed text goes through withoutEmoji first, and is returned only if that
 * removed nothing and more than blanks is left.
 */
#include "social/friends/typed_text.h"

#include "core/time/server_time_check_controller.h"
#include "engine/data/data.h"
#include "engine/draw/letters.h"
#include "records/documents/document_field.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

bool isOutsideBasicPlane(char32_t letter) { return letter > 0xFFFF; }

}  // namespace

bool refusesClock(bool mustBeChecked) {
    auto& clock = ServerTimeCheckController::instance;
    if (!clock) return false;
    if (!clock->IsServerTimeFetchSuccess) {
        if (!mustBeChecked) return false;
        clock->FetchServerTime();
        ToastMessageController::ShowToastMessage("Please wait!");
    } else if (clock->CheckTimeMisMatched()) {
        ToastMessageController::ShowToastMessage("Please Check Your Device DateTime!");
    } else {
        return false;
    }
    return true;
}

std::string withoutEmoji(const std::string& text) {
    std::u32string letters;
    bool isPart = false;  // of an emoji; some consist of several letters
    for (const char32_t letter : lettersOf(text)) {
        const bool joins = letter == U'\u200D' || letter == U'\uFE0F';
        // A joiner or variation selector goes only after a removed letter. One after an ordinary
        // letter stays, as some scripts need it.
        isPart = isOutsideBasicPlane(letter) || (isPart && joins);
        if (!isPart) letters += letter;
    }
    return toUtf8(letters);
}

std::string typedText(TextField& field) {
    const std::string plain = withoutEmoji(field.text);
    const bool isSeen = !oneLine(plain).empty();
    std::string text(isSeen ? trimmed(plain) : "");
    const bool isEmpty = field.text.empty();
    if (!text.empty() && plain == field.text) return text;
    // The player sees the cleaned text and has to send it again. "hi" with an emoji behind it
    // leaves "hi" in the field, and the next try returns that.
    field.set(text.empty() ? "" : plain);
    ToastMessageController::ShowToastMessage(isEmpty ? "Please Enter Message!" : "Invalid Characters!");
    return "";
}

}  // namespace vantorel
