#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "engine/World.h"

namespace localserver {
class Server;
}

/// An engine for one test, without a window: with the real resources, an empty data folder, credentials in memory, and
/// a clock that starts at the present time and stands still between frames. Its destructor clears the scene.
class House {
public:
    House();
    ~House();
    House(const House&) = delete;

    /// Lets so many seconds of simulated time pass, frame by frame.
    void run(double seconds);
    /// Lets frames pass until the condition holds; false when it does not within the given seconds.
    bool until(const std::function<bool()>& condition, double seconds = 10);
    void frame();
    /// Plays steps (engine/Steps.h). Returns the first one that failed and why; empty if none did.
    std::string steps(std::string_view text);

    /// The game server, which runs in this process and by the same clock. The first call starts it and tells the client
    /// its address.
    localserver::Server& server();

    /// The data folder, removed with the house.
    const std::filesystem::path& data() const { return data_; }

private:
    std::filesystem::path data_;
    std::unique_ptr<localserver::Server> server_;
};
