#define GL_GLEXT_PROTOTYPES
#include "engine/Gpu.h"

#include <GL/gl.h>
#include <GL/glext.h>

#include <cstddef>
#include <fstream>

#include "engine/Log.h"
#include "engine/Platform.h"

namespace engine::gpu {
namespace {

// Both shader programs have the same source. Without a graphics card a second texture is expensive, so only quads with
// a mask use the program that reads one.
constexpr const char* plainHead = "#version 140\n";
constexpr const char* maskedHead = "#version 140\n#define MASKED\n";

constexpr const char* vertexShader = R"(
#extension GL_ARB_explicit_attrib_location : require
uniform vec2 screen;
layout(location = 0) in vec2 at;
layout(location = 1) in vec2 pictureAt;
layout(location = 2) in vec4 color;
out vec2 pictureUv;
out vec4 tint;
#ifdef MASKED
layout(location = 3) in vec2 maskAt;
layout(location = 4) in vec4 maskPart;
out vec2 maskUv;
flat out vec4 part;
#endif
void main() {
    vec2 place = at / screen * 2.0 - 1.0;
    gl_Position = vec4(place.x, -place.y, 0.0, 1.0);
    pictureUv = pictureAt;
    tint = vec4(color.rgb * color.a, color.a);
#ifdef MASKED
    maskUv = maskAt;
    part = maskPart;
#endif
})";

constexpr const char* fragmentShader = R"(
uniform sampler2D picture;
in vec2 pictureUv;
in vec4 tint;
out vec4 result;
#ifdef MASKED
uniform sampler2D mask;
in vec2 maskUv;
flat in vec4 part;
#endif
void main() {
    result = texture(picture, pictureUv) * tint;
#ifdef MASKED
    vec2 inside = step(vec2(0.0), maskUv) * step(maskUv, vec2(1.0));
    result *= textureLod(mask, part.xy + maskUv * part.zw, 0.0).a * inside.x * inside.y;
#endif
})";

struct Program {
    unsigned name = 0;
    int screen = -1;
};
/// A texture of the screen's size to draw on. Its first line is the top one and its pixels are blue, green, red, as
/// windows have them. So without a graphics card, copying it to the window is a plain copy.
struct Sheet {
    unsigned frame = 0, pixels = 0;
    int width = 0, height = 0;
};
/// The last frame, kept so that only what changes is drawn again.
struct Shown : Sheet {
    bool holds = false;
    std::vector<Vertex> corners;
    std::vector<Batch> runs;
};
/// The lowest quads of the last frame, drawn once and then copied. So what moves above them doesn't make them be drawn
/// again.
struct Ground : Sheet {
    std::size_t quads = 0;
    /// For each quad of the last frame, how many of its pixels had to be drawn since it changed or was drawn here.
    std::vector<float> needed;
};
struct State {
    bool ready = false, isSoftwareRenderer = false;
    int generation = 0;
    Program plain, masked;
    unsigned layout = 0, corners = 0, indices = 0, white = 0;
    int quads = 0;
    Shown shown;
    Ground ground;
};
State& state() {
    static State state;
    return state;
}

/// Forgets everything; all names of textures become invalid.
void begin(State& state) {
    const int generation = state.generation + 1;
    state = {};
    state.generation = generation;
}

/// Returns the PCI id of the graphics card that the machine booted with: that of its model (`name` is "device") or of
/// its maker ("vendor"). 0 if there is none.
int cardNumber(const char* name) {
    for (int card = 0; card < 8; ++card) {
        const std::string device = fmt::format("/sys/class/drm/card{}/device/", card);
        int first = 0, number = 0;
        if (std::ifstream(device + "boot_vga") >> first && first && std::ifstream(device + name) >> std::hex >> number)
            return number;
    }
    return 0;
}

/// Writes what OpenGL and the system know about the graphics card into `machine`. Returns true if there is none and the
/// processor draws.
bool introduce(DeviceInfo& machine) {
    const auto text = [](unsigned name) {
        const auto* found = reinterpret_cast<const char*>(glGetString(name));
        return std::string(found ? found : "");
    };
    machine.graphics = text(GL_RENDERER);
    machine.graphicsMaker = text(GL_VENDOR);
    for (const char* none : {"llvmpipe", "softpipe"})
        if (machine.graphics.find(none) != std::string::npos) return true;
    machine.graphicsId = cardNumber("device");
    machine.graphicsMakerId = cardNumber("vendor");
    int kilobytes = 0;  // all memory that the card has; other drivers only tell how much is free
    glGetIntegerv(GL_GPU_MEMORY_INFO_DEDICATED_VIDMEM_NVX, &kilobytes);
    glGetError();  // clears the error of a driver that doesn't know the question
    machine.graphicsMemory = kilobytes / 1024;
    return false;
}

