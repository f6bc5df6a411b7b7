/*
 * Collects the parameters of an event as pairs of text and writes them as a JSON object in the
 * order of adding. Numbers become text on the way in, so 7 is written as "7".
 */
#include "core/services/analytics_service.h"

#include "core/diagnostics/debug_class.h"

namespace vantorel {

void AnalyticsParameters::add(std::string key, std::string value) { emplace_back(std::move(key), std::move(value)); }
void AnalyticsParameters::add(std::string key, int value) { add(std::move(key), std::to_string(value)); }
void AnalyticsParameters::addIfPositive(std::string key, int value) {
    if (value > 0) add(std::move(key), value);
}
void AnalyticsParameters::addTesterFlag() { add("ISTester", CheckQNL_STORE::IsTester() ? 1 : 0); }

std::string AnalyticsParameters::toJson() const {
    std::string json = "{";
    for (const auto& [key, value] : *this) {
        // The text is longer than the opening brace once a pair is written, so the first pair gets
        // no comma.
        if (json.size() > 1) json += ',';
        json += Data(key).toJson() + ':' + Data(value).toJson();
    }
    return json + '}';
}

}  // namespace vantorel
