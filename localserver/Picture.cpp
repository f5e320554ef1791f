/*
 * Draws portraits and landscapes as PNG files from nothing but a number; chance comes from a
 * generator seeded with that number or, for portraits, with the person's id inside it. Shapes are
 * closed outlines in units of their own, built from corners, ovals or path text and joined with
 * `+`. A Painting scales them to pixels and lays each fill over what is already there, so the
 * order of the calls decides what hides what. Look turns a person's id, gender and age into
 * features, which the functions from `dress` to `hat` then paint. `png` comes last and turns the
 * pixels into a file.
 */
#include "localserver/Picture.h"

#include <png.h>
#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <cstdint>
#include <random>
#include <string_view>
#include <utility>
#include <vector>

namespace localserver::picture {

namespace {

// Red, green and blue as plain ints, so that differences between two colours can be negative while
// they are mixed.
struct Color {
    std::array<int, 3> parts{};

    // Not explicit, so that 0xRRGGBB literals can stand wherever a colour is wanted. The red part
    // isn't masked: nothing may be set above the lowest 24 bits.
    constexpr Color(int rgb) : parts{rgb >> 16, rgb >> 8 & 255, rgb & 255} {}
    // A share of 0 keeps this colour and 1 gives the other. Going from 0 to 255 with a share of
    // 0.25 adds lround(63.75), which is 64.
    Color mix(const Color& other, double share) const {
        Color mixed = *this;
        for (std::size_t i = 0; i < parts.size(); ++i)
            mixed.parts[i] += static_cast<int>(std::lround((other.parts[i] - parts[i]) * share));
        return mixed;
    }
};

constexpr Color white = 0xFFFFFF, ink = 0x241A1E;

struct Point {
    double x = 0, y = 0;
};

/// An outline of straight lines. Joined shapes cover each other; a part that runs the other way round is a hole.
struct Shape {
    // Each line has a direction, from first to second, and `fill` counts by it. The lines of an
    // outline must close, but their order in the list doesn't matter.
    std::vector<std::pair<Point, Point>> lines;

