/*
 * Reads a text of steps into a list when constructed and then plays that list against the running
 * scene, a little in every update(). A step's method looks at the scene and answers that it waits,
 * is done, or has planned acts in acts_, which update() then carries out one a frame. The methods
 * share next_, through which word() and number() find the current step's words, and reason_, which
 * ends up in the message when a step's time is over. A non-empty failure_ ends the run, so nothing
 * after the first mistake is read or played.
 */
#include "engine/Steps.h"

#include <cctype>
#include <charconv>
#include <cstdio>
#include <fstream>

#include "engine/Clock.h"
#include "engine/Graphic.h"
#include "engine/Http.h"
#include "engine/Input.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Screen.h"
#include "engine/ScrollView.h"
#include "engine/Selectable.h"
#include "engine/Text.h"
#include "engine/Utf8.h"
#include "engine/World.h"

namespace engine {
namespace {

// Both are seconds: how long a step may wait if it gives no limit of its own, and how long a tap
// lasts. The second also spaces the key events and, divided by three, the moves of a drag.
constexpr double patience = 10, fingertip = 0.05;

double now() {
    return std::chrono::duration<double>(Clock::elapsed()).count();
}

bool readNumber(std::string_view text, double& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole word has to be the number, so "5s" is refused, and so are "inf" and "nan", which
    // from_chars accepts.
    return error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
}

// Goes depth first, so found keeps the tree's order, which an index such as Cell[3] counts by. It
// also searches below a match, and an inactive object hides everything under it.
void collect(const Object& object, std::string_view name, std::vector<Object*>& found) {
    for (Object* child : object.children()) {
        if (!child->activeInTree()) continue;
        // Two ancestors of the same name would both find it.
        if (sameName(child->name(), name) && std::find(found.begin(), found.end(), child) == found.end())
            found.push_back(child);
        collect(*child, name, found);
    }
}

Rect wholeScreen() {
    return {0, 0, static_cast<float>(deviceInfo().width), static_cast<float>(deviceInfo().height)};
}

/// Whether an object is on the screen, inside every clip above it, and not faded out.
bool onScreen(const Object& object) {
    Rect view = wholeScreen();
    for (const Object* above = &object; above; above = above->parent()) {
        // A faded group hides what is below it too, so the walk covers the object itself and
        // everything above it.
        if (const auto* group = above->get<CanvasGroup>(); group && group->running() && group->alpha() <= 0)
            return false;
        // An object's own clip cuts what lies below it, not the object, and is left out here.
        if (const auto* clip = above->get<ClipRect>(); clip && clip->running() && above != &object)
            view = view.cut(above->transform().bounds());
    }
    const Rect own = object.transform().bounds();
    if (view.width <= 0 || view.height <= 0) return false;
    // An object without an area, such as a mere holder of others, counts by its position alone.
    return own.width > 0 && own.height > 0 ? own.overlaps(view) : view.contains({own.x, own.y});
}

// Gives the length of the tag that the text starts with, 12 for "<color=#f00>Hi", and 0 for none.
// Tags that aren't listed here therefore stay visible in what shown() returns.
std::size_t tagLength(std::string_view text) {
    for (const char* tag : {"<b>", "</b>", "<color=", "</color>", "<sprite="})
        if (text.starts_with(tag)) return text.find('>') + 1;  // 0 when it never ends
    return 0;
}

/// Returns the text as a person reads it: without tags, on one line.
std::string shown(const Text& text) {
    std::string plain;
    for (std::string_view rest = text.text(); !rest.empty();) {
        const std::size_t tag = text.tags ? tagLength(rest) : 0;
        if (tag == 0) plain += rest[0] == '\n' ? ' ' : rest[0];
        // At least one byte goes each time, or the loop would never end at an ordinary character.
        rest.remove_prefix(std::max<std::size_t>(tag, 1));
    }
    return plain;
}

// Joins the texts of several labels with spaces, so a label "Gold" beside a label "50" can be
// expected as "Gold 50".
std::string textOf(const Object& object) {
    std::string all;
    for (const Text* text : object.findAll<Text>(false)) {
        if (!text->running() || text->text().empty()) continue;
        if (!all.empty()) all += ' ';
        all += shown(*text);
    }
    return all;
}

void describe(const Object& object, int depth, std::string& out) {
    const Rect r = object.transform().bounds();
    // The empty string is padded to twice the depth, which makes the indent: four spaces at depth
    // 2.
    out +=
        fmt::format("{:{}}{}  {:.0f},{:.0f} {:.0f}x{:.0f}", "", depth * 2, object.name(), r.x, r.y, r.width, r.height);
    if (const Text* text = object.get<Text>(); text && text->running()) out += fmt::format(" \"{}\"", shown(*text));
    out += '\n';
    for (const Object* child : object.children())
        if (child->activeInTree()) describe(*child, depth + 1, out);
}

}  // namespace

// The first word of form is also the step's name that read() compares. The lower-case letters in
// arguments give the fewest words after the name and its length the most: "nD" takes one or two.
struct Steps::Command {
    const char* form;       // how it is written, for messages
    const char* arguments;  // n: a name or text, d: a number; a capital letter: it may be left out
    Progress (Steps::*go)();
};
// The letters must suit the words that the method reads, because word() and number() don't check
// how many there are.
const Steps::Command Steps::commands[] = {
    {"wait NAME [SECONDS]", "nD", &Steps::wait},
    {"gone NAME [SECONDS]", "nD", &Steps::gone},
    {"expect NAME \"TEXT\"", "nn", &Steps::expect},
    {"ready NAME", "n", &Steps::ready},
    {"tap NAME", "n", &Steps::tap},
    {"hold NAME SECONDS", "nd", &Steps::hold},
    {"drag NAME DX DY", "ndd", &Steps::drag},
    {"type NAME \"TEXT\"", "nn", &Steps::type},
    {"submit", "", &Steps::submit},
    {"key back|pause|resume", "n", &Steps::key},
    {"server \"COMMAND\"", "n", &Steps::server},
    {"shot FILE.png", "n", &Steps::shot},
    {"dump FILE", "n", &Steps::dump},
    {"quit", "", &Steps::quit},
};

Steps::Steps(std::string_view text, std::string source, std::string server)
    : source_(std::move(source)), server_(std::move(server)) {
    // Blank lines and remarks are counted too, so the number in a message is the one an editor
    // shows.
    for (int line = 1; !text.empty() && !failed(); ++line) {
        // The last line may lack its line break; find() then gives npos, and the end of the text
        // is taken instead.
        const std::size_t end = std::min(text.find('\n'), text.size());
        std::string_view step = text.substr(0, end);
        if (step.ends_with('\r')) step.remove_suffix(1);
        read(line, step);
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    // Without this, a text of nothing but remarks would be done at once and look like a success.
    if (steps_.empty() && !failed()) failure_ = source_ + ": there is no step in it";
}

Steps::~Steps() = default;

void Steps::read(int line, std::string_view text) {
    if (text.starts_with('#')) return;
    std::vector<std::string> words;
    for (std::size_t i = 0; i < text.size();) {
        if (text[i] == ' ' || text[i] == '\t') {
            ++i;
            continue;
        }
        // A quotation mark counts at the start of a word and keeps the blanks up to the next one;
        // there is no way to escape it. The pair "" makes an empty word, with which type() clears
        // a field.
        const bool quoted = text[i] == '"';
        if (quoted) ++i;
        const std::size_t end = quoted ? text.find('"', i) : std::min(text.find_first_of(" \t", i), text.size());
        if (end == std::string_view::npos) return fail(line, text, "a quotation mark is missing");
        words.emplace_back(text.substr(i, end - i));
        // Steps over the closing quotation mark as well, if there was one.
        i = end + quoted;
    }
    if (words.empty()) return;
    // "pause" and "resume" alone are short for "key pause" and "key resume".
    if (words.size() == 1 && (words[0] == "pause" || words[0] == "resume")) words.insert(words.begin(), "key");
    for (const Command& command : commands) {
        const std::string_view form = command.form;
        if (words[0] != form.substr(0, form.find(' '))) continue;
        const std::string_view arguments = command.arguments;
        // For "nD" one word is needed, so with the step's name the line may have two or three
        // words.
        const auto needed = static_cast<std::size_t>(
            std::count_if(arguments.begin(), arguments.end(), [](unsigned char c) { return std::islower(c); }));
        if (words.size() < needed + 1 || words.size() > arguments.size() + 1)
            return fail(line, text, fmt::format("it is written {}", form));
        double value = 0, limit = patience;
        for (std::size_t i = 1; i < words.size(); ++i)
            if (std::tolower(arguments[i - 1]) == 'd') {
                if (!readNumber(words[i], value)) return fail(line, text, fmt::format("'{}' is no number", words[i]));
                // Just the optional number is a time limit. With "wait NAME 0" the limit is 0, so
                // the step fails on its first look if the object isn't in view.
                if (arguments[i - 1] == 'D') limit = value;
            }
        if (words[0] == "key" && words[1] != "back" && words[1] != "pause" && words[1] != "resume")
            return fail(line, text, "the keys are back, pause and resume");
        steps_.push_back({line, std::string(text), std::move(words), command.go, limit});
        return;
    }
    fail(line, text, "there is no such step");
}

void Steps::fail(int line, std::string_view step, std::string_view reason) {
    failure_ = fmt::format("{}:{}: {}: {}", source_, line, step, reason);
    // The loop's inView is optional, and an empty function must not be called.
    if (const std::string seen = loop().inView ? loop().inView() : ""; !seen.empty())
        failure_ += fmt::format(" ({} is on top)", seen);
}

double Steps::number(std::size_t i) const {
    double value = 0;
    // The result can be ignored, since read() has already refused a line whose number can't be
    // read.
    readNumber(word(i), value);
    return value;
}

// While acts_ is empty, the step's method is asked again in every frame, until it is done, has
// planned acts or runs out of time. Steps that are done at once follow one another within a single
// call. A step that acts gets its acts played over the coming frames and isn't asked again
// meanwhile.
void Steps::update() {
    while (!done()) {
        // A negative began_ marks a step that hasn't started, so its waiting time counts from
        // here.
        if (began_ < 0) {
            began_ = now();
            reason_.clear();
        }
        const Step& step = steps_[next_];
        Progress progress = Progress::Acts;
        if (acts_.empty()) {
            progress = (this->*step.go)();
            // Has to come before progress is looked at: a method that failed may have returned
            // Waits or Done.
            if (failed()) return;
            if (progress == Progress::Waits) {
                if (now() - began_ >= step.limit)
                    fail(step.line, step.text, fmt::format("{} within {:g} s", reason_, step.limit));
                return;
            }
            // From here began_ counts for the acts instead of the waiting. A button that took
            // three seconds to appear still gets its press at 0 and its release at 0.05.
            if (progress == Progress::Acts) began_ = now();
        }
        if (progress == Progress::Acts) {
            // The small allowance covers rounding in the summed times. One act a call is the limit
            // even if several are due, so a slow frame can't merge a press with its release.
            if (now() - began_ < acts_[acted_].at - 1e-6) return;
            if (acts_[acted_].act) acts_[acted_].act();
            if (++acted_ < acts_.size()) return;
            // An empty acts_ is what makes update() ask the next step's method.
            acts_.clear();
            acted_ = 0;
        }
        began_ = -1;
        ++next_;
        if (progress == Progress::Acts) return;  // the scene sees the step's last act only in the next frame
    }
}

// Every part of the path is looked for at any depth below what the part before it found. For
// "Shop/Cell[3]" the cells of all objects called Shop are put in one list and the third is kept.
// The search begins with the scene, which is also the answer to an empty name.
std::vector<Object*> Steps::find(std::string_view name) {
    std::vector<Object*> found{&world().scene()};
    while (!name.empty()) {
        const std::size_t end = std::min(name.find('/'), name.size());
        std::string_view part = name.substr(0, end);
        std::size_t index = 0;
        if (const std::size_t open = part.rfind('['); open != std::string_view::npos && part.ends_with(']')) {
            std::from_chars(part.data() + open + 1, part.data() + part.size() - 1, index);
            // If the brackets hold no number above 0, they stay part of the name.
            if (index > 0) part = part.substr(0, open);
        }
        std::vector<Object*> below;
        for (const Object* object : found) collect(*object, part, below);
        // An index past the end gives an empty list, not the last object: [3] of two finds
        // nothing.
        if (index > 0) below = index <= below.size() ? std::vector{below[index - 1]} : std::vector<Object*>();
        found = std::move(below);
        name.remove_prefix(std::min(end + 1, name.size()));
    }
    return found;
}

// Searches anew at every call, because objects come and go between frames. One match in view is
// enough, and reason_ is set even then, so callers write their own afterwards.
Steps::Progress Steps::wait() {
    const auto found = find(word(1));
    reason_ = found.empty() ? "nothing of that name is there" : "it is there, but not in view";
    return std::any_of(found.begin(), found.end(), [](const Object* o) { return onScreen(*o); }) ? Progress::Done
                                                                                                 : Progress::Waits;
}

Steps::Progress Steps::gone() {
    const Progress there = wait();
    // Set after the call, since wait() has just written a reason of its own.
    reason_ = "it did not go";
    return there == Progress::Done ? Progress::Waits : Progress::Done;
}

Steps::Progress Steps::ready() {
    if (wait() == Progress::Waits) return Progress::Waits;
    reason_ = "it cannot be used now";
    const auto found = find(word(1));
    const auto usable = [](const Object* object) {
        // The name may be that of a part, such as a label; the control above it decides.
        const auto* control = object->findAbove<Selectable>();
        return control && control->usable();
    };
    return std::any_of(found.begin(), found.end(), usable) ? Progress::Done : Progress::Waits;
}

Steps::Progress Steps::expect() {
    if (wait() == Progress::Waits) return Progress::Waits;
    for (const Object* object : find(word(1))) {
        // Matches out of view neither satisfy the step nor get into its message.
        if (!onScreen(*object)) continue;
        const std::string text = textOf(*object);
        // A part of the text is enough: "50" is also found in "150 Gold".
        if (text.find(word(2)) != std::string::npos) return Progress::Done;
        reason_ = fmt::format("it shows \"{}\" and not this", text);
    }
    return Progress::Waits;
}

void Steps::then(double pause, std::function<void()> act) {
    acts_.push_back({acts_.empty() ? pause : acts_.back().at + pause, std::move(act)});
}

// Takes the first match that a press would reach, and plans nothing if there is none; reason_ then
// tells about the last one tried.
bool Steps::press(double seconds, Vec2 by) {
    if (wait() == Progress::Waits) return false;
    for (const Object* object : find(word(1))) {
        const Vec2 middle = object->transform().bounds().center();
        if (!wholeScreen().contains(middle)) {
            reason_ = "its middle is not in view";
            continue;
        }
        const Object* top = input().enabled ? input().at(middle) : nullptr;
        // Hitting something below the object counts as hitting it, as with the label on a button.
        if (top != object && !(top && top->isBelow(object))) {
            reason_ = top ? fmt::format("a press in its middle reaches '{}' and not it", top->name())
                          : "a press in its middle reaches nothing";
            continue;
        }
        const auto* list = object->findAbove<ScrollView>();
        if (!input().acceptsPress(middle) || (list && list->isFlinging())) {
            reason_ = "a press in its middle does nothing yet";
            continue;
        }
        constexpr int finger = 0, moves = 10;
        // The place is fixed now and copied into the acts, which run in later frames, when this
        // call's variables are gone.
        then(0, [=] { input().press(finger, middle); });
        if (by != Vec2(0))
            for (int i = 1; i <= moves; ++i)
                then(fingertip / 3, [=] { input().move(finger, middle + by * (static_cast<float>(i) / moves)); });
        then(seconds, [=] { input().release(finger, middle + by); });
        return true;
    }
    return false;
}

Steps::Progress Steps::tap() {
    return press(fingertip) ? Progress::Acts : Progress::Waits;
}
Steps::Progress Steps::hold() {
    return press(number(2)) ? Progress::Acts : Progress::Waits;
}

Steps::Progress Steps::drag() {
    const Vec2 by(number(2), number(3));
    return press(fingertip, by) ? Progress::Acts : Progress::Waits;
}

Steps::Progress Steps::type() {
    // Nothing may be planned while it waits, since a filled acts_ would keep update() from asking
    // again.
    if (!press(fingertip)) return Progress::Waits;
    // Control and A select the old text, so that what follows replaces it. In all, the press comes
    // at 0, the release at 0.05, the keys at 0.1 and 0.15 and the text at 0.2.
    then(fingertip, [] {
        input().key(Key::Control, true);
        input().key(Key::A, true);
    });
    then(fingertip, [] {
        input().key(Key::A, false);
        input().key(Key::Control, false);
    });
    if (word(2).empty()) {
        then(fingertip, [] { input().key(Key::Delete, true); });
        then(fingertip, [] { input().key(Key::Delete, false); });
    } else {
        then(fingertip, [text = word(2)] { input().text(text); });
    }
    return Progress::Acts;
}

// Names no object and waits for nothing: the key goes to whatever takes input at that moment.
Steps::Progress Steps::submit() {
    then(0, [] { input().key(Key::Return, true); });
    then(fingertip, [] { input().key(Key::Return, false); });
    return Progress::Acts;
}

Steps::Progress Steps::key() {
    if (word(1) == "back") {
        then(0, [] { input().key(Key::Back, true); });
        then(fingertip, [] { input().key(Key::Back, false); });
    } else {
        then(0, [pause = word(1) == "pause"] { loop().pause(pause); });
    }
    return Progress::Acts;
}

Steps::Progress Steps::server() {
    const Step& step = steps_[next_];
    if (server_.empty()) {
        fail(step.line, step.text, "the client was started without a server");
        return Progress::Waits;
    }
    // The request is made on the first call and kept over the frames until it is done or the
    // step's time is over.
    if (!request_) {
        request_ = HttpRequest::make("POST", server_ + "/control");
        request_->body = word(1);
        request_->send();
    }
    reason_ = "the server did not answer";
    if (!request_->done()) return Progress::Waits;
    // Empties the member, so that the next "server" step sends a request of its own.
    const auto request = std::exchange(request_, nullptr);
    if (request->ok() && request->status / 100 == 2) {
        // puts() adds a line break itself, and the comparison with "ok" must not see one.
        if (request->answer.ends_with('\n')) request->answer.pop_back();
        if (request->answer != "ok") std::puts(request->answer.c_str());
        return Progress::Done;
    }
    fail(step.line, step.text,
         request->ok() ? fmt::format("the server says {} {}", request->status, request->answer) : request->error);
    return Progress::Waits;
}

void Steps::write(const std::string& path, std::string_view bytes) {
    std::ofstream file(path, std::ios::binary);
    file.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    // Closing writes out what is still buffered, so the one check below covers opening, writing
    // and closing.
    file.close();
    if (!file) fail(steps_[next_].line, steps_[next_].text, "the file cannot be written");
}

Steps::Progress Steps::shot() {
    const auto png = Screen::picture().png();
    if (png.empty())
        fail(steps_[next_].line, steps_[next_].text, "there is no screen to draw it on");
    else
        write(word(1), {reinterpret_cast<const char*>(png.data()), png.size()});
    return Progress::Done;
}

Steps::Progress Steps::dump() {
    std::string tree;
    // The scene itself is left out, and its children stand at the margin.
    for (const Object* object : world().scene().children())
        if (object->activeInTree()) describe(*object, 0, tree);
    write(word(1), tree);
    return Progress::Done;
}

Steps::Progress Steps::quit() {
    quits_ = true;
    // update() adds one after Done, which brings next_ to the end and skips the steps between:
    // with five steps it becomes 4 here and then 5.
    next_ = steps_.size() - 1;
    return Progress::Done;
}

}  // namespace engine
