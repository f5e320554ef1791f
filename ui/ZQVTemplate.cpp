/*
 * Registers the marker component, with its context as a named field.
 */
#include "ui/ZQVTemplate.h"

#include "engine/Class.h"

static const auto declaration =
    engine::Class<ZQVTemplate>("ZQ::Views::UI::ZQVTemplate").field("context", &ZQVTemplate::context);
