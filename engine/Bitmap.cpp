#include <SDL_image.h>

#include <cstring>

#include "engine/Sprite.h"

namespace engine {
namespace {

constexpr int largestSide = 8192;
constexpr std::int64_t mostPixels = 40'000'000;

/// Width and height as the file's head names them, so that a huge picture is refused before room is made for it; 0 × 0
/// when it is neither PNG nor JPEG.
std::pair<std::int64_t, std::int64_t> sizeInHead(std::span<const std::uint8_t> file) {
    const auto number = [&](std::size_t at, int bytes) {
        std::int64_t value = 0;
        for (int i = 0; i < bytes; ++i) value = value << 8 | file[at + static_cast<std::size_t>(i)];
        return value;
    };
    static constexpr std::uint8_t png[] = {0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n'};
    if (file.size() >= 24 && std::equal(std::begin(png), std::end(png), file.begin()))
        return {number(16, 4), number(20, 4)};
    if (file.size() < 4 || file[0] != 0xff || file[1] != 0xd8) return {0, 0};
    for (std::size_t at = 2; at + 9 <= file.size() && file[at] == 0xff;) {
        const int marker = file[at + 1];
        if (marker == 0xff) {  // filling
            ++at;
            continue;
        }
        const bool frame = marker >= 0xc0 && marker <= 0xcf && marker != 0xc4 && marker != 0xc8 && marker != 0xcc;
        if (frame) return {number(at + 7, 2), number(at + 5, 2)};
        at += 2 + static_cast<std::size_t>(number(at + 2, 2));
    }
    return {0, 0};
}

struct FreeSurface {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using Surface = std::unique_ptr<SDL_Surface, FreeSurface>;

struct MemoryFile {
    std::vector<std::uint8_t> bytes;
    std::size_t at = 0;
};
MemoryFile& fileOf(SDL_RWops* stream) {
    return *static_cast<MemoryFile*>(stream->hidden.unknown.data1);
}

/// Lets the library write into memory.
template <class Save>
std::vector<std::uint8_t> written(const Bitmap& bitmap, Save&& save) {
    MemoryFile file;
    SDL_RWops* stream = SDL_AllocRW();
    Surface surface(SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(bitmap.pixels.data()), bitmap.width,
                                                       bitmap.height, 32, bitmap.width * 4, SDL_PIXELFORMAT_RGBA32));
    if (!stream || !surface) {
        SDL_FreeRW(stream);
        return {};
    }
    stream->hidden.unknown.data1 = &file;
    stream->size = [](SDL_RWops* s) { return static_cast<Sint64>(fileOf(s).bytes.size()); };
    stream->seek = [](SDL_RWops* s, Sint64 offset, int from) {
        MemoryFile& f = fileOf(s);
        const Sint64 base = from == RW_SEEK_SET ? 0 : static_cast<Sint64>(from == RW_SEEK_CUR ? f.at : f.bytes.size());
        f.at = static_cast<std::size_t>(std::max<Sint64>(0, base + offset));
        return static_cast<Sint64>(f.at);
    };
    stream->read = [](SDL_RWops*, void*, std::size_t, std::size_t) -> std::size_t { return 0; };
    stream->write = [](SDL_RWops* s, const void* data, std::size_t size, std::size_t count) {
        MemoryFile& f = fileOf(s);
        if (f.bytes.size() < f.at + size * count) f.bytes.resize(f.at + size * count);
        std::memcpy(f.bytes.data() + f.at, data, size * count);
        f.at += size * count;
        return count;
    };
    stream->close = [](SDL_RWops*) { return 0; };
    const bool done = save(surface.get(), stream) == 0;
    SDL_FreeRW(stream);
    return done ? std::move(file.bytes) : std::vector<std::uint8_t>();
}

/// For each new pixel of a line the old ones it is made of, and their shares.
struct Shares {
    int first;
    std::vector<float> parts;
};
std::vector<Shares> sharesFor(int from, int to) {
    std::vector<Shares> all(static_cast<std::size_t>(to));
    const float step = static_cast<float>(from) / static_cast<float>(to), reach = std::max(1.f, step);
    for (int i = 0; i < to; ++i) {
        const float center = (static_cast<float>(i) + 0.5f) * step;
        Shares& shares = all[static_cast<std::size_t>(i)];
        shares.first = std::max(0, static_cast<int>(center - reach));
        const int end = std::min(from, static_cast<int>(std::ceil(center + reach)));
        float sum = 0;
        for (int j = shares.first; j < end; ++j) {
            const float part = std::max(0.f, 1 - std::abs(static_cast<float>(j) + 0.5f - center) / reach);
            shares.parts.push_back(part);
            sum += part;
        }
        for (float& part : shares.parts) part /= sum;
    }
    return all;
}

}  // namespace

std::optional<Bitmap> Bitmap::decode(std::span<const std::uint8_t> file) {
    const auto [width, height] = sizeInHead(file);
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide || width * height > mostPixels)
        return std::nullopt;
    const bool png = file[0] == 0x89;
    SDL_RWops* stream = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    Surface surface(png ? IMG_LoadPNG_RW(stream) : IMG_LoadJPG_RW(stream));
    SDL_RWclose(stream);
    if (surface && surface->format->format != SDL_PIXELFORMAT_RGBA32)
        surface.reset(SDL_ConvertSurfaceFormat(surface.get(), SDL_PIXELFORMAT_RGBA32, 0));
    if (!surface) return std::nullopt;
    Bitmap bitmap{surface->w, surface->h, {}};
    const std::size_t line = static_cast<std::size_t>(surface->w) * 4;
    bitmap.pixels.reserve(line * static_cast<std::size_t>(surface->h));
    for (int y = 0; y < surface->h; ++y) {
        const auto* row = static_cast<const std::uint8_t*>(surface->pixels) + std::ptrdiff_t{y} * surface->pitch;
        bitmap.pixels.insert(bitmap.pixels.end(), row, row + line);
    }
    return bitmap;
}

std::vector<std::uint8_t> Bitmap::png() const {
    return written(*this, [](SDL_Surface* s, SDL_RWops* stream) { return IMG_SavePNG_RW(s, stream, 0); });
}

std::vector<std::uint8_t> Bitmap::jpeg(int quality) const {
    return written(*this, [&](SDL_Surface* s, SDL_RWops* stream) { return IMG_SaveJPG_RW(s, stream, 0, quality); });
}

Bitmap Bitmap::part(int x, int y, int partWidth, int partHeight) const {
    const int left = std::clamp(x, 0, width), top = std::clamp(y, 0, height);
    Bitmap result{std::clamp(x + partWidth, left, width) - left, std::clamp(y + partHeight, top, height) - top, {}};
    const std::size_t line = static_cast<std::size_t>(result.width) * 4;
    for (int row = top; row < top + result.height; ++row) {
        const auto from = pixels.begin() + (static_cast<std::ptrdiff_t>(row) * width + left) * 4;
        result.pixels.insert(result.pixels.end(), from, from + static_cast<std::ptrdiff_t>(line));
    }
    return result;
}

Bitmap Bitmap::turned(int quarters) const {
    quarters = ((quarters % 4) + 4) % 4;
    Bitmap result = *this;
    if (quarters % 2) std::swap(result.width, result.height);
    for (int y = 0; quarters && y < height; ++y)
        for (int x = 0; x < width; ++x) {
            const int toX = quarters == 1 ? height - 1 - y : quarters == 2 ? width - 1 - x : y;
            const int toY = quarters == 1 ? x : quarters == 2 ? height - 1 - y : width - 1 - x;
            std::memcpy(result.at(toX, toY), const_cast<Bitmap*>(this)->at(x, y), 4);
        }
    return result;
}

Bitmap Bitmap::scaled(int newWidth, int newHeight) const {
    Bitmap result{std::max(0, newWidth), std::max(0, newHeight), {}};
    result.pixels.resize(static_cast<std::size_t>(result.width) * static_cast<std::size_t>(result.height) * 4);
    if (pixels.empty() || result.pixels.empty()) return result;
    // First the lines, then the columns; colours count by their alpha, so that what is invisible does not shine
    // through.
    const auto across = sharesFor(width, result.width), down = sharesFor(height, result.height);
    std::vector<Vec4> narrow(static_cast<std::size_t>(result.width) * static_cast<std::size_t>(height));
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < result.width; ++x) {
            const Shares& shares = across[static_cast<std::size_t>(x)];
            const std::uint8_t* from = &pixels[(static_cast<std::size_t>(y) * width + shares.first) * 4];
            Vec4 sum(0);
            for (const float part : shares.parts) {
                const float alpha = static_cast<float>(from[3]) * part;
                sum += Vec4(from[0] * alpha, from[1] * alpha, from[2] * alpha, alpha);
                from += 4;
            }
            narrow[static_cast<std::size_t>(y) * result.width + x] = sum;
        }
    for (int y = 0; y < result.height; ++y)
        for (int x = 0; x < result.width; ++x) {
            const Shares& shares = down[static_cast<std::size_t>(y)];
            Vec4 sum(0);
            std::size_t from = static_cast<std::size_t>(shares.first) * result.width + x;
            for (const float part : shares.parts) {
                sum += narrow[from] * part;
                from += static_cast<std::size_t>(result.width);
            }
            std::uint8_t* to = result.at(x, y);
            for (int i = 0; i < 3; ++i)
                to[i] = static_cast<std::uint8_t>(sum.a > 0 ? std::min(255.f, sum[i] / sum.a + 0.5f) : 0);
            to[3] = static_cast<std::uint8_t>(std::min(255.f, sum.a + 0.5f));
        }
    return result;
}

}  // namespace engine
