#include <png.h>
#include <turbojpeg.h>

#include "engine/Sprite.h"

namespace engine {
namespace {

/// Whether an image of this size may be read. One that is made smaller afterwards may have up to `mostPixels`; one that
/// is shown as it is has a fixed limit.
bool fits(std::int64_t width, std::int64_t height, bool shrinks, std::int64_t mostPixels) {
    return shrinks ? width * height <= mostPixels : std::max(width, height) <= 8192 && width * height <= 8 << 20;
}

/// Divides the limit of pixels for images that have to be unpacked whole before they can be made smaller.
constexpr std::int64_t unpackedWhole = 4;

Bitmap room(std::int64_t width, std::int64_t height) {
    return {static_cast<int>(width), static_cast<int>(height),
            std::vector<std::uint8_t>(static_cast<std::size_t>(width * height * 4))};
}

/// The state of reading a PNG line by line.
struct Lines {
    bool shrinks;
    std::int64_t mostPixels;
    Bitmap bitmap{};
    int passes = 0;  // how often the file goes over the image: more than once if it is interlaced
    bool last = false;
};
Lines& linesOf(png_structp reader) {
    return *static_cast<Lines*>(png_get_progressive_ptr(reader));
}

void onPngHeader(png_structp reader, png_infop info) {
    Lines& lines = linesOf(reader);
    const png_uint_32 width = png_get_image_width(reader, info), height = png_get_image_height(reader, info);
    if (!fits(width, height, lines.shrinks, lines.mostPixels)) png_error(reader, "too large");
    png_set_alpha_mode(reader, PNG_ALPHA_PNG, PNG_DEFAULT_sRGB);
    png_set_expand(reader);
    png_set_scale_16(reader);
    png_set_gray_to_rgb(reader);
    png_set_add_alpha(reader, 255, PNG_FILLER_AFTER);
    lines.passes = png_set_interlace_handling(reader);
    png_read_update_info(reader, info);
    lines.bitmap = room(width, height);
}

void onPngLine(png_structp reader, png_bytep line, png_uint_32 row, int pass) {
    Lines& lines = linesOf(reader);
    png_progressive_combine_row(reader, lines.bitmap.at(0, static_cast<int>(row)), line);
    lines.last = pass + 1 == lines.passes && static_cast<int>(row) + 1 == lines.bitmap.height;
}

/// libpng's progressive reader unpacks nothing behind the last line, where a small file may hide gigabytes.
std::optional<Bitmap> readPng(std::span<const std::uint8_t> file, int side, std::int64_t mostPixels) {
    constexpr std::int64_t most = 32 << 20;
    constexpr png_byte light[] = "gAMA\0sRGB";
    Lines lines{side > 0, std::min(most, mostPixels / unpackedWhole)};
    png_structp reader = png_create_read_struct(
        PNG_LIBPNG_VER_STRING, nullptr, [](png_structp reader, png_const_charp) { png_longjmp(reader, 1); },
        [](png_structp, png_const_charp) {});
    png_infop info = png_create_info_struct(reader);
    if (setjmp(png_jmpbuf(reader)) == 0) {
        png_set_keep_unknown_chunks(reader, PNG_HANDLE_CHUNK_NEVER, nullptr, -1);
        png_set_keep_unknown_chunks(reader, PNG_HANDLE_CHUNK_AS_DEFAULT, light, 2);
        png_set_progressive_read_fn(reader, &lines, onPngHeader, onPngLine, nullptr);
        png_process_data(reader, info, const_cast<png_bytep>(file.data()), file.size());
    }
    png_destroy_read_struct(&reader, &info, nullptr);
    return lines.last ? std::optional(std::move(lines.bitmap)) : std::nullopt;
}

/// Returns the orientation that the camera has written into a segment of a JPEG, as Exif numbers it. 1 is upright, also
/// if the segment names none; 0 means that the segment is no Exif data.
std::size_t heldAs(std::span<const std::uint8_t> part) {
    constexpr std::string_view name("Exif\0\0", 6);
    if (part.size() <= name.size() || !std::equal(name.begin(), name.end(), part.begin())) return 0;
    part = part.subspan(name.size());
    const auto number = [part](std::size_t at, std::size_t bytes) {
        std::size_t value = 0;
        for (std::size_t i = 0; i < bytes; ++i) {
            const std::size_t place = at + (part[0] == 'I' ? bytes - 1 - i : i);
            value = value << 8 | (place < part.size() ? part[place] : 0);
        }
        return value;
    };
    const std::size_t list = number(4, 4);
    for (std::size_t i = 0; i < number(list, 2); ++i)
        if (const std::size_t entry = list + 2 + 12 * i; number(entry, 2) == 0x112)
            return std::max<std::size_t>(1, number(entry + 8, 2));
    return 1;
}

/// The facts that a JPEG's segments give before it is unpacked.
struct JpegParts {
    /// The number of scans. Each goes over all pixels and costs the same time, however little it says.
    std::int64_t scans = 0;
    /// Whether a scan has only a part of each pixel's data. Then everything is unpacked before the first pixel is
    /// known.
    bool inLayers = false;
    /// Whether it is arithmetically coded. No camera writes that, and two thousand bytes of it can take seconds to
    /// unpack.
    bool arithmetic = false;
    /// The orientation from the first Exif segment (see heldAs()); 0 without one. Further segments aren't read, since
    /// each may take a while.
    std::size_t held = 0;
};
JpegParts partsOf(std::span<const std::uint8_t> file) {
    JpegParts parts;
    const auto byte = [file](std::size_t at) { return at < file.size() ? file[at] : 0; };
    int colours = 0;
    for (std::size_t at = 1; at < file.size(); ++at) {
        const int kind = file[at];
        // Inside the pixel data 0xff is followed by 0, or by a marker without a length.
        if (file[at - 1] != 0xff || kind < 0xc0 || kind == 0xff || (kind >= 0xd0 && kind <= 0xd8)) continue;
        if (kind == 0xd9) break;
        if (kind == 0xc0 || (kind > 0xc0 && kind < 0xd0 && kind % 4)) {
            colours = byte(at + 8);
            parts.inLayers |= kind % 4 == 2;
            parts.arithmetic |= kind > 0xc8;
        } else if (kind == 0xda) {
            ++parts.scans;
            parts.inLayers |= byte(at + 3) < colours;
        } else if (kind == 0xe1 && !parts.held) {
            parts.held = heldAs(file.subspan(std::min(at + 3, file.size())));
        }
        at += static_cast<std::size_t>(byte(at + 1) << 8 | byte(at + 2)) + 1;
    }
    return parts;
}

/// Turns and mirrors an image so that it stands upright. `held` is its Exif orientation.
Bitmap upright(Bitmap bitmap, std::size_t held) {
    struct Way {
        int turns;
        bool mirrored;
    };
    constexpr Way ways[] = {{}, {}, {0, true}, {2, false}, {2, true}, {1, true}, {1, false}, {3, true}, {3, false}};
    const Way way = held < std::size(ways) ? ways[held] : Way{};
    if (way.turns) bitmap = bitmap.turned(way.turns);
    for (int y = 0; way.mirrored && y < bitmap.height; ++y)
        for (int x = 0; x < bitmap.width / 2; ++x)
            std::swap_ranges(bitmap.at(x, y), bitmap.at(x, y) + 4, bitmap.at(bitmap.width - 1 - x, y));
    return bitmap;
}

using Jpeg = std::unique_ptr<void, decltype(&tjDestroy)>;

/// With `side` above 0, reads the image at 1/8, 2/8, ... of its size: the smallest whose longer side has at least
/// `side` pixels, or else its full size.
std::optional<Bitmap> readJpeg(std::span<const std::uint8_t> file, int side, std::int64_t mostPixels) {
    const Jpeg reader(tjInitDecompress(), &tjDestroy);
    int width = 0, height = 0, samples = 0, colours = 0;
    constexpr std::int64_t mostScans = 24;  // for an image of `mostPixels`; progressive files have 18
    const JpegParts parts = partsOf(file);
    if (parts.inLayers) mostPixels /= unpackedWhole;
    if (parts.arithmetic ||
        tjDecompressHeader3(reader.get(), file.data(), file.size(), &width, &height, &samples, &colours) != 0 ||
        !fits(width, height, side > 0, mostPixels) || parts.scans * width * height > mostScans * mostPixels)
        return std::nullopt;
    tjscalingfactor eighths{side > 0 ? 1 : 8, 8};
    while (eighths.num < 8 && TJSCALED(std::max(width, height), eighths) < side) ++eighths.num;
    Bitmap bitmap = room(TJSCALED(width, eighths), TJSCALED(height, eighths));
    const bool inks = colours == TJCS_CMYK || colours == TJCS_YCCK;
    if (tjDecompress2(reader.get(), file.data(), file.size(), bitmap.pixels.data(), bitmap.width, 0, bitmap.height,
                      inks ? TJPF_CMYK : TJPF_RGBA, TJFLAG_LIMITSCANS) != 0 &&
        tjGetErrorCode(reader.get()) == TJERR_FATAL)
        return std::nullopt;
    for (std::size_t i = 0; inks && i < bitmap.pixels.size(); i += 4) {
        std::uint8_t* pixel = &bitmap.pixels[i];
        for (int ink = 0; ink < 3; ++ink) pixel[ink] = static_cast<std::uint8_t>(pixel[ink] * pixel[3] / 255);
        pixel[3] = 255;
    }
    return upright(std::move(bitmap), parts.held);
}

/// Which old pixels of a line a new one is made of, and the share of each.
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

std::optional<Bitmap> Bitmap::decode(std::span<const std::uint8_t> file, int side, std::int64_t mostPixels) {
    if (file.empty()) return std::nullopt;
    std::optional<Bitmap> bitmap = file[0] == 0xff ? readJpeg(file, side, mostPixels) : readPng(file, side, mostPixels);
    const int longer = bitmap ? std::max(bitmap->width, bitmap->height) : 0;
    if (side > 0 && longer > side)
        return bitmap->scaled(std::max(1, bitmap->width * side / longer), std::max(1, bitmap->height * side / longer));
    return bitmap;
}

std::vector<std::uint8_t> Bitmap::png() const {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = static_cast<png_uint_32>(width);
    image.height = static_cast<png_uint_32>(height);
    image.format = PNG_FORMAT_RGBA;
    if (pixels.empty()) return {};
    std::vector<std::uint8_t> file(PNG_IMAGE_PNG_SIZE_MAX(image));
    png_alloc_size_t size = file.size();
    const bool done = png_image_write_to_memory(&image, file.data(), &size, 0, pixels.data(), 0, nullptr);
    file.resize(done ? size : 0);
    return file;
}

std::vector<std::uint8_t> Bitmap::jpeg(int quality) const {
    const Jpeg writer(tjInitCompress(), &tjDestroy);
    unsigned char* bytes = nullptr;
    unsigned long size = 0;
    const bool done = tjCompress2(writer.get(), pixels.data(), width, 0, height, TJPF_RGBA, &bytes, &size, TJSAMP_420,
                                  quality, 0) == 0;
    std::vector<std::uint8_t> file(bytes, bytes + (done ? size : 0));
    tjFree(bytes);
    return file;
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
    // Lines first, then columns. Colours are weighted by their alpha, so that invisible pixels don't shine through.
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
