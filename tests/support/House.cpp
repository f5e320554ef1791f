#include "tests/support/House.h"

#include <unistd.h>

#include "engine/Clock.h"
#include "engine/Resources.h"
#include "engine/Template.h"

namespace {
constexpr double step = 1 / 60.0;
}

House::House() {
    engine::Clock::hold();
    data_ = std::filesystem::path(engine::resources::folder()).parent_path() / "testdata" / std::to_string(getpid());
    std::filesystem::remove_all(data_);
    std::filesystem::create_directories(data_);
    engine::templates::scan();
}

House::~House() {
    engine::world().clear();
    std::error_code none;
    std::filesystem::remove_all(data_, none);
}

void House::frame() {
    engine::Clock::advance(std::chrono::nanoseconds(1'000'000'000 / 60));
    engine::world().frame(static_cast<float>(step));
}

void House::run(double seconds) {
    for (double passed = 0; passed < seconds - step / 2; passed += step) frame();
}

bool House::until(const std::function<bool()>& condition, double seconds) {
    for (double passed = 0; !condition(); passed += step) {
        if (passed >= seconds) return false;
        frame();
    }
    return true;
}
