#pragma once
#include <filesystem>
#include <functional>

#include "engine/World.h"

/// A whole world without a window: the real resources, an empty data folder, and a clock that starts near today and is
/// moved by run() and until() only. One for a test; everything in the scene is destroyed with it.
class House {
public:
    House();
    ~House();
    House(const House&) = delete;

    /// Lets seconds of the world's time pass, frame by frame.
    void run(double seconds);
    /// Lets frames pass until the condition holds; false when it does not within the given seconds.
    bool until(const std::function<bool()>& condition, double seconds = 10);
    void frame();

    /// The data folder, removed with the house.
    const std::filesystem::path& data() const { return data_; }

private:
    std::filesystem::path data_;
};
