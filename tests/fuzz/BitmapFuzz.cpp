// Decodes the input as an image. The result is no larger than was asked for, or there is none.
#include "engine/Sprite.h"

static std::uint32_t sumOf(std::span<const std::uint8_t> part) {
    std::uint32_t sum = ~0u;
    for (const std::uint8_t byte : part) {
        sum ^= byte;
        for (int bit = 0; bit < 8; ++bit) sum = sum >> 1 ^ (sum & 1 ? 0xedb88320 : 0);
    }
    return ~sum;
}

/// Returns the file with right checksums in the chunks of a PNG. With wrong ones, none of them would be read.
static std::vector<std::uint8_t> summed(std::vector<std::uint8_t> file) {
    const auto number = [&](std::size_t at) {
        return std::size_t{file[at]} << 24 | file[at + 1] << 16 | file[at + 2] << 8 | file[at + 3];
    };
    for (std::size_t at = 8; at + 12 <= file.size();) {
        const std::size_t sum = at + 8 + number(at);
        if (sum + 4 > file.size()) break;
        const std::uint32_t right = sumOf(std::span(file).subspan(at + 4, sum - at - 4));
        for (std::size_t i = 0; i < 4; ++i) file[sum + i] = static_cast<std::uint8_t>(right >> (24 - 8 * i));
        at = sum + 4;
    }
    return file;
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    const std::vector<std::uint8_t> file(bytes, bytes + size);
    constexpr int side = 32;
    const auto picture = engine::Bitmap::decode(size && *bytes == 0xff ? file : summed(file), side, 1 << 16);
    if (!picture) return 0;
    if (std::min(picture->width, picture->height) < 1 || std::max(picture->width, picture->height) > side) std::abort();
    if (std::ssize(picture->pixels) != picture->width * picture->height * 4) std::abort();
    return 0;
}
