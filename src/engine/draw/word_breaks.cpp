#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <initializer_list>
#include <sstream>

#include "engine/draw/letters.h"
#include "engine/platform/storage.h"

namespace engine {
namespace {

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool isKatakana(char32_t c) { return c >= 0x30A1 && c <= 0x30FC; }
bool isHan(char32_t c) { return c >= 0x4E00 && c <= 0x9FFF; }
bool isOneOf(std::u32string_view letters, char32_t c) { return letters.find(c) != std::u32string_view::npos; }

// Endings that belong to the Chinese character or the foreign word before them, as in "お客さん" and "クリアしよう".
constexpr std::initializer_list<std::u32string_view> JapaneseEndings = {
    U"さん", U"そう", U"こう", U"おう", U"とう", U"ぼう", U"もう",   U"つけ", U"けら", U"しく",
    U"すぎ", U"べた", U"わり", U"たち", U"する", U"すれ", U"しよう", U"しま", U"しな", U"でき"};

/// Mends four mistakes that the library makes with Japanese words:
/// - It breaks after an honorific, as in "お|試し". The break belongs before it, unless the letter is inside a word.
/// - It breaks before the endings of verbs, as in "届い|ています" and "食べ|ちゃった".
/// - It breaks before the endings in JapaneseEndings.
/// - It breaks before the particles は and を, and before any particle after a bracket, as in "「いいね」|が".
void mendJapanese(std::u32string_view letters, std::vector<bool>& breaks) {
    for (size_t i = 1; i < letters.size(); i++) {
        if (!breaks[i]) continue;
        const bool isParticle = isOneOf(U"はを", letters[i]) && !isOneOf(U"、。！？ ", letters[i - 1]);
        if (isParticle || (isHiragana(letters[i]) && isOneOf(U"」%", letters[i - 1])))
            breaks[i] = false;
        else if (isHan(letters[i - 1]) || isKatakana(letters[i - 1]))
            breaks[i] = std::ranges::none_of(
                JapaneseEndings, [&](std::u32string_view ending) { return letters.substr(i).starts_with(ending); });
        if (!isHiragana(letters[i - 1])) continue;
        const bool isHonorific = isOneOf(U"おご", letters[i - 1]);
        if (isHonorific || isOneOf(U"てち", letters[i])) breaks[i] = false;
        // Before an honorific stands another script, or a particle.
        if (isHonorific && i > 1 && (!isHiragana(letters[i - 2]) || isOneOf(U"がをにでとのはも", letters[i - 2])))
            breaks[i - 1] = true;
    }
}

/// The words that the library's dictionaries lack and would break, one on each line.
std::vector<std::u32string> wordsIn(const std::filesystem::path& file) {
    std::vector<std::u32string> words;
    std::string all;
    if (!readFile(file, all)) return words;
    std::istringstream lines(all);
    for (std::string word; std::getline(lines, word);)
        if (!word.empty()) words.push_back(lettersOf(word));
    return words;
}

void keepWhole(const std::vector<std::u32string>& words, std::u32string_view letters, std::vector<bool>& breaks) {
    for (const std::u32string& word : words)
        for (size_t at = letters.find(word); at != letters.npos; at = letters.find(word, at + word.size()))
            std::fill_n(breaks.begin() + ptrdiff_t(at) + 1, word.size() - 1, false);
}

/// Joins short Chinese words that look lost at the end or the start of a line:
/// - a number with its measure word, as in "3|位"
/// - a position with its noun, as in "关卡|中" and "盘子|里的"
/// - the first letter of a clause with the next word, as in "，你|会失去", and the last one with the word before it
void mendChinese(std::u32string_view letters, std::vector<bool>& breaks) {
    const std::vector<bool> words = breaks;
    const auto endsClause = [&](size_t i) { return i >= letters.size() || isOneOf(U"，。！？：；…", letters[i]); };
    for (size_t i = 1; i < letters.size(); i++) {
        if (!breaks[i]) continue;
        const bool isOneLetter = endsClause(i + 1) || words[i + 1];
        const bool isCounted = isOneOf(U"第每这此一二三四五六七八九十两几", letters[i - 1]) ||
                               (isOneLetter && isOneOf(U"0123456789", letters[i - 1]));
        const bool followsFirst = i > 1 && isHan(letters[i - 1]) && endsClause(i - 2);
        const size_t next = i + 1 + (i + 1 < letters.size() && letters[i + 1] == U'的');
        const bool isPosition = isOneOf(U"上中里内后前时", letters[i]) && (endsClause(next) || words[next]);
        breaks[i] = !isCounted && !followsFirst && !(isHan(letters[i - 1]) && isPosition) && !endsClause(i + 1);
    }
}

std::shared_ptr<UBreakIterator> open(UBreakIteratorType type, const std::string& locale) {
    UErrorCode status = U_ZERO_ERROR;
    std::shared_ptr<UBreakIterator> iterator(ubrk_open(type, locale.c_str(), nullptr, 0, &status), ubrk_close);
    return U_SUCCESS(status) ? iterator : nullptr;
}

/// Returns for each letter whether the iterator has a boundary before it.
std::vector<bool> boundaries(UBreakIterator* iterator, std::u32string_view letters) {
    std::vector<bool> found(letters.size());
    std::u16string text;
    std::vector<size_t> origins;  // the letter that each unit belongs to
    for (size_t i = 0; i < letters.size(); i++) {
        if (!U_IS_BMP(letters[i])) text += char16_t(U16_LEAD(letters[i]));
        text += U_IS_BMP(letters[i]) ? char16_t(letters[i]) : char16_t(U16_TRAIL(letters[i]));
        origins.resize(text.size(), i);
    }
    UErrorCode status = U_ZERO_ERROR;
    ubrk_setText(iterator, text.data(), int32_t(text.size()), &status);
    if (U_FAILURE(status)) return found;
    for (int32_t at = ubrk_first(iterator); at != UBRK_DONE; at = ubrk_next(iterator))
        if (size_t(at) < origins.size()) found[origins[size_t(at)]] = true;
    return found;
}

}  // namespace

void WordBreaks::language(const std::string& code) { language_ = code, lines_ = words_ = nullptr; }

std::vector<bool> WordBreaks::find(std::u32string_view letters) {
    if (!lines_) {
        // Japanese breaks between phrases, because a break inside a word is hard to read in large letters.
        lines_ = open(UBRK_LINE, language_ == "ja" ? "ja@lw=phrase" : language_);
        if (language_ == "zh") words_ = open(UBRK_WORD, language_);  // its lines may break inside a word, too
        wholeWords_ = wordsIn(folder_ / (language_ + ".txt"));
    }
    if (!lines_) return std::vector<bool>(letters.size());
    std::vector<bool> breaks = boundaries(lines_.get(), letters);
    if (words_) {
        const std::vector<bool> words = boundaries(words_.get(), letters);
        // These belong to the word before them, as in "的".
        for (size_t i = 0; i < breaks.size(); i++)
            breaks[i] = breaks[i] && words[i] && !isOneOf(U"的了着吧吗呢们", letters[i]);
    }
    if (language_ == "ja") mendJapanese(letters, breaks);
    keepWhole(wholeWords_, letters, breaks);
    if (language_ == "zh") mendChinese(letters, breaks);
    return breaks;
}

}  // namespace engine
