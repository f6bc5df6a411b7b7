#include "social/friends/typed_text.h"

#include <algorithm>

#include "core/time/server_time_check_controller.h"
#include "engine/data/data.h"
#include "engine/draw/letters.h"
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
    std::u32string letters = lettersOf(text);
    std::erase_if(letters, isOutsideBasicPlane);
    return toUtf8(letters);
}

int utf16Length(const std::string& text) {
    const std::u32string letters = lettersOf(text);
    return int(letters.size()) + int(std::ranges::count_if(letters, isOutsideBasicPlane));
}

std::string typedText(TextField& field) {
    const std::string plain = withoutEmoji(field.text);
    std::string text(trimmed(plain));
    const bool isEmpty = field.text.empty();
    if (!text.empty() && plain == field.text) return text;
    field.set(text.empty() ? "" : plain);
    ToastMessageController::ShowToastMessage(isEmpty ? "Please Enter Message!" : "Invalid Characters!");
    return "";
}

}  // namespace vantorel
