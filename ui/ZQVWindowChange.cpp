/*
 * Registers the component that signals size changes with the engine.
 */
#include "ui/ZQVWindowChange.h"

#include "engine/Class.h"

static const engine::Class<ZQVWindowChange> declaration("ZQVWindowChange");
