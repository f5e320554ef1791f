#include <gst/gst.h>

#include "engine/Log.h"
#include "engine/Platform.h"
#include "engine/Services.h"
#include "engine/World.h"

// The desktop's cameras and films. GStreamer works in threads of its own and is started with the first of either, since
// that takes a while; all here runs on the main loop.

namespace engine {
namespace {

struct Free {
    void operator()(GstCaps* caps) const { gst_caps_unref(caps); }
    void operator()(GstSample* sample) const { gst_sample_unref(sample); }
    void operator()(GstMessage* message) const { gst_message_unref(message); }
    void operator()(GError* error) const { g_error_free(error); }
    void operator()(GstStructure* structure) const { gst_structure_free(structure); }
    void operator()(void* object) const { gst_object_unref(object); }
};
template <class T>
using Own = std::unique_ptr<T, Free>;

bool started() {
    static const bool started = [] {
        GError* error = nullptr;
        if (gst_init_check(nullptr, nullptr, &error)) return true;
        logError("no cameras and films: {}", Own<GError>(error)->message);
        return false;
    }();
    return started;
}

TexturePtr textureOf(GstSample& sample) {
    const GstStructure* form = gst_caps_get_structure(gst_sample_get_caps(&sample), 0);
    Bitmap bitmap;
    gst_structure_get(form, "width", G_TYPE_INT, &bitmap.width, "height", G_TYPE_INT, &bitmap.height, nullptr);
    GstBuffer* buffer = gst_sample_get_buffer(&sample);
    bitmap.pixels.resize(static_cast<std::size_t>(bitmap.width) * static_cast<std::size_t>(bitmap.height) * 4);
    gst_buffer_extract(buffer, 0, bitmap.pixels.data(), bitmap.pixels.size());
    return std::make_shared<Texture>(std::move(bitmap));
}

}  // namespace

/// A GStreamer pipeline that delivers the frames of a camera or a film.
class Feed {
public:
    /// `way` leads from the source to the decoder, in the notation of GStreamer. `newestOnly` drops frames that weren't
    /// taken in time.
    Feed(const std::string& way, bool newestOnly) {
        const std::string line = fmt::format(
            "{} ! decodebin ! videoconvert ! appsink name=end caps=video/x-raw,format=RGBA sync=false max-buffers={} "
            "drop={}",
            way, newestOnly ? 1 : 4, newestOnly);
        GError* error = nullptr;
        pipeline_.reset(GST_ELEMENT(gst_object_ref_sink(gst_parse_launch(line.c_str(), &error))));
        if (error) fail(Own<GError>(error)->message);
        end_ = part("end");
    }
    ~Feed() { gst_element_set_state(pipeline_.get(), GST_STATE_NULL); }
    Feed(const Feed&) = delete;

    Own<GstElement> part(const char* name) const {
        return Own<GstElement>(gst_bin_get_by_name(GST_BIN(pipeline_.get()), name));
    }
    void start() {
        if (gst_element_set_state(pipeline_.get(), GST_STATE_PLAYING) == GST_STATE_CHANGE_FAILURE && works())
            fail("it doesn't start");
    }

    void fail(const char* why) {
        if (std::exchange(works_, false)) logError("no pictures: {}", why);
    }

    bool works() {
        const Own<GstBus> bus(gst_element_get_bus(pipeline_.get()));
        while (const Own<GstMessage> message{gst_bus_pop_filtered(bus.get(), GST_MESSAGE_ERROR)}) {
            GError* error = nullptr;
            gst_message_parse_error(message.get(), &error, nullptr);
            fail(Own<GError>(error)->message);
        }
        return works_;
    }

    bool ended() const {
        gboolean ended = FALSE;
        g_object_get(end_.get(), "eos", &ended, nullptr);
        return ended;
    }