unsigned compile(unsigned kind, const char* head, const char* body) {
    const unsigned shader = glCreateShader(kind);
    const char* const source[] = {head, body};
    glShaderSource(shader, 2, source, nullptr);
    glCompileShader(shader);
    int done = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &done);
    if (!done) {
        char log[1024] = "";
        glGetShaderInfoLog(shader, sizeof log, nullptr, log);
        logError("the graphics card refuses its program: {}", log);
    }
    return shader;
}

Program link(const char* head) {
    const unsigned vertex = compile(GL_VERTEX_SHADER, head, vertexShader);
    const unsigned fragment = compile(GL_FRAGMENT_SHADER, head, fragmentShader);
    const unsigned name = glCreateProgram();
    glAttachShader(name, vertex);
    glAttachShader(name, fragment);
    glLinkProgram(name);
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    int linked = 0;
    glGetProgramiv(name, GL_LINK_STATUS, &linked);
    if (!linked) return {};
    glUseProgram(name);
    glUniform1i(glGetUniformLocation(name, "picture"), 0);
    glUniform1i(glGetUniformLocation(name, "mask"), 1);
    return {name, glGetUniformLocation(name, "screen")};
}

unsigned newPicture(int filter) {
    unsigned name = 0;
    glGenTextures(1, &name);
    glBindTexture(GL_TEXTURE_2D, name);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, filter);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return name;
}

/// Makes the list of vertex numbers long enough for so many quads, two triangles each. One list serves all frames.
void provideIndices(int quads) {
    State& s = state();
    if (quads <= s.quads) return;
    s.quads = std::max(quads, 2 * s.quads);
    std::vector<std::uint32_t> numbers;
    numbers.reserve(static_cast<std::size_t>(s.quads) * 6);
    for (std::uint32_t i = 0; i < static_cast<std::uint32_t>(s.quads) * 4; i += 4)
        for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) numbers.push_back(i + corner);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(numbers.size() * sizeof(std::uint32_t)),
                 numbers.data(), GL_STATIC_DRAW);
}

/// The image at half its size: each pixel is the mean of four.
Bitmap halved(const Bitmap& from) {
    Bitmap to{std::max(1, from.width / 2), std::max(1, from.height / 2), {}};
    to.pixels.resize(static_cast<std::size_t>(to.width) * static_cast<std::size_t>(to.height) * 4);
    const std::size_t line = static_cast<std::size_t>(from.width) * 4;
    const std::size_t right = from.width > 1 ? 4 : 0, below = from.height > 1 ? line : 0;
    std::uint8_t* out = to.pixels.data();
    for (std::size_t y = 0; y < static_cast<std::size_t>(to.height); ++y) {
        const std::uint8_t* in = from.pixels.data() + 2 * y * line;
        for (int x = 0; x < to.width; ++x, in += 8)
            for (std::size_t c = 0; c < 4; ++c)
                *out++ =
                    static_cast<std::uint8_t>((in[c] + in[c + right] + in[c + below] + in[c + right + below] + 2) / 4);
    }
    return to;
}

/// The quads of a frame one by one.
struct Quads {
    const std::vector<Vertex>& corners;
    const std::vector<Batch>& all;
    std::vector<const Batch*> runs;  // the batch of each quad

    Quads(const std::vector<Vertex>& corners, const std::vector<Batch>& all) : corners(corners), all(all) {
        runs.reserve(corners.size() / 4);
        for (const Batch& run : all) runs.insert(runs.end(), static_cast<std::size_t>(run.quads), &run);
    }
    bool same(std::size_t i, const Quads& others, std::size_t j) const {
        const Batch &own = *runs[i], &other = *others.runs[j];
        return own.picture == other.picture && own.mask == other.mask && own.clip == other.clip &&
               !std::memcmp(&corners[i * 4], &others.corners[j * 4], 4 * sizeof(Vertex));
    }
    /// The rectangle of whole pixels that the quad can reach.
    Rect place(std::size_t i) const {
        Vec2 low = corners[i * 4].at, high = low;
        for (std::size_t k = 1; k < 4; ++k) {
            low = glm::min(low, corners[i * 4 + k].at);
            high = glm::max(high, corners[i * 4 + k].at);
        }
        low = glm::floor(low) - 1.f;
        high = glm::ceil(high) + 1.f;
        return Rect{low.x, low.y, high.x - low.x, high.y - low.y}.cut(runs[i]->clip);
    }
};

