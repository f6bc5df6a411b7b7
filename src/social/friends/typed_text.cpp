#include "social/friends/typed_text.h"

#include "core/time/server_time_check_controller.h"
#include "engine/data/data.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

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
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        const auto byte = static_cast<unsigned char>(text[i]);
        if (byte >= 0xF0)
            i += 3;  // a character of four bytes
        else
            plain += text[i];
    }
    return plain;
}

int utf16Length(const std::string& text) {
    int length = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xC0) != 0x80) length += byte >= 0xF0 ? 2 : 1;
    }
    return length;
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
