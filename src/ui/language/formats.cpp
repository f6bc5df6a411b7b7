/*
 * Formats values through ICU in the language that LocalizationManager currently shows. The locale
 * is built anew for each use, so a change of language needs no reset here. ICU's results pass
 * through utf8(), while a country that ICU doesn't know by its English name goes to the game's own
 * tables.
 */
#include "ui/language/formats.h"

#include <unicode/datefmt.h>
#include <unicode/locdspnm.h>
#include <unicode/locid.h>
#include <unicode/numberformatter.h>
#include <unicode/timezone.h>

#include <memory>
#include <stdexcept>

#include "engine/scene/game.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using icu::number::NumberFormatter, icu::number::Precision, icu::number::Scale;

/// An error code that throws when the library has set it.
struct Status {
    UErrorCode code = U_ZERO_ERROR;
    // Lets a Status be passed straight to ICU functions. They do nothing once the code holds a
    // failure, so one check() after a chain of calls is enough.
    operator UErrorCode&() { return code; }
    void check() const {
        if (U_FAILURE(code)) throw std::runtime_error(std::string("formats: ") + u_errorName(code));
    }
};

icu::Locale locale() {
    // The keywords after @ override the language's own defaults, such as the Buddhist calendar of
    // Thai.
    return icu::Locale((state<LocalizationManager>().locale() + "@numbers=latn;calendar=gregorian").c_str());
}

std::string utf8(icu::UnicodeString text) {
    text.findAndReplace(u"\u202F", u"\u00A0");  // few fonts have the narrow space
    std::string bytes;
    return text.toUTF8String(bytes);
}

std::string formatted(const icu::number::LocalizedNumberFormatter& format, double number) {
    Status status;
    const icu::UnicodeString text = format.formatDouble(number, status).toString(status);
    status.check();
    return utf8(text);
}

/// Returns "USA" or "UK" where the language has such a name.
icu::UnicodeString shortName(const char* region) {
    UDisplayContext context = UDISPCTX_LENGTH_SHORT;
    const std::unique_ptr<icu::LocaleDisplayNames> names(
        icu::LocaleDisplayNames::createInstance(locale(), &context, 1));
    icu::UnicodeString name;
    return names->regionDisplayName(region, name);
}

}  // namespace

std::string shownNumber(double number, int decimals) {
    return formatted(NumberFormatter::withLocale(locale()).precision(Precision::fixedFraction(decimals)), number);
}

std::string shownPercent(double part, int mostDecimals) {
    // The percent unit only adds the sign, so the scale must multiply by 100: .125 becomes 12.5%,
    // and .5 becomes 50% because maxFraction writes no empty decimals.
    return formatted(NumberFormatter::withLocale(locale())
                         .unit(icu::NoUnit::percent())
                         .scale(Scale::powerOfTen(2))
                         .precision(Precision::maxFraction(mostDecimals)),
                     part);
}

std::string shownDate(const Date& date) {
    Status status;
    const std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createInstanceForSkeleton("yMd", locale(), status));
    status.check();
    // GMT keeps the day from shifting with the device's time zone. The format takes ownership of
    // the zone, hence the clone.
    format->adoptTimeZone(icu::TimeZone::getGMT()->clone());
    icu::UnicodeString text;
    return utf8(format->format(double(date.unixSeconds()) * 1000, text));
}

std::string shownCountry(const std::string& englishName) {
    // Compared with the number of code points: "Vereinigte Staaten" has 18, so German gets the
    // short name.
    constexpr int longest = 15;  // letters, for the boxes of the profile
    for (const char* const* region = icu::Locale::getISOCountries(); *region; region++) {
        const icu::Locale country("", *region);
        icu::UnicodeString name;
        if (utf8(country.getDisplayCountry(icu::Locale::getEnglish(), name)) == englishName)
            return utf8(country.getDisplayCountry(locale(), name).countChar32() > longest ? shortName(*region) : name);
    }
    return GetLocalizedString(englishName);
}

std::string withCapital(std::string_view text) {
    const icu::UnicodeString whole = icu::UnicodeString::fromUTF8(text);
    // Finds the end of the first code point, so that a surrogate pair isn't split; an empty text
    // gives 0. toUpper() needs the locale because Turkish turns i into İ.
    const int rest = whole.moveIndex32(0, 1);
    return utf8(whole.tempSubString(0, rest).toUpper(locale()) + whole.tempSubString(rest));
}

}  // namespace vantorel
