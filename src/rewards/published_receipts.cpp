/*
 * Merges two copies of the paid receipts by uniting them and dropping old entries from the text; a
 * result that isn't text passes through unchanged.
 */
#include "core/store/receipts.h"
#include "records/players/published_field.h"

namespace vantorel {
namespace {

const Published<std::string> receipts(Receipts::PaidReceipts, {.merges = [](const Data& one, const Data& other) {
                                          const Data all = unite(one, other);
                                          return all.isText() ? Data(Receipts::withoutOld(all.text())) : all;
                                      }});

}  // namespace
}  // namespace vantorel
