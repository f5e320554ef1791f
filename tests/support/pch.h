#pragma once
// Precompiled for the tests: what every one of them includes.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/pch.h"
