#include "games/roulette/Spins.h"

#include <algorithm>
#include <cmath>

namespace ZQ::Game::Roulette::Content {

namespace {

constexpr std::array<int, Spins::count> samples{644, 620, 874, 495, 544, 557, 593, 765, 504,
                                                625, 677, 529, 575, 818, 604, 810, 618, 549};

float smooth(float from, float to, float at) {
    const float t = std::clamp((at - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

}  // namespace

float turned(float angle) {
    return angle - 360 * std::floor(angle / 360);
}

const std::array<int, Spins::pockets> Spins::placesReverse = [] {
    auto order = places;
    std::reverse(order.begin() + 1, order.end());
    return order;
}();

int Spins::indexOf(int number, const std::array<int, pockets>& order) {
    return static_cast<int>(std::find(order.begin(), order.end(), number) - order.begin()) % pockets;
}

const Spins::Track& Spins::track(int index) {
    static std::array<Track, count> tracks;
    Track& track = tracks[static_cast<std::size_t>(index % count)];
    if (track.wheel.empty()) track = make(index % count);
    return track;
}

/// Makes a track. The ball starts on the far side and runs against the wheel, slows down, falls in at 60 % of the time,
/// hops, and lies in its pocket from 75 % on.
Spins::Track Spins::make(int index) {
    constexpr float falls = 0.6f, lies = 0.75f, start = -1.7f;
    const auto n = static_cast<std::size_t>(samples[static_cast<std::size_t>(index)]);
    const auto at = [&](std::size_t i) { return static_cast<float>(i) / static_cast<float>(n - 1); };
    Track track;
    std::vector<float> turns(n), runs(n);  // degrees so far, not turned back at 360
    for (std::size_t i = 0; i < n; ++i) {
        turns[i] = i == 0 ? 0.9f : turns[i - 1] + 0.03f + 3.6f * (1 - at(i));
        track.wheel.push_back(turned(turns[i]));
    }
    const auto resting = static_cast<std::size_t>(lies * static_cast<float>(n - 1)) + 1;
    // The ball's own way up to the pocket: fast first, then slower, at last only with the wheel.
    std::vector<float> way(resting + 1);
    for (std::size_t i = 1; i <= resting; ++i) {
        const float left = 1 - at(i) / at(resting);
        way[i] = way[i - 1] + std::pow(left, 1.3f);
    }
    const float pocket =
        zeroAngle + pocketAngle * static_cast<float>(indexOf(numbers[static_cast<std::size_t>(index)], places));
    const float end = turns[resting] + pocket;
    // Whole turns against the wheel, so that the ball's first steps are of about 18 degrees.
    const float wanted = 18 * way[resting];
    const float missing = turned(start - end);
    const float total = missing + 360 * std::round((wanted - missing) / 360);
    for (std::size_t i = 0; i < n; ++i) {
        const float angle = i >= resting ? turns[i] + pocket : start - total * way[i] / way[resting];
        const float t = at(i);
        const float fallen = smooth(falls, lies, t);
        const float hop =
            t > falls && t < lies ? std::abs(std::sin((t - falls) / (lies - falls) * 9.4f)) * (1 - fallen) : 0;
        const float risen = std::min(1.f, static_cast<float>(i) / 3);
        const float radius = (4.7f + (rimRadius - 4.7f) * risen) * (1 - fallen) + pocketRadius * fallen;
        const float height = (0.598f + 0.13f * risen) * (1 - fallen) + 0.082f * fallen + 0.04f * hop;
        const float radians = angle * 3.14159265f / 180;
        track.ball.emplace_back(axis.x + radius * std::sin(radians), height, axis.y + radius * std::cos(radians));
    }
    return track;
}

}  // namespace ZQ::Game::Roulette::Content
