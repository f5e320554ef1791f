#pragma once
#include <cstdint>
#include <string>

namespace engine {
class Image;
class Text;
}  // namespace engine

/// The bar that fills as the time to bet runs out. Below it the times of its full length, its half and its quarter are
/// written. It is full when a press would come too late. `texts` is how the keys for minutes and seconds begin,
/// "roulette.game.".
namespace timeBar {

void write(const std::string& texts, std::int32_t seconds, engine::Text* full, engine::Text* half,
           engine::Text* quarter);
void fill(engine::Image* strip, float left, std::int32_t full);

}  // namespace timeBar