    Shape operator+(const Shape& other) const {
        Shape joined = *this;
        joined.lines.insert(joined.lines.end(), other.lines.begin(), other.lines.end());
        return joined;
    }
};

Shape around(const std::vector<Point>& corners) {
    // The modulo leads the last corner back to the first, so outlines are closed without repeating
    // a corner. No corners give an empty shape, which paints nothing.
    Shape shape;
    for (std::size_t i = 0; i < corners.size(); ++i)
        shape.lines.emplace_back(corners[i], corners[(i + 1) % corners.size()]);
    return shape;
}

Shape oval(double x, double y, double radiusX, double radiusY) {
    std::vector<Point> corners;
    // 0.1570796 is a fortieth of a full turn. As y grows downwards, the corners run clockwise on
    // the screen, and the path texts for solid parts have to run the same way if they are to be
    // joined with ovals.
    for (int i = 0; i < 40; ++i)
        corners.push_back({x + radiusX * std::cos(i * 0.1570796), y + radiusY * std::sin(i * 0.1570796)});
    return around(corners);
}

Shape ring(double x, double y, double radiusX, double radiusY, double width) {
    Shape hole = oval(x, y, radiusX - width, radiusY - width);
    // Turning every line round makes the inner oval count against the outer one: inside the hole
    // +1 and -1 add up to 0, which `fill` leaves unpainted.
    for (auto& [from, to] : hole.lines) std::swap(from, to);
    return oval(x, y, radiusX, radiusY) + hole;
}

/// Reads a path as SVG files write it. Only "M", "L" and "C" are known: "M100 46C126 46 138 64 138 90L100 142".
Shape path(std::string_view text) {
    Shape shape;
    // `corners` is the outline so far, `ahead` holds the points read since the last finished line
    // or curve.
    std::vector<Point> corners, ahead;
    char kind = 'M';
    for (const char *at = text.data(), *end = at + text.size(); at != end;) {
        // Letters sort after digits, signs, dots and spaces in ASCII, so one comparison tells a
        // command from a number.
        if (*at == ' ') {
            ++at;
        } else if (*at >= 'A') {
            // A command stays in force until the next letter, so "L" or "C" can be followed by
            // several sets of points.
            kind = *at++;
            // A new "M" closes the outline before it. At the very first one there are no corners
            // yet, and an empty shape is added.
            if (kind == 'M') shape = shape + around(std::exchange(corners, {}));
        } else {
            Point& next = ahead.emplace_back();
            // `from_chars` stops at the first character that isn't part of the number. The `at +
            // 1` skips exactly one separator, so x and y must have a single character between
            // them.
            at = std::from_chars(at, end, next.x).ptr;
            at = std::from_chars(at + 1, end, next.y).ptr;
            // A curve needs three points: two that pull it and its end. Until all three are there,
            // go on reading.
            if (kind == 'C' && ahead.size() < 3) continue;
            if (kind == 'C') {
                // The curve starts where the outline has got to, so a "C" must have a point before
                // it.
                const Point from = corners.back();
                // Eleven points in between, and the end added below, make twelve straight pieces
                // of a cubic Bézier curve. Halfway, at t = 0.5, the four points weigh 1/8, 3/8,
                // 3/8 and 1/8.
                for (int i = 1; i < 12; ++i) {
                    const double t = i / 12.0, u = 1 - t;
                    const auto along = [&](double Point::*side) {
                        return u * u * u * from.*side + 3 * u * u * t * ahead[0].*side +
                               3 * u * t * t * ahead[1].*side + t * t * t * ahead[2].*side;
                    };
                    corners.push_back({along(&Point::x), along(&Point::y)});
                }
            }
            corners.push_back(ahead.back());
            ahead.clear();
        }
    }
    return shape + around(corners);
}

/// Adds the mirror image of a shape, on the other side of a face.
Shape both(Shape shape) {
    // The count is taken first, because the loop appends to the list it reads.
    for (std::size_t i = 0, count = shape.lines.size(); i < count; ++i) {
        // A copy, not a reference: `push_back` may move the lines elsewhere in memory.
        const auto [from, to] = shape.lines[i];
        // The mirror stands at x = 100, so 138 becomes 62. Mirroring alone would reverse the
        // direction of the outline; swapping the two ends restores it, and the two halves add up
        // instead of cancelling where they overlap.
        shape.lines.push_back({{200 - to.x, to.y}, {200 - from.x, from.y}});
    }
    return shape;
}

// Many halves start and end at x = 100. Their closing lines then fall together on the mirror, and
// the gap between them has no width, so no seam shows.
Shape both(std::string_view half) {
    return both(path(half));
}

// A canvas of three bytes per pixel, row after row without gaps. It has no transparency of its
// own: each fill is mixed into the pixels at once.
class Painting {
public:
    /// `unit` is the size of one step of the shapes, in pixels.
    Painting(int width, int height, double unit)
        : width_(width), height_(height), unit_(unit), pixels_(static_cast<std::size_t>(width * height * 3)) {}

    /// Fills everything with a gradient, from `top` at the upper edge to `low`, which is reached at two thirds of the
    /// height.
    void sky(const Color& top, const Color& low) {
        auto pixel = pixels_.begin();
        for (int y = 0; y < height_; ++y) {
            // With a height of 200, row 100 gets a share of 0.75, and from row 134 on the share is
            // held at 1.
            const Color color = top.mix(low, std::min(1.0, 1.5 * y / height_));
            for (int x = 0; x < width_; ++x) pixel = std::copy(color.parts.begin(), color.parts.end(), pixel);
        }
    }

