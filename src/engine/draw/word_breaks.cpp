#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <initializer_list>

namespace engine {
namespace {

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool isHan(char32_t c) { return c >= 0x4E00 && c <= 0x9FFF; }
bool isOneOf(std::u32string_view letters, char32_t c) { return letters.find(c) != std::u32string_view::npos; }

using Words = std::initializer_list<std::u32string_view>;

// Endings that belong to the Chinese character before them, as in "お客さん" and "出そう".
constexpr Words JapaneseEndings = {U"さん", U"そう", U"こう", U"おう", U"とう", U"ぼう", U"もう",
                                   U"つけ", U"けら", U"しく", U"すぎ", U"べた", U"わり", U"たち"};

/// Mends three mistakes that the library makes with Japanese words:
/// - It breaks after an honorific, as in "お|試し". The break belongs before it, unless the letter is inside a word.
/// - It breaks before the endings of verbs, as in "届い|ています" and "食べ|ちゃった".
/// - It breaks before the endings in JapaneseEndings.
void mendJapanese(std::u32string_view letters, std::vector<bool>& breaks) {
    for (size_t i = 1; i < letters.size(); i++) {
        if (!breaks[i]) continue;
        if (isHan(letters[i - 1]))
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

// Words that the library's dictionaries lack and would break.
constexpr Words JapaneseWords = {
    U"ください",   U"ましょう",   U"もらおう",   U"もてなそう", U"満たそう", U"増やそう",   U"下ろそう", U"下ろしま",
    U"まわせ",     U"まわそう",   U"つかもう",   U"はさもう",   U"たまり",   U"ていこう",   U"こげた",   U"こげちゃ",
    U"できあがり", U"さびしがり", U"たくさんあ", U"いなくなる", U"すばやく", U"あったか",   U"そのまま", U"かんりょう",
    U"ごきげん",   U"てんびん",   U"うお座",     U"さんたち",   U"さんが",   U"ありますか", U"しまいま", U"がまん",
    U"のぞい",     U"ばつぐん",   U"満タン",     U"受信箱",     U"朝ごはん", U"大いそがし", U"街づくり", U"森じゅう",
    U"来てくれ",   U"休まず",     U"食べたがり"};
constexpr Words ChineseWords = {
    U"关卡", U"点击", U"点赞", U"市集", U"上菜",   U"解锁", U"连击", U"特惠",   U"重试", U"重新",   U"华夫饼",
    U"赛季", U"账号", U"披萨", U"菜品", U"倒计时", U"计时", U"连胜", U"回合",   U"奖杯", U"曲奇",   U"无尽",
    U"联赛", U"炸锅", U"输掉", U"防焦", U"稍后",   U"出错", U"时长", U"太棒",   U"芝士", U"联网",   U"返还",
    U"加载", U"奖池", U"队徽", U"超棒", U"清空",   U"肉排", U"集齐", U"纸杯",   U"翻倍", U"离线",   U"托盘",
    U"到账", U"展板", U"煎锅", U"烤串", U"套组",   U"意面", U"随机", U"甜甜圈", U"整张", U"厨师帽", U"滋滋"};
constexpr Words ThaiWords = {U"บูสเตอร์", U"อัปเกรด",   U"ออร์เดอร์",   U"ฟู้ดทรัค", U"มินิเกม",
                             U"สเต๊ก",   U"เบอร์เกอร์", U"ทัวร์นาเมนต์", U"ซีซัน",   U"แม่ครัว"};

void keepWords(const Words& words, std::u32string_view letters, std::vector<bool>& breaks) {
    for (const std::u32string_view word : words)
        for (size_t at = letters.find(word); at != letters.npos; at = letters.find(word, at + word.size()))
            std::fill_n(breaks.begin() + ptrdiff_t(at) + 1, word.size() - 1, false);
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
    }
    if (!lines_) return std::vector<bool>(letters.size());
    std::vector<bool> breaks = boundaries(lines_.get(), letters);
    if (words_) {
        const std::vector<bool> words = boundaries(words_.get(), letters);
        // These belong to the word before them, as in "的".
        for (size_t i = 0; i < breaks.size(); i++)
            breaks[i] = breaks[i] && words[i] && !isOneOf(U"的了着吧吗呢", letters[i]);
    }
    if (language_ == "ja") {
        mendJapanese(letters, breaks);
        keepWords(JapaneseWords, letters, breaks);
    }
    if (language_ == "zh") keepWords(ChineseWords, letters, breaks);
    if (language_ == "th") keepWords(ThaiWords, letters, breaks);
    return breaks;
}

}  // namespace engine
