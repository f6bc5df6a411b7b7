// The headers that many files of the game need, compiled once (see cmake/precompiled_header.cmake).
// Source files still include what they use. A change to any header listed here rebuilds the whole game.
#pragma once
#include <algorithm>
#include <array>
#include <cmath>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <sstream>
#include <string>
#include <utility>
#include <vector>

#include "engine/assets/picture_name.h"
#include "engine/assets/resource.h"
#include "engine/base/signal.h"
#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/action.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"
#include "engine/scene/setting.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"
#include "engine/view/layout.h"