    /// Returns the next frame; null if there is none within `patience`.
    Own<GstSample> next(GstClockTime patience = 0) {
        GstSample* sample = nullptr;
        if (works_) g_signal_emit_by_name(end_.get(), "try-pull-sample", patience, &sample);
        return Own<GstSample>(sample);
    }
    /// Waits for the next frame, however long the decoder takes; null at the end of the film. There is a limit, since a
    /// damaged file may bring neither a frame nor an error.
    Own<GstSample> await() {
        Own<GstSample> sample;
        for (int tries = 0; works() && !sample && !ended(); ++tries) {
            if (tries == 500) fail("nothing comes for ten seconds");
            sample = next(GST_SECOND / 50);
        }
        return sample;
    }

    GstElement* pipeline() const { return pipeline_.get(); }

private:
    Own<GstElement> pipeline_, end_;
    bool works_ = true;
};

namespace {

/// The cameras that are connected now, each under a name of its own.
std::vector<std::pair<std::string, Own<GstDevice>>> cameras() {
    std::vector<std::pair<std::string, Own<GstDevice>>> found;
    if (!started()) return found;
    // The monitor goes on watching, so that only the first call takes time.
    static GstDeviceMonitor* const monitor = [] {
        GstDeviceMonitor* monitor = gst_device_monitor_new();
        // Runs without a window must film nobody, so they only see test cameras.
        gst_device_monitor_add_filter(monitor, deviceInfo().headless ? "Video/Source/Test" : "Video/Source", nullptr);
        const Own<GstBus> bus(gst_device_monitor_get_bus(monitor));
        gst_bus_set_flushing(bus.get(), TRUE);  // nobody reads its messages, which would pile up
        gst_device_monitor_start(monitor);
        return monitor;
    }();
    GList* devices = gst_device_monitor_get_devices(monitor);
    for (const GList* each = devices; each; each = each->next) {
        Own<GstDevice> device(GST_DEVICE(each->data));
        char* text = gst_device_get_display_name(device.get());
        const std::string name = text;
        g_free(text);
        std::string own = name;
        const auto taken = [&](const auto& other) { return other.first == own; };
        for (int count = 2; std::any_of(found.begin(), found.end(), taken); ++count)
            own = fmt::format("{} {}", name, count);
        found.emplace_back(own, std::move(device));
    }
    g_list_free(devices);
    return found;
}

/// Of the formats that a camera offers and we can read, the one with the nearest size, at the nearest rate. Null if
/// there is none.
GstCaps* nearest(GstDevice& camera, int width, int height, int rate) {
    const Own<GstCaps> offers(gst_device_get_caps(&camera));
    Own<GstStructure> best;
    int distance = std::numeric_limits<int>::max();
    for (guint i = 0; offers && i < gst_caps_get_size(offers.get()); ++i) {
        Own<GstStructure> offer(gst_structure_copy(gst_caps_get_structure(offers.get(), i)));
        if (!gst_structure_has_name(offer.get(), "video/x-raw") && !gst_structure_has_name(offer.get(), "image/jpeg"))
            continue;
        gst_structure_fixate_field_nearest_int(offer.get(), "width", width);
        gst_structure_fixate_field_nearest_int(offer.get(), "height", height);
        gst_structure_fixate_field_nearest_fraction(offer.get(), "framerate", rate, 1);
        int w = 0, h = 0;
        gst_structure_get(offer.get(), "width", G_TYPE_INT, &w, "height", G_TYPE_INT, &h, nullptr);
        const int far = std::abs(w - width) + std::abs(h - height);
        if (far >= distance) continue;
        distance = far;
        best = std::move(offer);
    }
    return best ? gst_caps_new_full(best.release(), nullptr) : nullptr;
}

class Film final : public Video::Clip {
public:
    explicit Film(const std::string& file) : feed_("filesrc name=file ! matroskademux name=film film.video_0", false) {
        g_object_set(feed_.part("file").get(), "location", file.c_str(), nullptr);
        feed_.start();
        open.push_back(this);
    }
    ~Film() override { std::erase(open, this); }

