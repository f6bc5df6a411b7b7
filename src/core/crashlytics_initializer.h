// Faults that the game survived, told to those who mend them. Testers see theirs in the log instead.
#pragma once
#include <exception>
#include <map>
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/component.h"

namespace vantorel {

/// Where reports go: crashes.log in the data folder, until a service takes them.
class CrashReports {
public:
    virtual ~CrashReports() = default;
    virtual void report(const std::string& text);
    /// What the next reports tell of the circumstances.
    virtual void setKey(const std::string& key, const std::string& value);

private:
    std::map<std::string, std::string> keys_;
};

/// Also hands on every fault that the engine counts.
class CrashlyticsInitializer : public Component {
    COMPONENT(CrashlyticsInitializer)

    enum class CustomKey { Unidentified, TruckSpec, HintSpec };

    static void ReportCaughtException(const std::exception&);
    static void ReportCustomKeyException(CustomKey, const std::string& text);

    void onUpdate(float) override;

private:
    size_t reported_ = 0;
};

}  // namespace vantorel
