#include "engine/Sound.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <deque>
#include <mutex>
#include <random>

#include "engine/Class.h"
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/World.h"

namespace engine {
namespace {

using Samples = std::shared_ptr<const std::vector<Uint8>>;  // in the device's format
constexpr std::size_t mostVoices = 64;

/// A clip that is playing. The clips are mixed here because the library's own channels can neither start in the middle
/// nor seek.
struct Voice {
    const SoundSource* source;
    Samples samples;
    std::size_t at;
    float volume, factor;
    bool loop, main;
    /// How loud it is now; none before its first sample. It moves towards the volume, and to 0 once there is no source:
    /// a jump would click.
    std::optional<float> level = {};
    bool ended() const { return at >= samples->size() || (!source && level.value_or(0) == 0); }
};
constexpr double glide = 0.012;  // seconds from silence to full volume

struct Device {
    int rate = 32000, channels = 2;  // the client's sounds have this rate: to convert one would hold up its frame
    Uint16 format = AUDIO_S16SYS;
    std::size_t frameSize() const { return static_cast<std::size_t>(channels * SDL_AUDIO_BITSIZE(format) / 8); }
    std::size_t bytes(double seconds) const {
        return static_cast<std::size_t>(std::max(0., seconds) * rate) * frameSize();
    }
    double seconds(std::size_t bytes) const { return static_cast<double>(bytes / frameSize()) / rate; }

    std::mutex mutex;  // the voices are shared with the device's thread
    std::vector<Voice> voices;
};

void mix(void* data, Uint8* stream, int size) {
    Device& device = *static_cast<Device*>(data);
    const std::lock_guard lock(device.mutex);
    const bool silent = loop().isPaused();            // the clips still go on
    const std::size_t step = 4 * device.frameSize();  // bytes; a step of loudness too small to be heard
    const float change = static_cast<float>(step) / static_cast<float>(device.bytes(glide));
    for (Voice& voice : device.voices) {
        const float volume = silent || !voice.source ? 0 : std::clamp(voice.volume * voice.factor, 0.f, 1.f);
        // the first sample has the full volume: so a knock begins at once
        float& level = voice.level ? *voice.level : voice.level.emplace(volume);
        for (std::size_t done = 0; done < static_cast<std::size_t>(size) && !voice.ended();) {
            std::size_t part = std::min(static_cast<std::size_t>(size) - done, voice.samples->size() - voice.at);
            if (level != volume) {
                part = std::min(part, step);
                level = std::clamp(volume, level - change, level + change);
            }
            SDL_MixAudioFormat(stream + done, voice.samples->data() + voice.at, device.format,
                               static_cast<Uint32>(part), static_cast<int>(std::lround(level * SDL_MIX_MAXVOLUME)));
            done += part;
            voice.at += part;
            if (voice.loop && voice.at >= voice.samples->size()) voice.at = 0;
        }
    }
}

/// Opened when the first sound is needed.
Device& device() {
    static Device& device = []() -> Device& {
        Device& made = *new Device;  // its thread plays on while statics are destroyed
        // If the device has another rate, the library converts the mixed sound, each part alone in the device's thread.
        // 960 frames also become a whole number of frames at 44,100 and 48,000 Hz: a part whose last frame is cut would
        // click.
        const auto open = [&made] {
            return Mix_OpenAudioDevice(made.rate, made.format, made.channels, 960, nullptr,
                                       SDL_AUDIO_ALLOW_CHANNELS_CHANGE) == 0;
        };
        // A machine without a sound device, and every run without a window, plays into nothing at the same pace.
        if (deviceInfo().headless || !open()) {
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
            SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
            if (!open()) logError("no sound: {}", Mix_GetError());
        }
        Mix_QuerySpec(&made.rate, &made.format, &made.channels);
        Mix_SetPostMix(mix, &made);
        return made;
    }();
    return device;
}

/// Changes the speed of short sounds a little, so that chips, cards and clicks are never twice the same. Sounds with a
/// musical note are longer and keep their speed.
void vary(Samples& samples) {
    const Device& d = device();
    if (d.seconds(samples->size()) >= 0.2 || d.format != AUDIO_S16SYS) return;
    static std::minstd_rand luck{std::random_device{}()};
    const double speed = std::uniform_real_distribution(0.95, 1.05)(luck);
    const auto channels = static_cast<std::size_t>(d.channels), frames = samples->size() / d.frameSize();
    const auto* from = reinterpret_cast<const Sint16*>(samples->data());
    std::vector<Uint8> made(static_cast<std::size_t>(static_cast<double>(frames) / speed) * d.frameSize());
    auto* to = reinterpret_cast<Sint16*>(made.data());
    for (std::size_t i = 0; i < made.size() / sizeof *to; ++i) {
        const double at = static_cast<double>(i / channels) * speed;
        const std::size_t before = std::min(static_cast<std::size_t>(at), frames - 1),
                          next = std::min(before + 1, frames - 1);
        to[i] = static_cast<Sint16>(std::lerp(from[before * channels + i % channels],
                                              from[next * channels + i % channels], at - static_cast<double>(before)));
    }
    samples = std::make_shared<const std::vector<Uint8>>(std::move(made));
}

void add(Voice voice) {
    if (!voice.loop && voice.at == 0) vary(voice.samples);
    Device& d = device();
    const std::lock_guard lock(d.mutex);
    std::erase_if(d.voices, [](const Voice& v) { return v.ended(); });
    if (d.voices.size() < mostVoices && !voice.ended()) d.voices.push_back(std::move(voice));
}

void silence(const SoundSource* source, bool onceToo) {
    Device& d = device();
    const std::lock_guard lock(d.mutex);
    for (Voice& voice : d.voices)
        if (voice.source == source && (voice.main || onceToo)) voice.source = nullptr;
}

}  // namespace

class SoundClip {
public:
    explicit SoundClip(std::string path) : path(std::move(path)) {}