    /// Touches no more than the shape's own rows and columns.
    void fill(const Shape& shape, const Color& color, double cover = 1) {
        constexpr int parts = 4;  // measured lines in each row of pixels
        // Starting the wrong way round leaves the loop over the rows empty for a shape without
        // lines. Looking only at `from` is enough, as outlines are closed and each corner starts a
        // line.
        double top = height_, bottom = 0;
        for (const auto& [from, to] : shape.lines) {
            top = std::min(top, from.y * unit_);
            bottom = std::max(bottom, from.y * unit_);
        }
        std::vector<std::pair<double, int>> edges;
        // Rows above or below the canvas are skipped here; columns are clamped further down.
        for (int y = std::max(0, static_cast<int>(top)); y < std::min<double>(height_, bottom); ++y) {
            int first = width_, last = 0;
            for (int part = 0; part < parts; ++part) {
                // The four measured lines lie at 0.125, 0.375, 0.625 and 0.875 of the row,
                // converted back to the units of the shape.
                const double level = (y + (part + 0.5) / parts) / unit_;
                edges.clear();
                // Only lines with one end on each side of the level count. Level lines never do,
                // which rules out a division by zero, and a corner lying exactly on the level
                // isn't counted twice where an outline passes through it.
                for (const auto& [from, to] : shape.lines)
                    if ((from.y <= level) != (to.y <= level))
                        edges.emplace_back((from.x + (level - from.y) * (to.x - from.x) / (to.y - from.y)) * unit_,
                                           from.y < to.y ? 1 : -1);
                std::sort(edges.begin(), edges.end());
                // Counts the outlines around the current spot: +1 for a line that runs down, -1
                // for one that runs up. Anything but 0 is inside, so overlapping parts merge
                // instead of cutting holes.
                int depth = 0;
                for (std::size_t i = 0; i + 1 < edges.size(); ++i) {
                    depth += edges[i].second;
                    if (!depth) continue;
                    const double left = std::clamp<double>(edges[i].first, 0, width_);
                    const double right = std::clamp<double>(edges[i + 1].first, 0, width_);
                    first = std::min(first, static_cast<int>(left));
                    last = std::max(last, static_cast<int>(std::ceil(right)));
                    // Whole pixels from `begin` up to `end` count 1, then both ends are corrected.
                    // From 2.25 to 5.5, pixel 2 gets 0.75, pixels 3 and 4 get 1 and pixel 5 gets
                    // 0.5. It also works inside one pixel: 3.2 to 3.7 gives -0.2 + 0.7 = 0.5.
                    const int begin = static_cast<int>(left), end = static_cast<int>(right);
                    for (int x = begin; x < end; ++x) covered_[x] += 1;
                    covered_[begin] -= left - begin;
                    covered_[end] += right - end;
                }
            }
            // The exchange sets the sums back to 0 for the next row and the next shape. Everything
            // touched lies between `first` and `last`, so nothing is left behind.
            for (int x = first; x < last; ++x) blend(x, y, color, std::exchange(covered_[x], 0) / parts * cover);
        }
    }

    std::string png() const {
        // The simplified interface of libpng: the version must be set before the structure is
        // used, and the flag prefers speed to a small file.
        png_image image{};
        image.version = PNG_IMAGE_VERSION;
        image.width = static_cast<png_uint_32>(width_);
        image.height = static_cast<png_uint_32>(height_);
        image.format = PNG_FORMAT_RGB;
        image.flags = PNG_IMAGE_FLAG_FAST;
        // Kept for the next picture: the longest possible file is twenty times what a picture takes, and allocating it
        // takes as long as the drawing.
        thread_local std::vector<char> file;
        // The buffer only grows. Shrinking it would mean filling the space with zeros again for
        // the next larger picture. Being local to the thread, it needs no lock.
        file.resize(std::max<std::size_t>(file.size(), PNG_IMAGE_PNG_SIZE_MAX(image)));
        // Goes in as the space available and comes back as the length of the file, so only the
        // bytes written are copied into the result. The row stride of 0 tells libpng that the rows
        // follow each other without gaps.
        png_alloc_size_t size = file.size();
        png_image_write_to_memory(&image, file.data(), &size, 0, pixels_.data(), 0, nullptr);
        return {file.data(), size};
    }

private:
    void blend(int x, int y, const Color& color, double share) {
        std::uint8_t* pixel = &pixels_[static_cast<std::size_t>((y * width_ + x) * 3)];
        // Weights run from 0 to 256, so that the division is a shift and full cover gives exactly
        // the new colour. Mixing 100 and 200 half and half: (12800 + 25600 + 128) >> 8 = 150.
        const int weight = static_cast<int>(share * 256 + 0.5);
        for (const int part : color.parts) {
            *pixel = static_cast<std::uint8_t>((*pixel * (256 - weight) + part * weight + 128) >> 8);
            ++pixel;
        }
    }

