#pragma once
#include <string>

#include "engine/Component.h"

namespace ZQ::Views::UI {

/// Marks a place in a template. Code that lays out the view finds it by its object's name, and reads here what belongs
/// there.
class ZQVTemplate : public engine::Component {
public:
    std::string context;
};

}  // namespace ZQ::Views::UI

using ZQ::Views::UI::ZQVTemplate;
