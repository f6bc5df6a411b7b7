#pragma once

namespace vantorel {

/// Adds the friend requests to the news. The timed events are there by themselves.
void startNews();

}  // namespace vantorel