    const Samples& load() const {
        if (samples) return samples;
        device();  // decoding needs its format
        std::vector<Uint8> bytes;
        const auto file = resources::read(path).value_or("");
        if (Mix_Chunk* chunk = Mix_LoadWAV_RW(SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), 1)) {
            bytes.assign(chunk->abuf, chunk->abuf + chunk->alen);
            Mix_FreeChunk(chunk);
        } else {
            logError("no sound in {}: {}", path, Mix_GetError());
        }
        return samples = std::make_shared<const std::vector<Uint8>>(std::move(bytes));
    }

    const std::string path;
    mutable Samples samples;
};

SoundClipPtr soundClip(std::string_view name) {
    static std::map<std::string, SoundClipPtr> clips;
    const std::string path = "sounds/" + std::string(name);
    const auto known = clips.find(path);
    if (known != clips.end()) return known->second;
    return resources::has(path) ? clips[path] = std::make_shared<SoundClip>(path) : nullptr;
}

std::string_view nameOf(const SoundClipPtr& clip) {
    if (!clip) return {};
    const std::string_view path = clip->path;
    return path.substr(path.rfind('/') + 1);
}

float lengthOf(const SoundClipPtr& clip) {
    return clip ? static_cast<float>(device().seconds(clip->load()->size())) : 0;
}

namespace {
std::deque<SoundClipPtr> wanted;
// One clip a frame: opening the device and decoding all would hold up the first frame.
const bool loading = [] {
    world().addPoll([] {
        if (wanted.empty()) return;
        wanted.front()->load();
        wanted.pop_front();
    });
    return true;
}();
}  // namespace

void loadSound(const SoundClipPtr& clip) {
    if (clip) wanted.push_back(clip);
}

void unloadSound(const SoundClipPtr& clip) {
    std::erase(wanted, clip);
    if (clip) clip->samples.reset();
}

bool readField(SoundClipPtr& field, std::string_view text, Component&) {
    field = soundClip(text);
    return text.empty() || field;
}

static const Class<SoundSource> declaration = Class<SoundSource>("SoundSource")
                                                  .base<Component>()
                                                  .field("clip", &SoundSource::clip)
                                                  .field("volume", &SoundSource::volume)
                                                  .field("loop", &SoundSource::loop)
                                                  .field("playOnStart", &SoundSource::playOnStart);

// Where a source stands follows the world's time, so that it is the same with and without a device.

void SoundSource::play(float delay) {
    if (!paused_) stop();
    cancelCalls(&SoundSource::begin);
    if (delay > 0)
        callLater(&SoundSource::begin, delay);
    else
        begin();
}

void SoundSource::begin() {
    if (!running() || !(paused_ ? current_ : clip)) return;
    const double position = paused_ ? since_ : 0;
    if (!paused_) {
        current_ = clip;
        looped_ = loop;
    }
    paused_ = false;
    heard_ = true;
    since_ = world().realTime() - position;
    add({this, current_->load(), device().bytes(position), volume, 1, looped_, true});
}

void SoundSource::stop() {
    cancelCalls(&SoundSource::begin);
    if (!current_) return;
    current_ = nullptr;
    paused_ = false;
    silence(this, false);
}

void SoundSource::pause() {
    if (!playing() || isCallPending(&SoundSource::begin)) return;
    since_ = position();
    paused_ = true;
    silence(this, false);
}

bool SoundSource::ended() const {
    return !looped_ && world().realTime() - since_ >= lengthOf(current_);
}

bool SoundSource::playing() const {
    return isCallPending(&SoundSource::begin) || (current_ && !paused_ && !ended());
}

float SoundSource::position() const {
    if (!current_) return 0;
    if (paused_) return static_cast<float>(since_);
    if (ended()) return 0;
    const float length = lengthOf(current_);
    return length > 0 ? static_cast<float>(std::fmod(world().realTime() - since_, length)) : 0;
}

void SoundSource::setPosition(float seconds) {
    if (!current_ || (!paused_ && ended())) return;
    const double position = std::clamp(seconds, 0.f, lengthOf(current_));
    since_ = paused_ ? position : world().realTime() - position;
    Device& d = device();
    const std::lock_guard lock(d.mutex);
    for (Voice& voice : d.voices)
        if (voice.source == this && voice.main) voice.at = d.bytes(position);
}

void SoundSource::setVolume(float wanted) {
    volume = wanted;
    if (!heard_) return;
    Device& d = device();
    const std::lock_guard lock(d.mutex);
    for (Voice& voice : d.voices)
        if (voice.source == this) voice.volume = volume;
}

void SoundSource::playOnce(const SoundClipPtr& clip, float factor) {
    if (!running() || !clip) return;
    heard_ = true;
    add({this, clip->load(), 0, volume, factor, false, false});
}

void SoundSource::engineStart() {
    if (playOnStart) play();
}

void SoundSource::engineDisabled() {
    stop();
    if (std::exchange(heard_, false)) silence(this, true);
}

}  // namespace engine
