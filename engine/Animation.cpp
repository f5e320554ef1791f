/*
 * Loads animations from XML and works out what a track shows at a given time. animations::find()
 * reads a file by name and keeps the result, while read() builds the states with their tracks and
 * notices. Problems are collected instead of stopping at the first, and an animation with any
 * problem is not handed out. The sampling methods depend on this: they index without checks, since
 * a track that was read has at least one moment, moments in order and one value for each.
 */
#include "engine/Animation.h"

#include <map>
#include <pugixml.hpp>

#include "engine/Fields.h"
#include "engine/Log.h"
#include "engine/Resources.h"

namespace engine {

// Finds the last moment that has been reached, or the first one if none has. Of equal moments the
// later wins: for 0, 1, 1, 2 and the time 1 the result is 2, which allows a sudden jump.
std::size_t Animation::Track::step(double time) const {
    std::size_t i = 0;
    while (i + 1 < at.size() && at[i + 1] <= time) ++i;
    return i;
}

const std::string& Animation::Track::picture(double time) const {
    return pictures[step(time)];
}

Vec4 Animation::Track::value(double time) const {
    const std::size_t i = step(time);
    // On and off can't be blended, so they switch at their moment. The first value also holds
    // before its moment and the last one after it. Past this line the two moments differ, so the
    // division is by more than zero.
    if (kind == Kind::Active || i + 1 == at.size() || time <= at[i]) return to[i];
    auto part = static_cast<float>((time - at[i]) / (at[i + 1] - at[i]));
    // Each ease keeps 0 at 0 and 1 at 1. A part of 0.25 becomes about 0.16 with Smooth, 0.06 with
    // In and 0.44 with Out.
    switch (ease) {
        case Ease::Linear: break;
        case Ease::Smooth: part = part * part * (3 - 2 * part); break;
        case Ease::In: part = part * part; break;
        case Ease::Out: part = part * (2 - part); break;
    }
    return to[i] + (to[i + 1] - to[i]) * part;
}

Animation::Found Animation::find(std::string_view name) const {
    // Exact names of all states come first, so "level1" wins over "level*" even if its state
    // stands later.
    for (const bool exact : {true, false})
        for (const State& state : states)
            for (const std::string& pattern : state.names) {
                if (exact && pattern == name) return {&state, {}};
                const std::size_t star = pattern.find('*');
                // The length check makes the star cover at least one character, and keeps the text
                // before and after it from overlapping in the name.
                if (exact || star == std::string::npos || name.size() < pattern.size() ||
                    !name.starts_with(pattern.substr(0, star)) || !name.ends_with(pattern.substr(star + 1)))
                    continue;
                // For "level*" and "level07" the star is at 5 and the length is 7 + 1 - 6 = 2,
                // which gives "07" and then "7". A number of zeros only ends up empty and doesn't
                // match.
                std::string_view number = name.substr(star, name.size() + 1 - pattern.size());
                if (number.find_first_not_of("0123456789") != std::string_view::npos) continue;
                number.remove_prefix(std::min(number.find_first_not_of('0'), number.size()));
                if (!number.empty()) return {&state, std::string(number)};
            }
    return {};
}

bool readField(AnimationPtr& field, std::string_view text, Component&) {
    field = animations::find(text);
    return text.empty() || field;
}

namespace animations {
namespace {

// Empty parts are left out, so doubled separators do no harm.
std::vector<std::string> split(std::string_view text, char at) {
    std::vector<std::string> parts;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find(at), text.size());
        if (end > 0) parts.emplace_back(text.substr(0, end));
        text.remove_prefix(std::min(text.size(), end + 1));
    }
    return parts;
}

bool readNumber(std::string_view text, double& number) {
    const char* end = text.data() + text.size();
    // The number must fill the whole text, so "1.2s" is refused.
    return std::from_chars(text.data(), end, number).ptr == end && !text.empty();
}

/// Reads a value as its kind writes it: "1.2", "0,40", "#FFFFFF" or "true".
bool readValue(Animation::Kind kind, std::string text, Vec4& value) {
    using Kind = Animation::Kind;
    if (kind == Kind::Active) {
        value = Vec4(text == "true" ? 1 : 0);
        return text == "true" || text == "false";
    }
    if (kind == Kind::Color) {
        Color color;
        const bool good = readColor(text, color);
        value = {color.r, color.g, color.b, color.a};
        return good;
    }
    // A single number counts for both x and y, so a scale of "1.2" is even. Only moves and scales
    // may have two, and a move must.
    const bool pair = text.find(',') != std::string::npos;
    std::replace(text.begin(), text.end(), ',', ' ');
    if (!readNumbers(text, &value.x, pair ? 2 : 1)) return false;
    if (!pair) value.y = value.x;
    value.z = value.w = 1;
    return pair ? kind == Kind::Move || kind == Kind::Scale : kind != Kind::Move;
}

// Each method reports what is wrong and still returns what it has read, so one pass over a file
// lists the problems of all its nodes.
struct Reader {
    std::vector<std::string>& problems;

