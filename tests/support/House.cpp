/*
 * Drives the engine, the network and the server by turns from one place, `frame`, on which the
 * other ways to pass time are built. A frame first polls for answers that are due, then moves the
 * held clock on and lets the world play. The server is made on first use and reads the same clock,
 * so its time also stands still between frames.
 */
#include "tests/support/House.h"

#include <unistd.h>

#include "app/StartOptions.h"
#include "engine/Clock.h"
#include "engine/Http.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Steps.h"
#include "localserver/Server.h"

namespace {
constexpr double step = 1 / 60.0;
}

House::House() {
    engine::Clock::hold();
    // The process id keeps test processes that run side by side apart, including a forked second
    // client. Remains of an earlier process with the same id are removed next.
    data_ = std::filesystem::path(engine::resources::folder()).parent_path() / "testdata" / std::to_string(getpid());
    std::filesystem::remove_all(data_);
    engine::useDataFolder(data_.string());
    engine::deviceInfo().headless = true;
    engine::credentials::keepInMemory();
    engine::loop().prepare();
}

House::~House() {
    engine::world().clear();
    server_.reset();
    // With an error code the removal doesn't throw, which would end the program inside a
    // destructor.
    std::error_code none;
    std::filesystem::remove_all(data_, none);
}

void House::frame() {
    // While an answer is due, simulated time waits for it, but no longer than a frame takes in real time. If our own
    // server has done nothing in this many turns, its answer waits for simulated time.
    constexpr int patience = 100;
    const auto began = std::chrono::steady_clock::now();
    int idle = 0;
    do {
        // Counts turns in a row without work, and any work starts the count again. Without a
        // server it stays 0, so only the answers or the time limit end the loop.
        idle = server_ && !server_->poll() ? idle + 1 : 0;
        engine::Network::poll();
    } while (idle < patience && engine::loop().waitsForAnswers() &&
             std::chrono::steady_clock::now() - began < std::chrono::duration<double>(step));
    engine::Clock::advance(std::chrono::nanoseconds(1'000'000'000 / 60));
    engine::world().frame(static_cast<float>(step));
}

void House::run(double seconds) {
    // The half step absorbs rounding in the sum: `run(0.5)` is 30 frames, even if 30 steps add up
    // to slightly less than 0.5.
    for (double passed = 0; passed < seconds - step / 2; passed += step) frame();
}

bool House::until(const std::function<bool()>& condition, double seconds) {
    // The condition is tested before the limit, so one that already holds costs no frame, and the
    // last frame still counts.
    for (double passed = 0; !condition(); passed += step) {
        if (passed >= seconds) return false;
        frame();
    }
    return true;
}

std::string House::steps(std::string_view text) {
    engine::Steps steps(text, "steps", server_ ? server_->address() : "");
    while (!steps.done()) {
        frame();
        steps.update();
    }
    return steps.failure();
}

localserver::Server& House::server() {
    if (!server_) {
        localserver::Options options;
        options.control = true;
        options.certificate = (data_ / "certificate.pem").string();
        // Two levels above `testdata/<process id>` is the folder that holds `bundles`.
        options.assets = (data_.parent_path().parent_path() / "bundles").string();
        options.clock = [] {
            return std::chrono::duration_cast<std::chrono::milliseconds>(engine::Clock::elapsed()).count();
        };
        server_ = std::make_unique<localserver::Server>(options);
        // The data folder began empty, so the certificate can be trusted only after the server has
        // been made.
        engine::Network::trust(options.certificate);
        startOptions().server = server_->address();
    }
    return *server_;
}
