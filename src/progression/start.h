#pragma once

namespace vantorel {

/// Lets levels be won and lost. Scripts can say `win`.
void startProgression();

}  // namespace vantorel
