// Reports the errors that the game survived to its developers. On a tester's device they go to the log instead.
#pragma once
#include <exception>
#include <map>
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Receives the reports. The default appends them to crashes.log in the data folder. An implementation that needs the
/// network drops the reports that it cannot send.
class CrashReports {
public:
    static constexpr const char* FileName = "crashes.log";
    virtual ~CrashReports() = default;
    virtual void report(const std::string& text);
    /// Sets context for the following reports, such as the scene or the level.
    virtual void setKey(const std::string& key, const std::string& value);

private:
    void write(const std::string& line);
    std::map<std::string, std::string> keys_;
};

/// Also reports each distinct error that the engine records, once.
class CrashlyticsInitializer : public Component {
    COMPONENT(CrashlyticsInitializer)

    INNER_ENUM(CustomKey, Unidentified, TruckSpec, HintSpec)

    static void ReportCaughtException(const std::exception&);
    static void ReportCustomKeyException(CustomKey, const std::string& text);

    void onWake() override;
    void onLateUpdate(float) override;

private:
    static void send(const std::string& text);
    static void AddRemaingKeys();
    static inline Ref<CrashlyticsInitializer> instance;
    Ref<Object> popup_;  // the popup that opened last
    size_t seen_ = 0;
};

}  // namespace vantorel
