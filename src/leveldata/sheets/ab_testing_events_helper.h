// Gives a feature the table that was downloaded for it:
//
//     const auto* sheet = ABTestingEventsHelper::getWholeEventData<WelcomeBack_GoogleSheet>(QNL_Events::WelcomeBack);
//     const auto& days = sheet ? sheet->list : builtIn;
#pragma once
#include <string>
#include <type_traits>
#include <variant>

#include "core/diagnostics/debug_class.h"
#include "engine/scene/game.h"
#include "leveldata/sheets/ab_testing_events_manager.h"

namespace vantorel {

struct ABTestingEventsHelper {
    /// The key is an EventCalenderName or a QNL_Events. Returns null if it has no table, or one of another type, which
    /// is logged. The table has no rows until its sheets arrive, and it lasts for the whole run.
    template <class Table, class Key>
    static const Table* GetEventData(Key eventName) {
        const SheetTable* table = state<ABTestingEventsManager>().tableOf(eventName);
        const Table* typed = std::get_if<Table>(table);
        if (table && !typed) {
            const std::string prefix =
                std::is_same_v<Key, QNL_Events> ? "Wrong Format-OtherEvents: " : "Wrong Format: ";
            DebugClass::DebugErrorMessage(prefix + nameOf(eventName) + " has a table of another type");
        }
        return typed;
    }

    /// The same, but returns null until a sheet has arrived, and also when a sheet has a bad row. So a caller never
    /// gets part of a table. The bad row was reported when the sheet arrived.
    template <class Table, class Key>
    static const Table* getWholeEventData(Key eventName) {
        return state<ABTestingEventsManager>().isWhole(eventName) ? GetEventData<Table>(eventName) : nullptr;
    }
};

}  // namespace vantorel
