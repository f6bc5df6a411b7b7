// Journeys in scripts: `travel 11 0.5 0.02` plays on until level 11 is open, as somebody who needs half a second from
// tap to tap, of which 2 % go wrong. A fourth number is the seconds after which the player stops, wherever that is.
#pragma once

namespace vantorel {

void addPlaytestCommands();

}  // namespace vantorel