float area(const Rect& place) {
    return place.width * place.height;
}

/// Adds a place to the few that are drawn again. Places near each other become one, since each costs a walk through all
/// batches.
void add(std::vector<Rect>& places, const Rect& place) {
    constexpr std::size_t most = 4;
    constexpr float nothing = 64 * 64;
    if (area(place) <= 0) return;
    Rect* nearest = nullptr;
    Rect both;
    float waste = 0;
    for (Rect& other : places) {
        const float x = std::min(place.x, other.x), y = std::min(place.y, other.y);
        const Rect around{x, y, std::max(place.right(), other.right()) - x, std::max(place.top(), other.top()) - y};
        const float more = area(around) - area(other) - area(place);
        if (nearest && more >= waste) continue;
        nearest = &other;
        both = around;
        waste = more;
    }
    if (nearest && (waste <= nothing || places.size() == most))
        *nearest = both;
    else
        places.push_back(place);
}

/// Where two frames can differ, and how many of their lowest quads are alike.
struct Difference {
    std::vector<Rect> places;
    std::size_t alike = 0;
};
Difference difference(const Quads& before, const Quads& now, const Rect& screen) {
    std::vector<Rect> places;
    std::size_t first = 0, endBefore = before.runs.size(), end = now.runs.size();
    while (first < std::min(endBefore, end) && now.same(first, before, first)) ++first;
    while (std::min(endBefore, end) > first && now.same(end - 1, before, endBefore - 1)) --end, --endBefore;
    const bool paired = end == endBefore;
    for (std::size_t i = first; i < end; ++i) {
        if (paired && now.same(i, before, i)) continue;
        add(places, now.place(i).cut(screen));
        if (paired) add(places, before.place(i).cut(screen));
    }
    for (std::size_t i = first; !paired && i < endBefore; ++i) add(places, before.place(i).cut(screen));
    return {std::move(places), first};
}

/// Gives a sheet this size. Returns true if it had another one, so that nothing is drawn on it yet.
bool provide(Sheet& sheet, int width, int height) {
    if (sheet.width == width && sheet.height == height) return false;
    if (!sheet.frame) {
        glGenFramebuffers(1, &sheet.frame);
        sheet.pixels = newPicture(GL_NEAREST);
    }
    glBindFramebuffer(GL_FRAMEBUFFER, sheet.frame);
    glBindTexture(GL_TEXTURE_2D, sheet.pixels);
    // Asked for GL_RGBA8, the driver would keep the colours in an order of its own.
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_BGRA, GL_UNSIGNED_BYTE, nullptr);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, sheet.pixels, 0);
    sheet.width = width;
    sheet.height = height;
    return true;
}

/// A place on the screen in pixels of a sheet, counted from the sheet's first line.
struct Pixels {
    int left, low, width, height;
    Pixels(const Rect& place, const Sheet& sheet)
        : left(static_cast<int>(std::lround(place.x))),
          low(sheet.height - static_cast<int>(std::lround(place.top()))),
          width(static_cast<int>(std::lround(place.right())) - left),
          height(sheet.height - static_cast<int>(std::lround(place.y)) - low) {}
    bool any() const { return width > 0 && height > 0; }
};

bool limit(const Rect& place, const Sheet& sheet) {
    const Pixels to(place, sheet);
    if (to.any()) glScissor(to.left, to.low, to.width, to.height);
    return to.any();
}

/// Draws the quads `from` up to, but without, `to`, as far as they reach into a place.
void drawWithin(const Rect& place, const std::vector<Batch>& runs, std::size_t from, std::size_t to) {
    const State& s = state();
    std::size_t end = 0;
    for (const Batch& run : runs) {
        const std::size_t first = std::max(end, from);
        end += static_cast<std::size_t>(run.quads);
        const std::size_t last = std::min(end, to);
        if (first >= last || !limit(run.clip.cut(place), s.shown)) continue;
        glUseProgram(run.mask ? s.masked.name : s.plain.name);
        if (run.mask) {
            glActiveTexture(GL_TEXTURE1);
            glBindTexture(GL_TEXTURE_2D, run.mask);
            glActiveTexture(GL_TEXTURE0);
        }
        glBindTexture(GL_TEXTURE_2D, run.picture ? run.picture : s.white);
        glDrawElements(GL_TRIANGLES, static_cast<int>(last - first) * 6, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(first * 6 * sizeof(std::uint32_t)));
    }
}

