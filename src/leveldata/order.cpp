/*
 * Converts dishes and orders between their text and their numbers. "12+1" is read as food 1 with
 * recipe 2 and plain food 1, and is written back the same way.
 */
#include "leveldata/order.h"

#include <algorithm>
#include <sstream>

namespace vantorel {

OrderItem::OrderItem(const std::string& code) {
    // all_of() is true for an empty text, hence the separate test. At most nine digits leave eight
    // for stoi(), which fit an int.
    bool digits = std::ranges::all_of(code, [](char c) { return c >= '0' && c <= '9'; });
    if (!digits || code.empty() || code.size() > 9) throw DataError("'" + code + "' is not a dish code");
    foodID = code[0] - '0';
    if (code.size() > 1) reciepeIndex = std::stoi(code.substr(1));
}

std::string OrderItem::code() const {
    // Recipe 0 is left out, so "10" is written back as "1".
    return std::to_string(foodID) + (reciepeIndex ? std::to_string(reciepeIndex) : "");
}

}  // namespace vantorel

namespace engine {

void Codec<vantorel::Order>::read(const Data& data, vantorel::Order& order, const Reading&) {
    order.orderItems.clear();
    std::istringstream codes(data.asText());
    // An empty text gives an order without dishes, but an empty code, as in "1++2", throws.
    for (std::string code; std::getline(codes, code, '+');) order.orderItems.emplace_back(code);
    if (order.orderItems.size() > 3) throw DataError("'" + data.asText() + "' has more than three dishes");
}

Data Codec<vantorel::Order>::write(const vantorel::Order& order, Enums) {
    std::string text;
    for (const auto& item : order.orderItems) text += (text.empty() ? "" : "+") + item.code();
    return text;
}

}  // namespace engine
