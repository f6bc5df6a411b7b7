// What a customer asks for. A dish is known by its code: the food's number, followed by the recipe's unless it is
// plain. "1" is food 1, "14" its recipe 4, "113" its recipe 13.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/data/describe.h"

namespace vantorel {

struct OrderItem {
    int foodID = 0, reciepeIndex = 0;

    OrderItem() = default;
    OrderItem(int food, int recipe) : foodID(food), reciepeIndex(recipe) {}
    /// Throws DataError for what can't be a code. A food has one digit there.
    explicit OrderItem(const std::string& code);

    std::string code() const;
    bool operator==(const OrderItem&) const = default;
};

/// One to three dishes. Files write them as "12+1".
struct Order {
    std::vector<OrderItem> orderItems;
    bool operator==(const Order&) const = default;
};

}  // namespace vantorel

template <>
struct engine::Codec<vantorel::Order> {
    static void read(const Data&, vantorel::Order&, const Reading&);
    static Data write(const vantorel::Order&, Enums);
};
