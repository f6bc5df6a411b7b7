#include "engine/draw/word_breaks.h"

#include <unicode/ubrk.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <initializer_list>

namespace engine {
namespace {

bool isHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool isKatakana(char32_t c) { return c >= 0x30A1 && c <= 0x30FC; }
bool isHan(char32_t c) { return c >= 0x4E00 && c <= 0x9FFF; }
bool isOneOf(std::u32string_view letters, char32_t c) { return letters.find(c) != std::u32string_view::npos; }

using Words = std::initializer_list<std::u32string_view>;

// Endings that belong to the Chinese character or the foreign word before them, as in "お客さん" and "クリアしよう".
constexpr Words JapaneseEndings = {U"さん", U"そう", U"こう",   U"おう", U"とう", U"ぼう", U"もう",
                                   U"つけ", U"けら", U"しく",   U"すぎ", U"べた", U"わり", U"たち",
                                   U"する", U"すれ", U"しよう", U"しま", U"しな", U"でき"};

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

// Words that the library's dictionaries lack and would break.
constexpr Words JapaneseWords = {
    U"ください",   U"ましょう",     U"もらおう",   U"もてなそう", U"満たそう",   U"増やそう",   U"下ろそう",
    U"下ろしま",   U"まわせ",       U"まわそう",   U"つかもう",   U"はさもう",   U"たまり",     U"ていこう",
    U"こげた",     U"こげちゃ",     U"できあがり", U"さびしがり", U"たくさんあ", U"いなくなる", U"すばやく",
    U"あったか",   U"そのまま",     U"かんりょう", U"ごきげん",   U"てんびん",   U"うお座",     U"さんたち",
    U"さんが",     U"ありますか",   U"しまいま",   U"がまん",     U"のぞい",     U"ばつぐん",   U"満タン",
    U"受信箱",     U"朝ごはん",     U"大いそがし", U"街づくり",   U"森じゅう",   U"来てくれ",   U"休まず",
    U"食べたがり", U"収穫祭",       U"木箱",       U"運試し",     U"受け取",     U"お届け物",   U"追い抜",
    U"駆け上",     U"落ち着",       U"今すぐ",     U"再起動",     U"再読み込み", U"食料庫",     U"保管庫",
    U"協力者",     U"紹介文",       U"チーム名",   U"取り出",     U"取り消",     U"飛び移",     U"切り替わ",
    U"引き継",     U"待ちわび",     U"開催日",     U"骨つき肉",   U"持ち帰",     U"分け合",     U"助け合",
    U"教え合",     U"何回",         U"路面電車",   U"反対側",     U"たどり着",   U"読み込み中", U"ダウンロード中",
    U"ログイン中", U"確認中",       U"募集中",     U"解放中",     U"プレイ中",   U"レベル中",   U"料理中",
    U"進行中",     U"開催中",       U"当て方",     U"貼り付け",   U"やり直",     U"ここでは",   U"レベルでは",
    U"オンに",     U"夜ふかしさん", U"空き容量",   U"いたため",   U"ないため",   U"未加入"};
constexpr Words ChineseWords = {
    U"关卡",   U"点击",     U"点赞",   U"市集",     U"上菜",   U"解锁",   U"连击",     U"特惠",   U"重试",   U"重新",
    U"华夫饼", U"赛季",     U"账号",   U"披萨",     U"菜品",   U"倒计时", U"计时",     U"连胜",   U"回合",   U"奖杯",
    U"曲奇",   U"无尽",     U"联赛",   U"炸锅",     U"输掉",   U"防焦",   U"稍后",     U"出错",   U"时长",   U"太棒",
    U"芝士",   U"联网",     U"返还",   U"加载",     U"奖池",   U"队徽",   U"超棒",     U"清空",   U"肉排",   U"集齐",
    U"纸杯",   U"翻倍",     U"离线",   U"托盘",     U"到账",   U"展板",   U"煎锅",     U"烤串",   U"套组",   U"意面",
    U"随机",   U"甜甜圈",   U"整张",   U"厨师帽",   U"滋滋",   U"通行证", U"锦标赛",   U"煎蛋卷", U"招牌菜", U"魔法棒",
    U"玉米片", U"礼盒",     U"小游戏", U"服务器",   U"浏览器", U"狂欢节", U"吉事果",   U"三明治", U"薄煎饼", U"进度条",
    U"耐心条", U"集赞",     U"升职",   U"云端",     U"波特兰", U"法鲁达", U"瓦达帕夫", U"哈尔瓦", U"辣肠",   U"便当",
    U"达标",   U"登顶",     U"页面",   U"重启",     U"扣款",   U"面团",   U"插销",     U"横幅",   U"糖霜",   U"加时",
    U"相册",   U"用时",     U"所有",   U"地区",     U"周日",   U"计入",   U"前进",     U"打断",   U"不间断", U"畅玩",
    U"绝佳",   U"焕然一新", U"灰扑扑", U"滋滋作响", U"争当",   U"贴合",   U"积攒",     U"点单",   U"跳过",   U"连过",
    U"冲过",   U"上齐",     U"帮上忙", U"怎么办",   U"准备好", U"太久",   U"3连击",    U"4连击",  U"5连击",  U"本关",
    U"本机",   U"本设备",   U"下一",   U"用来",     U"尝尝",   U"试试"};
constexpr Words ThaiWords = {U"บูสเตอร์", U"อัปเกรด",   U"ออร์เดอร์",   U"ฟู้ดทรัค", U"มินิเกม",
                             U"สเต๊ก",   U"เบอร์เกอร์", U"ทัวร์นาเมนต์", U"ซีซัน",   U"แม่ครัว"};

void keepWords(const Words& words, std::u32string_view letters, std::vector<bool>& breaks) {
    for (const std::u32string_view word : words)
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
    }
    if (!lines_) return std::vector<bool>(letters.size());
    std::vector<bool> breaks = boundaries(lines_.get(), letters);
    if (words_) {
        const std::vector<bool> words = boundaries(words_.get(), letters);
        // These belong to the word before them, as in "的".
        for (size_t i = 0; i < breaks.size(); i++)
            breaks[i] = breaks[i] && words[i] && !isOneOf(U"的了着吧吗呢们", letters[i]);
    }
    if (language_ == "ja") {
        mendJapanese(letters, breaks);
        keepWords(JapaneseWords, letters, breaks);
    }
    if (language_ == "zh") {
        keepWords(ChineseWords, letters, breaks);
        mendChinese(letters, breaks);
    }
    if (language_ == "th") keepWords(ThaiWords, letters, breaks);
    return breaks;
}

}  // namespace engine
