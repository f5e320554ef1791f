#include "ui/ZQVSoundPlayer.h"

#include "engine/Class.h"

static const engine::Class<ZQVSoundPlayer> player = engine::Class<ZQVSoundPlayer>("ZQVSoundPlayer").base<ZQVObject>();
