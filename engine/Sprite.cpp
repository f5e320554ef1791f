/*
 * Manages pictures from the file to the graphics card, and the named parts of them that are drawn.
 * scan() reads a text table and puts sprites on a shared shelf, giving each texture only its size
 * and a function that loads its pixels. Nothing is decoded until bitmap(), prepare() or handle()
 * asks for it, and handle() uploads once for each generation of the graphics context. Slices works
 * out how a sprite with borders is stretched.
 */
#include "engine/Sprite.h"

#include <future>
#include <set>

#include "engine/Fields.h"
#include "engine/Gpu.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/Utf8.h"

namespace engine {

// The future comes from std::async, so destroying it waits for the thread: a texture that goes
// away while its picture is being read blocks until that is done.
struct Texture::Coming {
    std::future<std::vector<Bitmap>> mipmaps;
};

Texture::Texture(Bitmap bitmap) : width_(bitmap.width), height_(bitmap.height), bitmap_(std::move(bitmap)) {}

Texture::Texture(int width, int height, std::function<Bitmap()> load)
    : width_(width), height_(height), load_(std::move(load)) {}

Texture::~Texture() {
    // A handle from an earlier generation is no longer this texture's to drop; its number may by
    // now belong to another one.
    if (handle_ && era_ == gpu::generation()) gpu::drop(handle_);
}

const Bitmap& Texture::bitmap() const {
    // Pixels read here are kept, and handle() then uses them instead of loading again. After a
    // failure they stay empty, so the next call tries and logs once more.
    if (bitmap_.pixels.empty() && load_) {
        bitmap_ = load_();
        tellWhenUnread(bitmap_);
    }
    return bitmap_;
}

void Texture::prepare() {
    if (load_ && !handle_ && bitmap_.pixels.empty() && !coming_)
        coming_ = std::make_unique<Coming>(
            Coming{std::async(std::launch::async, [load = load_] { return gpu::mipmaps(load()); })});
}

void Texture::tellWhenUnread(const Bitmap& bitmap) const {
    if (bitmap.pixels.empty()) logError("a picture of {} × {} pixels cannot be read", width_, height_);
}

unsigned Texture::handle() {
    if (era_ == gpu::generation()) return handle_;
    // Set before the upload, so a result of 0 also stands until the generation changes and a
    // failure isn't repeated at each drawing.
    era_ = gpu::generation();
    if (!gpu::ready()) return handle_ = 0;
    const bool kept = !load_ || !bitmap_.pixels.empty();
    // If prepare() has begun the work, get() waits for the rest of it. It can be called once per
    // future, which is why coming_ is cleared next.
    const std::vector<Bitmap> mipmaps = coming_ ? coming_->mipmaps.get() : gpu::mipmaps(kept ? bitmap_ : load_());
    coming_.reset();
    // Kept pixels are left out here: if they came from load_, bitmap() has already checked them.
    if (!kept) tellWhenUnread(mipmaps.front());
    return handle_ = gpu::upload(mipmaps);
}

Slices::Slices(const Sprite& from, int axis, float size) {
    // The border is left, bottom, right, top, so the two ends of an axis are two places apart.
    float low = from.border[axis], high = from.border[axis + 2];
    const float own = std::max(from.size[axis], 1.f);
    sprite = {0, low / own, 1 - high / own, 1};
    size = std::max(size, 0.01f);
    // Borders of 30 and 10 in a size of 20 become 30 * 20 / 40 = 15 and 20 - 15 = 5. The order
    // matters: high is taken from the low that has just been shrunk.
    if (low + high > size) low *= size / (from.border[axis] + high), high = size - low;
    place = {0, low / size, 1 - high / size, 1};
}

float Slices::inSprite(float at) const {
    if (at <= 0 || at >= 1) return at;
    // Finds the section and interpolates within it. A sprite of 100 with borders of 10, drawn at
    // 200, has its first border end at 0.05 of the place and 0.1 of the sprite, so 0.025 gives
    // 0.05. When the borders leave no middle, its room is 0 and the division is skipped.
    const std::size_t i = at < place[1] ? 0 : at <= place[2] ? 1 : 2;
    const float room = place[i + 1] - place[i];
    return sprite[i] + (room > 0 ? (at - place[i]) / room : 0) * (sprite[i + 1] - sprite[i]);
}

SpritePtr Sprite::make(TexturePtr texture, Vec2 pivot) {
    // Measured before the texture is moved away in the next statement.
    const Rect whole{0, 0, static_cast<float>(texture->width()), static_cast<float>(texture->height())};
    return make(std::move(texture), whole, pivot);
}

SpritePtr Sprite::make(TexturePtr texture, Rect part, Vec2 pivot) {
    auto sprite = std::make_shared<Sprite>();
    sprite->texture = std::move(texture);
    sprite->part = part;
    sprite->size = {part.width, part.height};
    sprite->pivot = pivot;
    return sprite;
}

Rect Sprite::uv() const {
    const auto width = static_cast<float>(std::max(1, texture->width()));
    const auto height = static_cast<float>(std::max(1, texture->height()));
    // The part counts from below and the result from above: in a texture 100 high, a part from 20
    // to 50 begins at 1 - 0.5 = 0.5 and is 0.3 high.
    return {part.x / width, 1 - part.top() / height, part.width / width, part.height / height};
}

bool readField(SpritePtr& field, std::string_view text, Component&) {
    field = sprites::find(text);
    // An empty text is a valid way to have no sprite; a name that isn't found leaves null and
    // reports failure.
    return text.empty() || field;
}

namespace sprites {
namespace {

struct Shelf {
    std::unordered_map<std::string, SpritePtr> byName;
    bool scanned = false;
};
Shelf& shelf() {
    static auto* shelf = new Shelf;  // outlives the graphics card's context
    return *shelf;
}

Bitmap load(const std::string& picture) {
    if (const auto file = resources::read(picture))
        if (auto bitmap = Bitmap::decode({reinterpret_cast<const std::uint8_t*>(file->data()), file->size()}))
            return std::move(*bitmap);
    // An empty bitmap stands for a file that is absent or can't be decoded; the texture logs it.
    return {};
}

}  // namespace

void scan(std::string_view pack) {
    // Marked before reading, so a missing table isn't looked for again at every find(). A pack's
    // scan leaves the mark alone, and the client's own table is still read later.
    if (pack.empty()) shelf().scanned = true;
    const std::string table = resources::read(resources::inPack(pack, "sprites/table")).value_or("");
    // The keys point into `table`, which must outlive this map.
    std::unordered_map<std::string_view, TexturePtr> pictures;
    std::string_view rest = table;
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        // Pictures: name, width, height. Sprites: name, picture, place and size, borders.
        const std::size_t nameEnd = std::min(line.find(' '), line.size());
        const std::string_view name = line.substr(0, nameEnd);
        // A name without a slash is a picture. Its line must come before those of its sprites,
        // which look it up by name.
        if (name.find('/') == std::string_view::npos) {
            float size[2];
            if (readNumbers(line.substr(nameEnd), size, 2))
                pictures[name] = std::make_shared<Texture>(
                    static_cast<int>(size[0]), static_cast<int>(size[1]),
                    [path = resources::inPack(pack, "sprites/" + std::string(name))] { return load(path); });
            continue;
        }
        const std::size_t pictureEnd = std::min(line.find(' ', nameEnd + 1), line.size());
        // If the line ends after the name, the start is held at the line's end, where substr()
        // gives an empty text instead of throwing; the length then wraps to a huge number, which
        // substr() cuts.
        const auto picture = pictures.find(line.substr(std::min(nameEnd + 1, line.size()), pictureEnd - nameEnd - 1));
        float n[8];
        if (picture == pictures.end() || !readNumbers(line.substr(pictureEnd), n, 8)) {
            logError("the sprites' table has a wrong line: {}", line);
            continue;
        }
        const TexturePtr& texture = picture->second;
        auto sprite = std::make_shared<Sprite>();
        sprite->name = name;
        sprite->texture = texture;
        // The table counts from the top and `part` from the bottom: in a texture 256 high, a
        // sprite at 10 with a height of 40 begins at 256 - 10 - 40 = 206.
        sprite->part = {n[0], static_cast<float>(texture->height()) - n[1] - n[3], n[2], n[3]};
        sprite->size = {n[2], n[3]};
        sprite->border = {n[4], n[5], n[6], n[7]};
        // The key is in lower case and includes the pack, while `name` keeps its spelling and has
        // no pack. A later scan replaces an equal key; whoever holds the old sprite keeps it.
        shelf().byName[lowerCase(resources::inPack(pack, name))] = std::move(sprite);
    }
}

SpritePtr find(std::string_view name) {
    if (!shelf().scanned) scan();
    return resources::Within::firstOf(name, [](const std::string& name) {
        const auto found = shelf().byName.find(lowerCase(name));
        return found == shelf().byName.end() ? nullptr : found->second;
    });
}

std::vector<std::string> names(std::string_view collection) {
    if (!shelf().scanned) scan();
    // The slash keeps "slots" from also matching "slots2/spin".
    const std::string start = lowerCase(collection) + "/";
    std::vector<std::string> names;
    for (const auto& [key, sprite] : shelf().byName)
        if (key.starts_with(start)) names.push_back(sprite->name);
    // The map has no order of its own; sorting gives the same list each time.
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<std::string> collections(std::string_view pack) {
    if (!shelf().scanned) scan();
    const std::string start = lowerCase(resources::inPack(pack, ""));
    std::set<std::string> names;
    // The set sorts the collections and drops repeats: "chips/red" and "chips/blue" give one
    // "chips". Keys with a colon after the prefix are left out.
    for (const auto& [key, sprite] : shelf().byName)
        if (key.starts_with(start) && key.find(':', start.size()) == std::string::npos)
            names.insert(key.substr(start.size(), key.find('/') - start.size()));
    return {names.begin(), names.end()};
}

}  // namespace sprites
}  // namespace engine
