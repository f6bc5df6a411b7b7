#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <initializer_list>

namespace engine {
namespace {

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool isOneOf(std::u32string_view letters, char32_t c) { return letters.find(c) != std::u32string_view::npos; }

/// Mends two mistakes that the library makes with Japanese words in hiragana:
/// - It breaks after an honorific, as in "お|試し". The break belongs before it, unless the letter is inside a word.
/// - It breaks before the endings of verbs, as in "届い|ています" and "食べ|ちゃった".
void mendJapanese(std::u32string_view letters, std::vector<bool>& breaks) {
    for (size_t i = 1; i < letters.size(); i++) {
        if (!breaks[i] || !isHiragana(letters[i - 1])) continue;
        const bool isHonorific = isOneOf(U"おご", letters[i - 1]);
        if (isHonorific || isOneOf(U"てち", letters[i])) breaks[i] = false;
        // Before an honorific stands another script, or a particle.
        if (isHonorific && i > 1 && (!isHiragana(letters[i - 2]) || isOneOf(U"がをにでとのはも", letters[i - 2])))
            breaks[i - 1] = true;
    }
}

using Words = std::initializer_list<std::u32string_view>;

// Words that the library's dictionaries lack and would break.
constexpr Words JapaneseWords = {
    U"ください",   U"ましょう",   U"もらおう",   U"もてなそう", U"満たそう", U"増やそう",   U"下ろそう", U"下ろしま",
    U"まわせ",     U"まわそう",   U"つかもう",   U"はさもう",   U"たまり",   U"ていこう",   U"こげた",   U"こげちゃ",
    U"できあがり", U"さびしがり", U"たくさんあ", U"いなくなる", U"すばやく", U"あったか",   U"そのまま", U"かんりょう",
    U"ごきげん",   U"てんびん",   U"うお座",     U"さんたち",   U"さんが",   U"ありますか", U"しまいま"};
constexpr Words ThaiWords = {U"บูสเตอร์", U"อัปเกรด",   U"ออร์เดอร์",   U"ฟู้ดทรัค", U"มินิเกม",
                             U"สเต๊ก",   U"เบอร์เกอร์", U"ทัวร์นาเมนต์", U"ซีซัน",   U"แม่ครัว"};

void keepWords(const Words& words, std::u32string_view letters, std::vector<bool>& breaks) {
    for (const std::u32string_view word : words)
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
    if (language_ == "ja") {
        mendJapanese(letters, breaks);
        keepWords(JapaneseWords, letters, breaks);
    }
    if (language_ == "th") keepWords(ThaiWords, letters, breaks);
    return breaks;
}

}  // namespace engine
