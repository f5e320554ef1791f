#include "ui/ZQVTemplate.h"

#include "engine/Class.h"

static const auto description =
    engine::Class<ZQVTemplate>("ZQ::Views::UI::ZQVTemplate").field("context", &ZQVTemplate::context);
