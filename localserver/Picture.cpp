#include "localserver/Picture.h"

#include <array>
#include <cmath>
#include <cstdint>
#include <functional>

namespace localserver::picture {

namespace {

struct Color {
    double red = 0, green = 0, blue = 0;

    Color mix(const Color& other, double share) const {
        return {red + (other.red - red) * share, green + (other.green - green) * share,
                blue + (other.blue - blue) * share};
    }
};

constexpr Color white{1, 1, 1};
constexpr Color ink{0.16, 0.13, 0.2};

Color hue(double angle, double strength, double light) {
    const auto part = [&](double shift) {
        return light * (1 - strength * (0.5 + 0.5 * std::cos((angle + shift) * 6.28318)));
    };
    return {part(0), part(1 / 3.0), part(2 / 3.0)};
}

void big(std::string& out, std::uint32_t number) {
    for (int shift = 24; shift >= 0; shift -= 8) out += static_cast<char>(number >> shift);
}

std::uint32_t checksum(const std::string& bytes) {
    static const auto table = [] {
        std::array<std::uint32_t, 256> made{};
        for (std::uint32_t i = 0; i < 256; ++i) {
            made[i] = i;
            for (int bit = 0; bit < 8; ++bit) made[i] = made[i] & 1 ? 0xEDB88320u ^ made[i] >> 1 : made[i] >> 1;
        }
        return made;
    }();
    std::uint32_t sum = ~0u;
    for (const unsigned char c : bytes) sum = table[(sum ^ c) & 255] ^ sum >> 8;
    return ~sum;
}

void chunk(std::string& out, std::string content) {
    big(out, static_cast<std::uint32_t>(content.size() - 4));  // without its name
    out += content;
    big(out, checksum(content));
}

// PNG as plain as the format allows: nothing travels far from here, so nothing is packed.
std::string png(int width, int height, const std::string& rows) {
    std::string out("\x89PNG\r\n\x1a\n");
    std::string head = "IHDR";
    big(head, static_cast<std::uint32_t>(width));
    big(head, static_cast<std::uint32_t>(height));
    chunk(out, head + std::string("\x08\x02\0\0\0", 5));
    std::string data = "IDAT\x78\x01";
    for (std::size_t at = 0; at < rows.size(); at += 65535) {
        const std::size_t size = std::min<std::size_t>(65535, rows.size() - at);
        data += at + size == rows.size() ? '\1' : '\0';
        for (const std::size_t value : {size, ~size}) {
            data += static_cast<char>(value);
            data += static_cast<char>(value >> 8);
        }
        data += rows.substr(at, size);
    }
    std::uint32_t low = 1, high = 0;
    for (const unsigned char c : rows) {
        low = (low + c) % 65521;
        high = (high + low) % 65521;
    }
    big(data, high << 16 | low);
    chunk(out, data);
    chunk(out, "IEND");
    return out;
}

// Asks for the colour of each point, from 0 to 1 in both directions, four times a pixel.
std::string draw(int width, int height, const std::function<Color(double x, double y)>& colorAt) {
    std::string rows;
    for (int y = 0; y < height; ++y) {
        rows += '\0';
        for (int x = 0; x < width; ++x) {
            Color sum;
            for (const double right : {0.25, 0.75})
                for (const double down : {0.25, 0.75}) {
                    const Color color = colorAt((x + right) / width, (y + down) / height);
                    sum = {sum.red + color.red, sum.green + color.green, sum.blue + color.blue};
                }
            for (const double part : {sum.red, sum.green, sum.blue})
                rows += static_cast<char>(std::lround(part / 4 * 255));
        }
    }
    return png(width, height, rows);
}

bool inOval(double x, double y, double middleX, double middleY, double radiusX, double radiusY) {
    const double across = (x - middleX) / radiusX;
    const double down = (y - middleY) / radiusY;
    return across * across + down * down < 1;
}

}  // namespace

std::string portrait(int number, int size) {
    const double turn = number * 0.381966;
    const Color back = hue(turn, 0.45, 0.95);
    const Color shirt = hue(turn + 0.45, 0.7, 0.8);
    const Color skin = Color{1, 0.86, 0.74}.mix({0.45, 0.28, 0.2}, number % 5 / 4.0);
    const Color hair = Color{0.18, 0.12, 0.1}.mix({0.95, 0.78, 0.45}, number % 7 / 6.0);
    const bool longHair = number % 2;
    const bool glasses = number % 4 == 0;
    return draw(size, size, [=](double x, double y) {
        const double side = std::abs(x - 0.5);
        if (inOval(side, y, 0.085, 0.44, 0.022, 0.028)) return ink;  // eyes
        if (glasses && inOval(side, y, 0.085, 0.44, 0.07, 0.065) && !inOval(side, y, 0.085, 0.44, 0.055, 0.05))
            return ink;
        if (y > 0.55 && inOval(x, y, 0.5, 0.53, 0.09, 0.07) && !inOval(x, y, 0.5, 0.51, 0.1, 0.07))
            return Color{0.72, 0.25, 0.25};  // a smile
        if (inOval(x, y, 0.5, 0.28, 0.21, 0.11)) return hair;
        if (inOval(x, y, 0.5, 0.46, 0.19, 0.23)) return skin;
        if (longHair && inOval(x, y, 0.5, 0.48, 0.26, 0.32)) return hair;
        if (side < 0.07 && y > 0.6 && y < 0.8) return skin.mix(ink, 0.12);
        if (inOval(x, y, 0.5, 1.08, 0.4, 0.36)) return shirt;
        return back.mix(white, 0.5 - y * 0.5);
    });
}

std::string landscape(int number, int width, int height) {
    const Color sky = hue(0.9 + number % 5 * 0.05, 0.5, 1);
    const Color land = hue(0.55 + number % 7 * 0.06, 0.6, 0.7);
    const double shift = number * 0.7;
    return draw(width, height, [=](double x, double y) {
        for (int hill = 2; hill >= 0; --hill)
            if (y > 0.5 + hill * 0.14 + 0.07 * std::sin(x * (5 + hill * 2) + shift + hill))
                return land.mix(white, 0.45 - hill * 0.2);
        const double middle = 0.2 + number % 6 * 0.12;
        if (inOval(x * width / height, y, middle * width / height, 0.24, 0.1, 0.1)) return Color{1, 0.93, 0.62};
        return sky.mix(white, y);
    });
}

}  // namespace localserver::picture
