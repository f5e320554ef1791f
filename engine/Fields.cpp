/*
 * Turns the text of a template's fields into values: truth values, strings, numbers, colours,
 * positions in a list of names, and references to objects. The readField overloads for colours,
 * vectors and rectangles pass the text on to parsers that need no component. False means that the
 * text has the wrong form, and some targets are changed even then. Only fieldObject uses the
 * owner, since paths start at its object.
 */
#include "engine/Fields.h"

#include <cxxabi.h>

#include <cstdlib>

#include "engine/Template.h"
#include "engine/World.h"

namespace engine {

bool readNumbers(std::string_view text, float* numbers, int count) {
    const char* at = text.data();
    const char* const end = at + text.size();
    for (int i = 0; i < count; ++i) {
        while (at != end && *at == ' ') ++at;
        // from_chars doesn't skip blanks itself, hence the loop before it. Numbers read before a
        // failure stay written.
        const auto [next, error] = std::from_chars(at, end, numbers[i]);
        if (error != std::errc()) return false;
        at = next;
    }
    while (at != end && *at == ' ') ++at;
    return at == end;
}

bool readName(int& index, std::string_view text, std::string_view names) {
    // For "Right" in "Left Right", the first round compares "Left" and cuts it off, and the second
    // matches at index 1.
    for (index = 0; !names.empty(); ++index) {
        const std::size_t end = names.find(' ');
        if (names.substr(0, end) == text) return true;
        names = end == std::string_view::npos ? std::string_view() : names.substr(end + 1);
    }
    return false;
}

bool readField(bool& field, std::string_view text, Component&) {
    field = text == "true";
    return field || text == "false";
}

bool readField(std::string& field, std::string_view text, Component&) {
    field = text;
    return true;
}

bool readColor(std::string_view text, Color& color) {
    if (text.empty() || text[0] != '#' || (text.size() != 7 && text.size() != 9)) return false;
    float parts[4] = {0, 0, 0, 1};
    // "#FF8000" gives three rounds, so alpha keeps its default of 1; the nine-character form has a
    // fourth round that sets it.
    for (std::size_t i = 0; i * 2 + 1 < text.size(); ++i) {
        int value = 0;
        const char* from = text.data() + 1 + i * 2;
        // Both characters must be digits: with "4G", parsing stops after the 4, and the colour
        // stays unchanged.
        if (std::from_chars(from, from + 2, value, 16).ptr != from + 2) return false;
        parts[i] = static_cast<float>(value) / 255;
    }
    color = {parts[0], parts[1], parts[2], parts[3]};
    return true;
}

bool readField(Color& field, std::string_view text, Component&) {
    return readColor(text, field);
}

bool readField(Vec2& field, std::string_view text, Component&) {
    return readNumbers(text, &field.x, 2);
}
bool readField(Vec3& field, std::string_view text, Component&) {
    return readNumbers(text, &field.x, 3);
}
bool readField(Vec4& field, std::string_view text, Component&) {
    return readNumbers(text, &field.x, 4);
}
bool readField(Rect& field, std::string_view text, Component&) {
    return readNumbers(text, &field.x, 4);
}

std::string readableName(const std::type_info* type) {
    if (!type) return {};
    int failed = 0;
    // The demangler allocates its result with malloc, so it must be released with free, not
    // delete.
    const std::unique_ptr<char, void (*)(void*)> name(abi::__cxa_demangle(type->name(), nullptr, nullptr, &failed),
                                                      std::free);
    return failed ? type->name() : name.get();
}

Object* fieldObject(std::string_view text, Component& owner) {
    constexpr std::string_view prefix = "template:";
    if (text.starts_with(prefix)) return templates::find(text.substr(prefix.size()));
    if (text.empty() || text == ".") return text.empty() ? nullptr : &owner.object();
    Object* from = &owner.object();
    // Each "../" climbs one parent, so "../../Title" looks for "Title" from two levels up.
    // Climbing past the topmost object gives null.
    for (constexpr std::string_view up = "../"; from && text.starts_with(up); text.remove_prefix(up.size())) {
        from = from->parent();
        // Above a template's root are only other templates.
        if (from == &world().templates()) return nullptr;
    }
    return from ? from->findPath(text) : nullptr;
}

}  // namespace engine
