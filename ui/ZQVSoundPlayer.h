#pragma once
#include "ui/ISounds.h"
#include "ui/ZQVObject.h"

/// Plays the sounds of the build target's house.
class ZQVSoundPlayer : public ZQVObject, public ISounds {};

/// Silent.
class ZQAbstractSoundPlayer : public ZQVObject, public ISounds {};