    template <class... Args>
    void problem(const pugi::xml_node& node, fmt::format_string<Args...> format, Args&&... args) const {
        // Built from the node outwards, skipping nodes without a name. A notice in the state
        // "open" is reported as "'notice' of open".
        std::string path = node.name();
        for (auto above = node; above; above = above.parent())
            if (const char* name = above.attribute("name").value(); *name) path = fmt::format("'{}' of {}", path, name);
        problems.push_back(path + ": " + fmt::format(format, std::forward<Args>(args)...));
    }

    // Without this check a misspelt attribute would go unnoticed and its default would be used.
    void know(const pugi::xml_node& node, std::initializer_list<std::string_view> known) const {
        for (const auto& attribute : node.attributes())
            if (std::find(known.begin(), known.end(), attribute.name()) == known.end())
                problem(node, "there is no '{}'", attribute.name());
    }

    Animation::Event notice(const pugi::xml_node& node) const {
        know(node, {"at", "call"});
        Animation::Event notice;
        // The default of -1 lets a missing moment fail the same check as a negative one.
        notice.at = node.attribute("at").as_double(-1);
        if (notice.at < 0) problem(node, "it needs its moment, 'at'");
        if (!readAction(notice.call, node.attribute("call").value()) || notice.call.empty())
            problem(node, "it cannot call '{}'", node.attribute("call").value());
        return notice;
    }

    Animation::Track track(const pugi::xml_node& node) const {
        know(node, {"of", "field", "at", "to", "ease"});
        Animation::Track track;
        int index = 0;
        if (!readName(index, node.name(), names(track.kind))) problem(node, "there is no such track");
        track.kind = static_cast<Animation::Kind>(index);
        if (!readName(index, node.attribute("ease").as_string("linear"), names(track.ease)))
            problem(node, "there is no ease '{}'", node.attribute("ease").value());
        track.ease = static_cast<Animation::Ease>(index);
        track.of = node.attribute("of").value();
        track.field = node.attribute("field").value();
        // True in both bad cases: a number without a field, and another kind that has one.
        if (track.field.empty() == (track.kind == Animation::Kind::Number))
            problem(node, "a number needs its 'field', and nothing else has one");
        // The first moment may not be below 0, and equal neighbours are allowed. A bad moment
        // still takes its place in the list, so the count below stays right.
        for (const std::string& moment : split(node.attribute("at").value(), ' '))
            if (!readNumber(moment, track.at.emplace_back()) ||
                track.at.back() < (track.at.size() > 1 ? track.at[track.at.size() - 2] : 0))
                problem(node, "'{}' is no moment after the one before", moment);
        for (const std::string& value : split(node.attribute("to").value(), ' '))
            if (track.kind == Animation::Kind::Picture)
                track.pictures.push_back(value);
            else if (!readValue(track.kind, value, track.to.emplace_back()))
                problem(node, "it cannot be '{}'", value);
        // Only one of the two value lists is filled, depending on the kind, so their sum is the
        // number of values.
        if (track.at.empty() || track.at.size() != track.to.size() + track.pictures.size())
            problem(node, "it needs as many moments as values, and one at least");
        return track;
    }

