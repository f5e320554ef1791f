#define GL_GLEXT_PROTOTYPES
#include "engine/Gpu.h"

#include <GL/gl.h>
#include <GL/glext.h>

#include <cstddef>

#include "engine/Log.h"

namespace engine::gpu {
namespace {

// Both programs have the same text. Without a graphics card a second picture is dear, so that only those quads pay for
// a mask that wear one.
constexpr const char* plainHead = "#version 330 core\n";
constexpr const char* maskedHead = "#version 330 core\n#define MASKED\n";

constexpr const char* vertexShader = R"(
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
    gl_Position = vec4(at / screen * 2.0 - 1.0, 0.0, 1.0);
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
struct State {
    bool ready = false;
    int era = 0;
    Program plain, masked;
    unsigned layout = 0, corners = 0, indices = 0, white = 0;
    int quads = 0;
};
State& state() {
    static State state;
    return state;
}

/// All names from before mean nothing any more.
void begin(State& state) {
    const int era = state.era + 1;
    state = {};
    state.era = era;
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

/// One list of corner numbers serves every quad: two triangles each.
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

/// Each pixel the mean of four.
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
                *out++ = static_cast<std::uint8_t>((in[c] + in[c + right] + in[c + below] + in[c + right + below] + 2) / 4);
    }
    return to;
}

}  // namespace

bool ready() {
    return state().ready;
}
int era() {
    return state().era;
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
    } parts[] = {{2, GL_FLOAT, offsetof(Corner, at)},
                 {2, GL_FLOAT, offsetof(Corner, picture)},
                 {4, GL_UNSIGNED_BYTE, offsetof(Corner, color)},
                 {2, GL_FLOAT, offsetof(Corner, mask)},
                 {4, GL_UNSIGNED_SHORT, offsetof(Corner, maskPart)}};
    for (unsigned i = 0; i < std::size(parts); ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, parts[i].count, parts[i].kind, parts[i].kind != GL_FLOAT, sizeof(Corner),
                              reinterpret_cast<const void*>(parts[i].offset));
    }
    glEnable(GL_BLEND);
    glEnable(GL_SCISSOR_TEST);
    glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    s.ready = true;
    s.white = upload({1, 1, {255, 255, 255, 255}});
    return true;
}

void close() {
    State& s = state();
    begin(s);
}

unsigned upload(Bitmap bitmap) {
    if (bitmap.pixels.empty()) return state().white;
    int most = 0;
    glGetIntegerv(GL_MAX_TEXTURE_SIZE, &most);
    if (const int longest = std::max(bitmap.width, bitmap.height); longest > most)
        bitmap = bitmap.scaled(std::max(1, bitmap.width * most / longest), std::max(1, bitmap.height * most / longest));
    // Colours already multiplied by alpha blend without dark seams.
    auto& pixels = bitmap.pixels;
    for (std::size_t i = 0; i < pixels.size(); i += 4)
        if (const unsigned alpha = pixels[i + 3]; alpha != 255)
            for (std::size_t j = i; j < i + 3; ++j)
                pixels[j] = static_cast<std::uint8_t>((pixels[j] * alpha + 127) / 255);
    const bool small = bitmap.width <= 1 && bitmap.height <= 1;
    const unsigned name = newPicture(small ? GL_NEAREST : GL_LINEAR_MIPMAP_NEAREST);
    // Further copies would let a shared picture's neighbours shine in. They are made here because a driver without a
    // graphics card first writes itself a program for it, which takes a tenth of a second.
    const int last = small ? 0 : 2;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, last);
    for (int level = 0; level <= last; ++level) {
        if (level > 0) bitmap = halved(bitmap);
        glTexImage2D(GL_TEXTURE_2D, level, GL_RGBA8, bitmap.width, bitmap.height, 0, GL_RGBA, GL_UNSIGNED_BYTE,
                     bitmap.pixels.data());
    }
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
    if (ready() && picture != state().white) glDeleteTextures(1, &picture);
}

void draw(int width, int height, const std::vector<Corner>& corners, const std::vector<Run>& runs) {
    const State& s = state();
    glViewport(0, 0, width, height);
    glScissor(0, 0, width, height);
    glClearColor(0, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
    for (const Program& program : {s.masked, s.plain}) {
        glUseProgram(program.name);
        glUniform2f(program.screen, static_cast<float>(width), static_cast<float>(height));
    }
    provideIndices(static_cast<int>(corners.size() / 4));
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(corners.size() * sizeof(Corner)), corners.data(),
                 GL_STREAM_DRAW);
    std::size_t first = 0;
    for (const Run& run : runs) {
        glUseProgram(run.mask ? s.masked.name : s.plain.name);
        if (run.mask) {
            glActiveTexture(GL_TEXTURE1);
            glBindTexture(GL_TEXTURE_2D, run.mask);
            glActiveTexture(GL_TEXTURE0);
        }
        glBindTexture(GL_TEXTURE_2D, run.picture ? run.picture : s.white);
        const int left = static_cast<int>(std::lround(run.clip.x)), bottom = static_cast<int>(std::lround(run.clip.y));
        const int right = static_cast<int>(std::lround(run.clip.right())),
                  top = static_cast<int>(std::lround(run.clip.top()));
        glScissor(left, bottom, std::max(0, right - left), std::max(0, top - bottom));
        glDrawElements(GL_TRIANGLES, run.quads * 6, GL_UNSIGNED_INT, reinterpret_cast<const void*>(first));
        first += static_cast<std::size_t>(run.quads) * 6 * sizeof(std::uint32_t);
    }
}

Bitmap drawToMemory(int width, int height, const std::vector<Corner>& corners, const std::vector<Run>& runs) {
    unsigned frame = 0, pixels = 0;
    glGenFramebuffers(1, &frame);
    glGenRenderbuffers(1, &pixels);
    glBindFramebuffer(GL_FRAMEBUFFER, frame);
    glBindRenderbuffer(GL_RENDERBUFFER, pixels);
    glRenderbufferStorage(GL_RENDERBUFFER, GL_RGBA8, width, height);
    glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, pixels);
    draw(width, height, corners, runs);
    Bitmap upsideDown{width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width) * height * 4)};
    glReadPixels(0, 0, width, height, GL_RGBA, GL_UNSIGNED_BYTE, upsideDown.pixels.data());
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    glDeleteRenderbuffers(1, &pixels);
    glDeleteFramebuffers(1, &frame);
    Bitmap result{width, height, {}};
    result.pixels.reserve(upsideDown.pixels.size());
    const std::ptrdiff_t line = std::ptrdiff_t{width} * 4;
    for (auto end = upsideDown.pixels.end(); end != upsideDown.pixels.begin(); end -= line)
        result.pixels.insert(result.pixels.end(), end - line, end);
    return result;
}

}  // namespace engine::gpu
