// Opens the store for this run.
#pragma once

namespace vantorel {

void startStore();

}  // namespace vantorel
