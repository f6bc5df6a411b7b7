#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <algorithm>

namespace engine {
namespace {

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool isOneOf(std::u32string_view letters, char32_t c) { return letters.find(c) != std::u32string_view::npos; }

/// The library also breaks Japanese before some endings, as in "くだ|さい", and after the honorific in "お|試し".
void mendJapanese(std::u32string_view letters, std::vector<bool>& breaks) {
    for (size_t i = 1; i < letters.size(); i++) {
        const char32_t last = letters[i - 1], next = letters[i];
        if (!breaks[i] || !isHiragana(last)) continue;
        if (isOneOf(U"おご", last)) {
            breaks[i] = false;
            if (i > 1 && (!isHiragana(letters[i - 2]) || isOneOf(U"がをにでとのはも", letters[i - 2])))
                breaks[i - 1] = true;
        } else if (isHiragana(next)) {
            const std::u32string_view pair = letters.substr(i - 1, 2);
            const bool isInWord = isOneOf(U"まんっげ", last) || isOneOf(U"てちそ", next) || pair == U"ださ" ||
                                  letters.substr(i - 1, 3) == U"らおう" || pair == U"こげ" || pair == U"ばや" ||
                                  pair == U"あが";
            if (isInWord) breaks[i] = false;
        }
    }
}

/// Borrowed words that the library's Thai dictionary lacks and would break.
constexpr std::u32string_view ThaiWords[] = {U"บูสเตอร์", U"อัปเกรด",   U"ออร์เดอร์",   U"ฟู้ดทรัค", U"มินิเกม",
                                             U"สเต๊ก",   U"เบอร์เกอร์", U"ทัวร์นาเมนต์", U"ซีซัน",   U"แม่ครัว"};

void keepThaiWords(std::u32string_view letters, std::vector<bool>& breaks) {
    for (const std::u32string_view word : ThaiWords)
        for (size_t at = letters.find(word); at != letters.npos; at = letters.find(word, at + word.size()))
            std::fill_n(breaks.begin() + ptrdiff_t(at) + 1, word.size() - 1, false);
}

}  // namespace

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
    if (language_ == "ja") mendJapanese(letters, breaks);
    if (language_ == "th") keepThaiWords(letters, breaks);
    return breaks;
}

}  // namespace engine