    // The width must be declared before `covered_`, whose size is computed from it during
    // construction.
    int width_, height_;
    double unit_;
    std::vector<std::uint8_t> pixels_;
    /// How much of each pixel in the current row a shape covers, summed over the row's parts. One more than the width,
    /// for shapes that reach the right edge.
    std::vector<double> covered_ = std::vector<double>(static_cast<std::size_t>(width_) + 1);
};

// Faces are drawn on a square of 200 by 200; clients show the circle inside it.

/// Locks along an arc of an oval, from one angle to another.
Shape curls(double x, double y, double radiusX, double radiusY, double lock, double from = 0, double to = 6.28) {
    // The oval itself fills the middle, which the locks along its edge would leave open.
    Shape shape = oval(x, y, radiusX, radiusY);
    // The centres lie about one and a half lock radii apart, so neighbours overlap. For a radius
    // of 46 and locks of 13 the step is 0.42, which puts 15 locks around the whole oval.
    for (double angle = from; angle < to; angle += lock * 1.5 / radiusX)
        shape = shape + oval(x + radiusX * std::cos(angle), y + radiusY * std::sin(angle), lock, lock);
    return shape;
}

// `behind` is painted before neck, clothes and face, `before` after them. Either may be empty.
struct Hair {
    Shape behind, before;
    bool high = false;  // no hat fits over it
};

// The lists are built at the first call and then shared, so callers get a reference that stays
// valid. A style is picked modulo the length of its list: adding or removing one gives many people
// other hair.
const std::vector<Hair>& hairOf(int gender) {
    static const Shape sweep = path(
        "M61 96C55 58 72 33 103 33C134 33 145 60 139 96C137 84 133 74 125 66C108 77 84 79 71 70C65 79 63 87 61 96");
    static const Shape side = path(
        "M62 90C57 52 74 31 105 31C134 31 144 54 138 90C135 82 134 74 130 67C113 70 93 66 81 56C74 64 66 74 62 90");
    static const Shape parting = both("M100 36C132 35 146 62 139 102C136 84 122 68 100 53");
    static const Shape cut = both("M100 35C130 34 144 54 138 92C136 84 135 75 129 67C120 61 110 62 100 62");
    // A chain of overlapping ovals on one side; `both` makes it a pair further down.
    static const Shape braid =
        oval(148, 124, 9, 10) + oval(151, 139, 9, 10) + oval(153, 154, 8, 10) + oval(154, 168, 6, 9);
    static const std::vector<Hair> women = {
        {both("M100 30C142 30 151 62 149 98C148 130 153 152 163 180L100 180"), parting},
        {both("M100 30C144 30 153 66 151 106C150 126 148 138 136 141L100 141"),
         both("M100 33C126 33 147 56 139 102C138 92 137 85 135 79C123 82 112 83 100 83")},
        {path("M126 42C158 36 176 66 167 98C162 118 168 132 176 142C154 144 143 122 145 98C146 80 140 66 126 60"),
         sweep},
        {oval(100, 27, 18, 16), both("M100 34C132 34 145 60 138 94C134 78 122 62 100 56"), true},
        {curls(100, 80, 46, 44, 13), both("M100 42C128 42 140 62 138 88C128 76 116 66 100 64"), true},
        {both("M100 30C140 28 156 60 150 84C162 100 148 112 157 128C162 148 146 156 134 152L100 152"), sweep},
        {both(path("M100 30C142 30 150 62 149 96C149 110 144 116 140 120L100 120") + braid), parting},
    };
    // Angles from 2.9 to 6.6 in the curls cover the upper half of the oval and a little more,
    // because a negative sine points up here.
    static const std::vector<Hair> men = {
        {{}, cut},
        {{}, side},
        {{}, curls(100, 50, 30, 12, 11, 2.9, 6.6) + cut, true},
        {{},
         path("M63 88C59 62 65 48 76 44C82 28 118 20 135 39C143 50 141 70 137 88C135 76 133 69 129 63C112 59 92 62 72 "
              "62C68 70 65 77 63 88"),
         true},
        {{}, both("M139 96C149 76 141 56 127 51C133 64 132 80 133 96")},
    };
    static const std::vector<Hair> anybody = {
        {{}, sweep},
        men[0],
        men[1],
        men[2],
        {both("M100 32C138 32 147 60 147 94C147 116 144 126 134 130L100 130"), side}};
    return gender == 1 ? men : gender == 2 ? women : anybody;
}

/// The features of a face. Every face draws the same random numbers, whatever its gender and age, so that a change in
/// the profile leaves the rest of the face as it is.
struct Look {
    // The generator is seeded with the person's id alone. The standard fixes the sequence of
    // `mt19937`, but not the results of its distributions, hence the plain remainder in `upTo`.
    Look(int face, int gender, int age) : gender(gender), age(age), dice(static_cast<unsigned>(face)) {}
    unsigned upTo(unsigned count) { return static_cast<unsigned>(dice() % count); }

