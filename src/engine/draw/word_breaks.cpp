#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

namespace engine {

std::vector<bool> WordBreaks::find(std::u32string_view letters) {
    std::vector<bool> breaks(letters.size());
    UErrorCode status = U_ZERO_ERROR;
    if (!iterator_) {
        // Japanese breaks between phrases, because a break inside a word is hard to read in large letters.
        const std::string locale = language_ == "ja" ? "ja@lw=phrase" : language_;
        iterator_ = {ubrk_open(UBRK_LINE, locale.c_str(), nullptr, 0, &status), ubrk_close};
        if (U_FAILURE(status)) return breaks;
    }
    std::u16string text;
    std::vector<size_t> origins;  // the letter that each unit belongs to
    for (size_t i = 0; i < letters.size(); i++) {
        if (!U_IS_BMP(letters[i])) text += char16_t(U16_LEAD(letters[i]));
        text += U_IS_BMP(letters[i]) ? char16_t(letters[i]) : char16_t(U16_TRAIL(letters[i]));
        origins.resize(text.size(), i);
    }
    ubrk_setText(iterator_.get(), text.data(), int32_t(text.size()), &status);
    if (U_FAILURE(status)) return breaks;
    for (int32_t at = ubrk_first(iterator_.get()); at != UBRK_DONE; at = ubrk_next(iterator_.get()))
        if (size_t(at) < origins.size()) breaks[origins[size_t(at)]] = true;
    return breaks;
}

}  // namespace engine
