#pragma once

/// Opens a team chat of 2,000 messages in a window, and then scrolls through it without drawing. Prints the longest
/// frames. Returns false if one takes more than 50 ms while the chat opens, or 4 ms while it scrolls.
bool timeLongChat();
