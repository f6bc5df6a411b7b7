// The headers that every test needs, compiled once (see cmake/precompiled_header.cmake).
#pragma once
#include <gtest/gtest.h>

#include "engine/precompiled.h"