    Animation::State state(const pugi::xml_node& node) const {
        know(node, {"name", "length", "loop", "next"});
        Animation::State state;
        for (const std::string& name : split(node.attribute("name").value(), ',')) {
            const std::size_t from = name.find_first_not_of(' ');
            if (from != std::string::npos)
                state.names.push_back(name.substr(from, name.find_last_not_of(' ') + 1 - from));
        }
        if (state.names.empty()) problem(node, "it needs a name");
        state.loop = node.attribute("loop").as_bool();
        state.next = node.attribute("next").value();
        for (const auto& child : node.children())
            if (std::string_view(child.name()) == "notice")
                state.notices.push_back(notice(child));
            else
                state.tracks.push_back(track(child));
        // A stable sort keeps notices of the same moment in the order of the file.
        std::stable_sort(state.notices.begin(), state.notices.end(),
                         [](const auto& a, const auto& b) { return a.at < b.at; });
        // Without a `length`, a state lasts until its last notice or track value.
        double last = state.notices.empty() ? 0 : state.notices.back().at;
        for (const auto& track : state.tracks)
            if (!track.at.empty()) last = std::max(last, track.at.back());
        state.length = node.attribute("length").as_double(last);
        if (state.length < last) problem(node, "something in it comes after its end");
        if (state.length <= 0 && (state.loop || !state.next.empty())) problem(node, "what goes on needs a length");
        return state;
    }
};

}  // namespace

AnimationPtr read(std::string_view xml, std::vector<std::string>& problems) {
    // The list may already hold problems from elsewhere, so only new ones decide the result.
    const std::size_t before = problems.size();
    pugi::xml_document document;
    const auto result = document.load_buffer(xml.data(), xml.size(), pugi::parse_default);
    if (!result) problems.push_back(fmt::format("{} at {}", result.description(), result.offset));
    auto animation = std::make_shared<Animation>();
    const Reader reader{problems};
    for (const auto& node : document.child("animation").children())
        if (std::string_view(node.name()) == "state")
            animation->states.push_back(reader.state(node));
        else
            reader.problem(node, "only states stand here");
    // Checked after all states are read, since a state may lead to one that stands later.
    for (const auto& state : animation->states)
        if (std::string next = state.next; !next.empty()) {
            // find() matches a star only against a number above zero, so 1 is put in its place:
            // "level*" is looked up as "level1".
            if (const std::size_t star = next.find('*'); star != std::string::npos) next[star] = '1';
            if (!animation->find(next).state) problems.push_back(fmt::format("there is no state '{}'", state.next));
        }
    if (animation->states.empty()) problems.push_back("there is no state in it");
    return problems.size() == before ? animation : nullptr;
}

AnimationPtr find(std::string_view name) {
    static auto* known = new std::map<std::string, AnimationPtr, std::less<>>;
    return resources::Within::firstOf(name, [](const std::string& name) -> AnimationPtr {
        // A null entry marks a file with problems, so it is logged once and not read again. A
        // missing file isn't stored and is looked for each time.
        if (const auto found = known->find(name); found != known->end()) return found->second;
        // Without a colon, npos + 1 wraps to 0 and the prefix is empty. "ui:open" becomes
        // "ui:animations/open", and "open" becomes "animations/open".
        const std::size_t colon = name.find(':') + 1;
        const auto file = resources::read(name.substr(0, colon) + "animations/" + name.substr(colon));
        if (!file) return nullptr;
        std::vector<std::string> problems;
        const AnimationPtr animation = read(*file, problems);
        for (const std::string& problem : problems) logError("the animation {}: {}", name, problem);
        return (*known)[name] = animation;
    });
}

}  // namespace animations

}  // namespace engine
