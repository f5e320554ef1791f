#pragma once
#include <string>

/// Hears which top was chosen in a list of tops.
class IZQVTop {
public:
    virtual ~IZQVTop() = default;
    virtual void topOpen(const std::string& name) = 0;
};