    bool works() { return feed_.works(); }
    bool prepared() const override { return picture_ != nullptr; }
    void play() override { playing_ = true; }
    void pause() override { playing_ = false; }
    bool playing() const override { return playing_; }
    double length() const override { return length_; }
    double time() const override { return time_; }
    void setTime(double seconds) override {
        time_ = std::max(seconds, 0.);
        if (length_ > 0) seek();
    }
    TexturePtr picture() const override { return picture_; }

    static void frame() {
        const auto films = open;
        for (Film* film : films)
            if (std::find(open.begin(), open.end(), film) != open.end()) film->move();
    }

private:
    void move() {
        if (!feed_.works() || (length_ <= 0 && !begin())) return;
        const double before = time_;
        if (playing_ && prepared()) time_ = std::min(time_ + world().gameDelta(), length_);
        show();
        if (before < length_ && time_ >= length_) ended();
    }

    /// A film can be asked for its length, or to seek, only once its first frame is there. Returns false until then,
    /// and if the film has no length.
    bool begin() {
        next_ = next();
        if (!next_) return false;
        gint64 length = 0;
        gst_element_query_duration(feed_.pipeline(), GST_FORMAT_TIME, &length);
        length_ = static_cast<double>(length) / GST_SECOND;
        if (length_ <= 0) feed_.fail("the film doesn't say how long it is");
        if (time_ > 0) seek();
        return length_ > 0;
    }

    void seek() {
        time_ = std::min(time_, length_);
        next_.reset();
        gst_element_seek_simple(feed_.pipeline(), GST_FORMAT_TIME,
                                static_cast<GstSeekFlags>(GST_SEEK_FLAG_FLUSH | GST_SEEK_FLAG_ACCURATE),
                                std::llround(time_ * GST_SECOND));
    }

    /// Simulated time waits for the decoder, so that each frame of the client always shows the same frame of the film.
    Own<GstSample> next() { return deviceInfo().headless ? feed_.await() : feed_.next(); }

    void show() {
        constexpr double rounding = 0.001;
        Own<GstSample> due;
        while (next_ || (next_ = next())) {
            const auto from = static_cast<double>(GST_BUFFER_PTS(gst_sample_get_buffer(next_.get()))) / GST_SECOND;
            // The first frame is shown at once: in a film with a sound track it begins some milliseconds late.
            if ((due || picture_) && from > time_ + rounding) break;
            due = std::move(next_);
        }
        if (due) picture_ = textureOf(*due);
    }

    static inline std::vector<Film*> open;
    Feed feed_;
    Own<GstSample> next_;
    TexturePtr picture_;
    double time_ = 0, length_ = 0;
    bool playing_ = false;
};

const bool polled = [] {
    world().addPoll(&Film::frame);
    return true;
}();

}  // namespace

std::vector<std::string> Camera::names() {
    std::vector<std::string> names;
    for (const auto& camera : cameras()) names.push_back(camera.first);
    return names;
}

bool Camera::open(const std::string& name, int width, int height, int rate) {
    close();
    for (const auto& [own, device] : cameras()) {
        const Own<GstCaps> form(own == name ? nearest(*device, width, height, rate) : nullptr);
        GstElement* source = form ? gst_device_create_element(device.get(), nullptr) : nullptr;
        if (!source) continue;
        feed_ = std::make_shared<Feed>("capsfilter name=form", true);
        const Own<GstElement> filter = feed_->part("form");
        g_object_set(filter.get(), "caps", form.get(), nullptr);
        gst_bin_add(GST_BIN(feed_->pipeline()), source);
        gst_element_link(source, filter.get());
        feed_->start();
    }
    return feed_ && !lost();
}

void Camera::close() {
    feed_.reset();
    picture_.reset();
}

bool Camera::lost() {
    return feed_ && (!feed_->works() || feed_->ended());
}

TexturePtr Camera::picture() {
    if (const auto newest = feed_ ? feed_->next() : nullptr) picture_ = textureOf(*newest);
    return picture_;
}

std::unique_ptr<Video::Clip> Video::open(const std::string& file) {
    auto film = started() ? std::make_unique<Film>(file) : nullptr;
    return film && film->works() ? std::move(film) : nullptr;
}

}  // namespace engine
