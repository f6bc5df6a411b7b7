// Limits what a client's request may cost. It holds for requests of every kind, because the parser, the access rules
// and the store count the values that they handle.
#pragma once
#include <cstddef>

#include "core/vantorel.h"
#include "engine/base/work_meter.h"

namespace vantorel {

/// Thrown within a request that costs too much.
struct CostsTooMuch {};

class RequestCost : public WorkMeter {
public:
    // A value takes about 100 bytes of memory, and a request of JSON only two.
    static constexpr size_t MostInMessage = 100'000;
    static constexpr size_t MostValues = 500'000;  // with the documents that it reads and writes

    explicit RequestCost(size_t mostValues = MostValues) : left_(mostValues) {}

private:
    void onWork(size_t values) override {
        if (values > left_) throw CostsTooMuch();
        left_ -= values;
    }

    size_t left_;
};

}  // namespace vantorel
