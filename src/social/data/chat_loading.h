#pragma once

namespace vantorel {

/// Which messages of a chat are still on their way. The newest come first.
enum class ChatLoading { None, Older, All };

}  // namespace vantorel
