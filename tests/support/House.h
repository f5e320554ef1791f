#pragma once
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "engine/World.h"

namespace localserver {
class Server;
}

/// A whole world without a window: the real resources, an empty data folder, credentials in memory, and a clock that
/// starts near today and is moved by run() and until() only. One for a test; the scene ends with it.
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
    /// Does as the lines of a steps file say (engine/Steps.h); answers the first that did not come true, or nothing.
    std::string steps(std::string_view text);

    /// The game server, in this process and in the same time; started, and made known to the client, when first asked
    /// for.
    localserver::Server& server();

    /// The data folder, removed with the house.
    const std::filesystem::path& data() const { return data_; }

private:
    std::filesystem::path data_;
    std::unique_ptr<localserver::Server> server_;
};
