#pragma once

namespace vantorel {

/// Adds the season pass and the friend requests to the news. The timed events are there by themselves.
void startNews();

}  // namespace vantorel
