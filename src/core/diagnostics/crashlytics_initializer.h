// Faults that the game survived, told to those who mend them. Testers see theirs in the log instead.
#pragma once
#include <exception>
#include <map>
#include <set>
#include <string>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Where reports go: crashes.log in the data folder, until a service takes them. One that needs the network drops what
/// it can't send.
class CrashReports {
public:
    virtual ~CrashReports() = default;
    virtual void report(const std::string& text);
    /// What holds from now on: the scene, the level.
    virtual void setKey(const std::string& key, const std::string& value);

private:
    void write(const std::string& line);
    std::map<std::string, std::string> keys_;
};

/// Also hands on the faults that the engine counts, each of them once.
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
    Ref<Object> popup_;  // the last that opened
    size_t seen_ = 0;
    std::set<std::string> sent_;
};

}  // namespace vantorel