void clear(const Rect& place) {
    if (limit(place, state().shown)) glClear(GL_COLOR_BUFFER_BIT);
}

void copy(const Sheet& from, const Sheet& to, const Rect& place) {
    const Pixels all(place, to);
    if (!all.any()) return;
    const int right = all.left + all.width, high = all.low + all.height;
    glDisable(GL_SCISSOR_TEST);  // with it the driver would make no plain copy
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.frame);
    glBlitFramebuffer(all.left, all.low, right, high, all.left, all.low, right, high, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
}

/// Draws more quads into the ground, from the lowest up: as many as have together cost more pixels to redraw, since
/// they last changed, than drawing them here costs once.
void layGround(const Quads& now, const Difference& difference, const Rect& screen) {
    Ground& ground = state().ground;
    if (difference.alike < ground.quads) ground.quads = 0;
    ground.needed.resize(difference.alike);
    ground.needed.resize(now.runs.size());
    float needed = 0, whole = 0;
    std::size_t upTo = ground.quads;
    for (std::size_t i = 0; i < difference.alike; ++i) {
        const Rect own = now.place(i).cut(screen);
        for (const Rect& place : difference.places) ground.needed[i] += std::max(0.f, area(own.cut(place)));
        if (i < ground.quads) continue;
        needed += ground.needed[i];
        whole += std::max(0.f, area(own));
        if (needed > whole) upTo = i + 1;
    }
    if (upTo == ground.quads) return;
    provide(ground, state().shown.width, state().shown.height);
    glBindFramebuffer(GL_FRAMEBUFFER, ground.frame);
    if (!ground.quads) clear(screen);
    drawWithin(screen, now.all, ground.quads, upTo);
    std::fill_n(ground.needed.begin(), upTo, 0.f);
    ground.quads = upTo;
}

}  // namespace

bool ready() {
    return state().ready;
}
int generation() {
    return state().generation;
}

bool open() {
    State& s = state();
    if (s.ready) return true;
    begin(s);
    s.plain = link(plainHead);
    s.masked = link(maskedHead);
    if (!s.plain.name || !s.masked.name) return false;

    glGenVertexArrays(1, &s.layout);
    glBindVertexArray(s.layout);
    glGenBuffers(1, &s.corners);
    glGenBuffers(1, &s.indices);
    glBindBuffer(GL_ARRAY_BUFFER, s.corners);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, s.indices);
    const struct {
        int count;
        unsigned kind;
        std::size_t offset;
    } parts[] = {{2, GL_FLOAT, offsetof(Vertex, at)},
                 {2, GL_FLOAT, offsetof(Vertex, picture)},
                 {4, GL_UNSIGNED_BYTE, offsetof(Vertex, color)},
                 {2, GL_FLOAT, offsetof(Vertex, mask)},
                 {4, GL_UNSIGNED_SHORT, offsetof(Vertex, maskPart)}};
    for (unsigned i = 0; i < std::size(parts); ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, parts[i].count, parts[i].kind, parts[i].kind != GL_FLOAT, sizeof(Vertex),
                              reinterpret_cast<const void*>(parts[i].offset));
    }
    s.isSoftwareRenderer = introduce(deviceInfo());
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    s.ready = true;
    s.white = upload({Bitmap{1, 1, {255, 255, 255, 255}}});
    // else each of its pixels is computed as a mean of four
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    return true;
}

void close() {
    State& s = state();
    begin(s);
}

std::vector<Bitmap> mipmaps(Bitmap bitmap) {
    // Multiplies the colours by their alpha: otherwise blending would leave dark seams.
    std::uint8_t* const pixels = bitmap.pixels.data();
    for (std::size_t i = 0; i < bitmap.pixels.size(); i += 4)
        for (std::size_t j = i; j < i + 3; ++j)  // also for opaque pixels: without an `if` it takes half the time
            pixels[j] = static_cast<std::uint8_t>((pixels[j] * unsigned{pixels[i + 3]} + 127) / 255);
    std::vector<Bitmap> all;
    all.push_back(std::move(bitmap));
    // With further copies, the neighbours in a shared texture would shine in. The copies are made here because a driver
    // without a graphics card first compiles a program for it, which takes a tenth of a second.
    while (all.size() < 3 && std::max(all.back().width, all.back().height) > 1) all.push_back(halved(all.back()));
    return all;
}

