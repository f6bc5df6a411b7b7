/*
 * Plugs translated units into the shared TimeUnits interface, so code that formats times reaches
 * the player's language through the service and needs nothing from the localization code.
 */
#include "ui/time/time_texts.h"

#include <memory>

#include "core/service.h"
#include "core/time/base_timer.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

// The patterns double as lookup keys. Numbers are filled in by position, so a translation can
// reorder them; untranslated, "2" and "5" in "{0}d {1}h" give "2d 5h".
struct TranslatedTimeUnits : TimeUnits {
    std::string daysAndHours(const std::string& days, const std::string& hours) const override {
        return GetLocalizedString("{0}d {1}h", days, hours);
    }
    std::string hoursAndMinutes(const std::string& hours, const std::string& minutes) const override {
        return GetLocalizedString("{0}h {1}m", hours, minutes);
    }
    std::string minutesAndSeconds(const std::string& minutes, const std::string& seconds) const override {
        return GetLocalizedString("{0}m {1}s", minutes, seconds);
    }
    std::string minutes(int number) const override { return minutesText(number); }
};

}  // namespace

std::string minutesText(int minutes) { return GetLocalizedString("min", minutes); }

void provideTimeUnits() { provide<TimeUnits>(std::make_unique<TranslatedTimeUnits>()); }

}  // namespace vantorel
