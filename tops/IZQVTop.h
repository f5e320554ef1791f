#pragma once
#include <string>

/// Receives the top that was chosen in a list of tops.
class IZQVTop {
public:
    virtual ~IZQVTop() = default;
    virtual void topOpen(const std::string& name) = 0;
};