unsigned upload(const std::vector<Bitmap>& mipmaps) {
    if (mipmaps.front().pixels.empty()) return state().white;
    int most = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &most);
    const auto fits = [&](const Bitmap& copy) { return std::max(copy.width, copy.height) <= most; };
    const auto first = std::find_if(mipmaps.begin(), mipmaps.end() - 1, fits);
    const unsigned name = newPicture(mipmaps.size() == 1 ? GL_NEAREST : GL_LINEAR_MIPMAP_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, static_cast<int>(mipmaps.end() - first) - 1);
    for (auto copy = first; copy != mipmaps.end(); ++copy)
        glTexImage2D(GL_TEXTURE_2D, static_cast<int>(copy - first), GL_RGBA8, copy->width, copy->height, 0, GL_RGBA,
                     GL_UNSIGNED_BYTE, copy->pixels.data());
    return name;
}

unsigned coverage(int size) {
    const unsigned name = newPicture(GL_LINEAR);
    for (const unsigned channel :
         {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B, GL_TEXTURE_SWIZZLE_A})
        glTexParameteri(GL_TEXTURE_2D, channel, GL_RED);
    const std::vector<std::uint8_t> empty(static_cast<std::size_t>(size) * static_cast<std::size_t>(size));
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_R8, size, size, 0, GL_RED, GL_UNSIGNED_BYTE, empty.data());
    return name;
}

void write(unsigned coverage, int x, int y, int width, int height, const std::uint8_t* alphas) {
    glBindTexture(GL_TEXTURE_2D, coverage);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RED, GL_UNSIGNED_BYTE, alphas);
}

void drop(unsigned picture) {
    if (!ready() || picture == state().white) return;
    glDeleteTextures(1, &picture);
    state().shown.holds = false;  // a new texture may get the same name
}

void draw(int width, int height, std::vector<Vertex>& corners, std::vector<Batch>& runs) {
    State& s = state();
    Shown& shown = s.shown;
    const Rect screen{0, 0, static_cast<float>(width), static_cast<float>(height)};
    if (provide(shown, width, height)) shown.holds = false;
    const Quads now(corners, runs);
    const Difference changed =
        shown.holds ? difference({shown.corners, shown.runs}, now, screen) : Difference{{screen}, 0};
    shown.holds = true;
    if (!changed.places.empty()) {
        glViewport(0, 0, width, height);
        glClearColor(0, 0, 0, 1);
        for (const Program& program : {s.masked, s.plain}) {
            glUseProgram(program.name);
            glUniform2f(program.screen, static_cast<float>(width), static_cast<float>(height));
        }
        provideIndices(static_cast<int>(corners.size() / 4));
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(Vertex)), corners.data(),
                     GL_STREAM_DRAW);
        // Not needed with a graphics card, which draws all layers fast enough.
        if (s.isSoftwareRenderer) layGround(now, changed, screen);
        glBindFramebuffer(GL_FRAMEBUFFER, shown.frame);
        for (const Rect& place : changed.places) {
            s.ground.quads ? copy(s.ground, shown, place) : clear(place);
            drawWithin(place, runs, s.ground.quads, now.runs.size());
        }
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
    }
    shown.corners.swap(corners);
    shown.runs.swap(runs);
}

void show() {
    const Shown& shown = state().shown;
    glDisable(GL_SCISSOR_TEST);  // with it the driver would make no plain copy
    glBindFramebuffer(GL_READ_FRAMEBUFFER, shown.frame);
    glBlitFramebuffer(0, 0, shown.width, shown.height, 0, shown.height, shown.width, 0, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    glEnable(GL_SCISSOR_TEST);
}

bool isSoftwareRenderer() {
    return state().isSoftwareRenderer;
}

Bitmap readPixels() {
    const int width = state().shown.width, height = state().shown.height;
    Bitmap result{width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4)};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, state().shown.frame);
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, result.pixels.data());
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    return result;
}

}  // namespace engine::gpu