    static constexpr Color skins[] = {0xFBDCC4, 0xF6CBA6, 0xEDB98D, 0xD79C6C, 0xB07848, 0x85532F, 0x5F3A24};
    static constexpr Color hairs[] = {0x231815, 0x33211A, 0x4A2E1F, 0x6E4426, 0x9A6234, 0xB4522A, 0xD9A24C, 0xE8C57A};
    static constexpr Color cloths[] = {0x8E2F3C, 0x2B7C90, 0x2D4C80, 0x5B3E8C, 0x1F6B50, 0x30313F, 0xE8E2D4};

    bool isMan() const { return gender == 1; }
    bool isWoman() const { return gender == 2; }

    // From here on the order of the members is part of the result: they are initialised from top
    // to bottom, and each draw takes the next number. A new draw belongs at the end, as anywhere
    // else it would change all features after it.
    int gender, age;
    std::mt19937 dice;
    unsigned tone = upTo(std::size(skins));
    bool dark = tone > 3;
    Color skin = skins[tone], shadow = skin.mix(0x4A1810, 0.25);
    // One draw in every case, whatever the tone. 24 can be divided by 2, 3 and 8, so each colour
    // in reach is equally likely.
    Color young = hairs[upTo(24) % (tone > 4 ? 2 : dark ? 3 : std::size(hairs))];  // darker than the skin
    // Hair turns grey at an age between 48 and 69, depending on the draw, which is made for the
    // young as well. It is mixed from `young`, so the original colour still shows through.
    Color hair = age < 48 + static_cast<int>(upTo(22)) ? young : young.mix(0xD5D3D0, age > 66 ? 0.95 : 0.65);
    Color cloth = cloths[upTo(std::size(cloths))], hat = cloths[upTo(std::size(cloths))];
    // The ranges set how common things are: `glasses` counts below 3 of 12, `headgear` below 3 of
    // 20, and half of the values of `beard` mean none.
    unsigned style = upTo(1000), beard = upTo(8), eyes = upTo(5), mouth = upTo(4), glasses = upTo(12),
             headgear = upTo(20), clothes = upTo(6), jewel = upTo(2);
};

// The garment itself comes first and is the same for all; the cases only add to it. It must follow
// the neck, whose lower end it covers.
void dress(Painting& painting, const Look& look) {
    const Color light = look.cloth.mix(white, 0.8), dark = look.cloth.mix(ink, 0.35), gold = 0xF2C14E;
    painting.fill(both("M100 166C110 166 116 160 118 153C150 160 178 168 192 200L100 200"), look.cloth);
    switch (look.clothes) {
        case 0:  // a jacket, with a tie for men
            painting.fill(both("M100 166C110 166 116 160 118 153L122 154L100 200"), light.mix(white, 0.6));
            painting.fill(both("M118 153L126 151L128 170L100 200L100 197L112 172"), dark);
            // `jewel` is free for this, as earrings are only for women: it chooses between a bow
            // tie and a long one.
            if (look.isMan())
                painting.fill(
                    both(look.jewel ? "M100 173L114 166L114 182L100 176" : "M100 168L106 171L104 178L109 200L100 200"),
                    0x2A2630);
            break;
        case 1:  // stripes
            // Two stripes in one path. On the palest cloth, the only one with more than 200 of
            // red, a light stripe would hardly show, so it gets a blue one.
            painting.fill(both("M100 176L166 176L174 182L100 182M100 189L182 189L187 195L100 195"),
                          look.cloth.parts[0] > 200 ? Color(0x2D4C80) : light);
            break;
        case 2:  // a high collar
            painting.fill(both("M100 146L119 143C122 152 122 158 121 164C114 169 107 170 100 170"),
                          look.cloth.mix(white, 0.14));
            break;
        case 3:  // a shirt
            painting.fill(both("M100 170L117 149L126 154L120 176"), look.cloth.mix(white, 0.3));
            painting.fill(oval(100, 180, 2, 2) + oval(100, 192, 2, 2), dark);
            break;
        case 4:  // a hood
            painting.fill(both("M100 180C118 178 128 166 124 148C136 150 142 156 142 163C138 180 118 190 100 190"),
                          dark);
            painting.fill(both("M109 184L112 184L113 200L110 200"), light);
            break;
        // Nothing is added here for anybody but women, who get a necklace with a pendant.
        default:
            if (look.isWoman())
                painting.fill(
                    both("M100 178C112 176 119 166 121 154L123 155C121 168 113 179 100 181") + oval(100, 183, 4, 5),
                    gold);
    }
}

// Ears come first, so that the head covers their inner halves; cheeks, wrinkles and eyes follow on
// top of the skin.
void face(Painting& painting, const Look& look) {
    painting.fill(both(oval(138, 97, 8, 12)), look.skin.mix(look.shadow, 0.4));
    painting.fill(both("M100 44C127 44 138 64 138 90C138 118 120 143 100 143"), look.skin);
    painting.fill(both(oval(124, 111, 8, 6)), 0xE8604F, look.dark ? 0.12 : 0.22);
    // An unknown age is 0 and gets no wrinkles. Each one is a thin closed outline that runs out
    // and comes back slightly shifted.
    if (look.age > 55)
        painting.fill(
            both("M118 109C122 113 124 118 123 123C121 118 119 114 116 110"
                 "M128 87C132 86 134 84 135 82C134 87 131 89 128 88M100 71C108 70 114 71 119 73C113 72 107 72 100 73"),
            look.shadow, 0.8);
    painting.fill(both(look.isWoman() ? "M106 82C112 76 121 76 127 82C120 79 113 79 106 82"
                                      : "M105 83C110 75 121 74 128 81C120 78 112 79 105 83"),
                  look.hair.mix(ink, 0.35));
    // 0 means laughing, so the open eyes are 1 to 4 and `eyes - 1` stays within the four irises.
    if (look.eyes) {
        static constexpr Color irises[] = {0x3B2418, 0x3B2418, 0x41637F, 0x4D6B45};
        painting.fill(both(oval(116, 95, 7, 6)), white);
        painting.fill(both(oval(115.5, 95, 4.6, 5.2)), irises[look.dark ? 0 : look.eyes - 1]);
        // Not mirrored: both glints sit 2 units to the right of the middle of their iris, as if
        // the light came from one side.
        painting.fill(oval(117.5, 93, 1.5, 1.6) + oval(86.5, 93, 1.5, 1.6), white);
        painting.fill(both("M107.5 95C109 86 122 86 125 94C120 90 112 90 107.5 95"), ink);
    } else {
        painting.fill(both("M107 97C110 88 122 88 125 97C120 93 112 93 107 97"), ink);  // laughing
    }
    // Laughing eyes lie a little lower, so their lashes need a path of their own.
    if (look.isWoman()) painting.fill(both(look.eyes ? "M121 89L129 87L125 95" : "M121 92L130 91L125 98"), ink);
    painting.fill(both("M100 106C103 106 104 108 106 109C105 113 102 114 100 114"), look.shadow);
}

void beard(Painting& painting, const Look& look) {
    const Shape chin = both("M100 131C105 131 109 130 111 133C112 146 107 151 100 151");
    const Shape moustache = both("M100 114C106 112 114 114 120 121C113 122 106 121 100 119");
    // 0 is a full beard. 1 is the same outline with a cover of 0.3, which lets the skin show
    // through as stubble.
    if (look.beard < 2)
        painting.fill(both("M138 90C141 124 124 151 100 151L100 113C108 112 115 113 120 117C127 112 131 104 132 90"),
                      look.hair, look.beard ? 0.3 : 1);
    if (look.beard == 2) painting.fill(chin + moustache, look.hair);
    if (look.beard == 3) painting.fill(moustache, look.hair);
}

// Painted after the beard, so that the mouth isn't hidden by it.
void smile(Painting& painting, const Look& look) {
    if (look.mouth == 0) {
        painting.fill(both("M100 120C107 120 113 119 118 117C117 129 109 135 100 135"), 0x7C1C28);
        painting.fill(both("M100 121C106 121 111 120 116 119C114 125 107 126 100 126"), white);
        return;
    }
    // Dark skin gets lips lighter than itself and light skin darker ones, to keep them visible on
    // both.
    const Color lips =
        look.isWoman() ? look.skin.mix(0xB3202E, 0.75) : look.skin.mix(look.dark ? 0xE58E7E : 0x7A2E1E, 0.55);
    // The last shape isn't mirrored, which makes a crooked smile.
    painting.fill(look.mouth == 1   ? both("M100 124C107 124 112 121 116 117C115 126 108 131 100 131")
                  : look.mouth == 2 ? both("M100 123C106 123 110 121 113 119C111 125 106 128 100 128")
                                    : path("M88 122C97 125 108 123 115 116C113 126 98 131 88 122"),
                  lips);
}

// Values of `headgear` from 3 up paint nothing, so 17 of 20 people go bareheaded.
void hat(Painting& painting, const Look& look) {
    const Color dark = look.hat.mix(ink, 0.3), light = look.hat.mix(white, 0.35);
    if (look.headgear == 0) {  // a knitted one
        painting.fill(both("M100 20C134 20 146 42 143 66L100 66"), look.hat);
        painting.fill(both("M100 56L144 56C147 62 147 70 144 75L100 75") + oval(100, 18, 9, 9), light);
    } else if (look.headgear == 1) {  // with a brim
        // The brim goes first, so that the crown stands on it.
        painting.fill(oval(100, 63, 64, 9), dark);
        painting.fill(both("M100 27C112 18 132 22 136 36C140 46 142 54 142 62L100 62"), look.hat);
        painting.fill(both("M100 48L141 48L142 62L100 62"), 0xF2C14E);
    } else if (look.headgear == 2) {  // a cap
        painting.fill(both("M100 24C132 24 145 44 143 70L100 70"), look.hat);
        painting.fill(both("M100 62C124 62 142 66 150 76C136 79 118 74 100 74"), dark);
    }
}

}  // namespace

// Packs three values into one: person 7, a woman of 30, is (7 * 100 + 30) * 3 + 1 = 2191. The
// clamp keeps the age within its two digits. The id must not be negative, and with an int of 32
// bits it has to stay below about 7.1 million.
int portraitOf(int face, int gender, int age) {
    return (face * 100 + std::clamp(age, 0, 99)) * 3 + (gender == 1 || gender == 2 ? gender : 3) - 1;
}

std::string portrait(int number, int size) {
    // Undoes `portraitOf`: 2191 / 300 is 7, 2191 % 3 + 1 is 2 and 2191 / 3 % 100 is 30. Both
    // places must change together.
    const int own = number / 300;
    const Look look(own, number % 3 + 1, number / 3 % 100);
    const Hair& hair = hairOf(look.gender)[look.style % hairOf(look.gender).size()];
    // People with neighbouring ids never have the same background.
    static constexpr Color backs[] = {0x8CB562, 0x5A97CF, 0xD9705F, 0x9078CC, 0xE0AC48, 0x45A389, 0x4AA7B5};
    Color back = backs[static_cast<std::size_t>(own) % std::size(backs)];
    // Looks at the young hair colour, so the background doesn't change when somebody turns grey.
    // The replacement isn't in the list above and can't match a neighbour's colour either.
    if (back.parts == backs[4].parts && look.young.parts[0] > 200) back = 0xB8628A;  // fair hair is lost in gold

    Painting painting(size, size, size / 200.0);
    painting.sky(back.mix(white, 0.25), back);
    painting.fill(oval(100, 90, 78, 78), white, 0.16);
    // Slightly darker than the hair in front, which sets the two apart.
    painting.fill(hair.behind, look.hair.mix(ink, 0.18));
    painting.fill(both("M100 120L117 120L117 156C118 166 112 176 100 176"), look.skin);
    painting.fill(both("M100 128L117 124L117 142C114 150 108 152 100 152"), look.shadow);
    dress(painting, look);
    face(painting, look);
    // Men of unknown age may have a beard, too.
    if (look.isMan() && (!look.age || look.age > 23)) beard(painting, look);
    smile(painting, look);
    painting.fill(hair.before, look.hair);
    if (look.isWoman() && look.jewel) painting.fill(both(oval(142, 110, 3.5, 4)), 0xF2C14E);
    if (look.glasses < 3) {
        painting.fill(both(oval(117, 95, 14, 13)), white, 0.16);
        // The rings and side pieces are mirrored; the bridge lies across the middle already and is
        // added once. Joined into one shape, the parts don't darken where they overlap at soft
        // edges.
        painting.fill(both(ring(117, 95, 15.5, 14.5, 2.6) + path("M132 92L140 90L140 93L132 95")) +
                          path("M98 91C99 89 101 89 102 91L102 94C101 92 99 92 98 94"),
                      look.glasses ? 0x2A2630 : 0xB5762A);
    }
    // Comes last, as it has to cover the hair in front.
    if (!hair.high) hat(painting, look);
    return painting.png();
}

// The width always measures 320 units. The ground reaches down to 240 of them, so the height
// should be at most three quarters of the width; below that, sky would show again.
std::string landscape(int number, int width, int height) {
    struct Day {
        Color top, horizon, sun, far, near;
    };
    static constexpr Day days[] = {{0x5CA9DA, 0xFFE3C2, 0xFFFBE6, 0xB9C6B0, 0x1F6F62},
                                   {0x6A55B0, 0xFFB36B, 0xFFE08A, 0xC08F78, 0x2F3265},
                                   {0x3F8FD2, 0xF6F0D0, 0xFFF3A6, 0xDFC39A, 0x9A5523},
                                   {0x3C7FC0, 0xD8F0F4, 0xFFFFFF, 0xB7D3E6, 0x3B6E93}};
    std::mt19937 dice(static_cast<unsigned>(number));
    // Both ends are included. No expression draws twice, as C++ leaves the order of evaluation
    // open in many places and the picture could then depend on the compiler.
    const auto between = [&dice](int from, int to) { return from + static_cast<int>(dice() % (to - from + 1)); };
    const Day& day = days[dice() % std::size(days)];

    Painting painting(width, height, width / 320.0);
    painting.sky(day.top, day.horizon);
    const double sunX = between(50, 270), sunY = between(42, 90);
    // Two faint discs make the glow. Where they overlap, the cover grows to 1 - 0.8 * 0.8 = 0.36.
    for (const double radius : {44, 32}) painting.fill(oval(sunX, sunY, radius, radius), day.sun, 0.2);
    painting.fill(oval(sunX, sunY, 20, 20), day.sun);

    // From far to near, each hill covering the lower part of those before it. The first is a
    // distant range with high, short waves; roads and firs start with the second.
    for (int hill = 0; hill < 4; ++hill) {
        const double high = hill ? 7 : 26, turn = between(0, 628) / 100.0, length = hill ? 90 : 38;
        const auto ridge = [&](double x) {
            // The result is a y, so smaller means higher. The ridges lie around 122, 150, 178 and
            // 206.
            return 122 + hill * 28 + high * (std::sin(x / length + turn) + 0.4 * std::sin(x / length * 2.3 + turn * 2));
        };
        std::vector<Point> corners{{320, 240}, {0, 240}};
        for (int x = 0; x <= 320; x += 4) corners.push_back({static_cast<double>(x), ridge(x)});
        const Color ground = day.far.mix(day.near, hill / 3.0);
        painting.fill(around(corners), ground);
        if (!hill) continue;

        const double from = between(90, 230), bend = between(0, 1) ? 1 : -1;
        std::vector<Point> road;
        // Down along one edge and back up along the other, which gives a single closed outline.
        for (const int edge : {-1, 1})
            for (int i = 0; i <= 16; ++i) {
                // t runs from 0 at the ridge to 1 at the near end. Half the width grows with its
                // square, from 2 to 18 times `size`, so the road seems to come closer.
                const double t = (edge < 0 ? i : 16 - i) / 16.0, size = hill * 0.45;
                road.push_back({from + bend * size * 38 * std::sin(t * 4) * t + edge * size * (2 + 16 * t * t),
                                ridge(from) + t * 66 * size});
            }
        painting.fill(around(road), day.horizon.mix(ground, 0.25));

        std::vector<Point> feet;
        for (int i = between(5, 8); i > 0; --i) {
            const double x = between(0, 320);
            // Firs too close to the top of the road are dropped, not moved, so a hill may have
            // fewer than five. The distance kept is 28 units on the first of these hills and 56 on
            // the last.
            if (std::abs(x - from) > 14 + hill * 14) feet.push_back({x, ridge(x) + between(3, 9 + hill * 5)});
        }
        // Whatever stands lower is nearer and has to be painted later.
        std::sort(feet.begin(), feet.end(), [](const Point& a, const Point& b) { return a.y < b.y; });
        for (const auto& [x, y] : feet) {
            const double size = hill * between(9, 13) / 10.0;
            const Color fir = ground.mix(ink, 0.3);
            // The trunk reaches up behind the lowest tier, which is painted over it.
            painting.fill(
                around(
                    {{x - size, y - size}, {x + size, y - size}, {x + size, y + 2 * size}, {x - size, y + 2 * size}}),
                fir.mix(ink, 0.4));
            // From the bottom up, each tier is narrower and overlaps the one below. The top of the
            // tree is 23 times `size` above its foot.
            for (const int tier : {0, 1, 2}) {
                const double low = y - tier * 6 * size, wide = (7 - tier * 1.6) * size;
                painting.fill(around({{x, low - 11 * size}, {x + wide, low}, {x - wide, low}}), fir);
            }
        }
    }
    return painting.png();
}

}  // namespace localserver::picture
