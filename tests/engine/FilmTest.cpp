/*
 * Makes short WebM films with GStreamer and plays them through the engine, one world frame of 0.1
 * seconds at a time. Red, green and blue fill half a second each, so the colour of the middle
 * pixel tells which part of the film is shown, and a string of such letters records a whole run.
 * The last test registers a device provider of its own, whose webcams draw one colour each. Film
 * files carry the process id in their names, and each test removes its own at the end.
 */
#include <gst/gst.h>

#include <filesystem>

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Platform.h"
#include "engine/Resources.h"
#include "engine/Services.h"
#include "engine/World.h"
#include "services/ZQVideo.h"

namespace {

using namespace engine;

/// The strongest colour of the middle pixel: 'r', 'g' or 'b'; a blank if there is no picture.
char hue(const TexturePtr& picture) {
    if (!picture) return ' ';
    Bitmap pixels = picture->bitmap();
    const std::uint8_t* pixel = pixels.at(pixels.width / 2, pixels.height / 2);
    // The place of the largest of three bytes picks the letter: 0, 0, 255 gives place 2 and so
    // 'b'. Among equals the first wins, so a black pixel counts as 'r'.
    return "rgb"[std::max_element(pixel, pixel + 3) - pixel];
}

// 15 buffers of 4410 samples are 66150 samples, at 44100 a second 1.5 seconds, as long as the
// pictures. "film." is the muxer that makeFilm() names.
constexpr const char* sound = " audiotestsrc num-buffers=15 samplesperbuffer=4410 ! vorbisenc ! film.";

/// Half a second each of red, green and blue, as part of a GStreamer pipeline.
std::string pictures() {
    // `concat` plays its inputs one after the other. Each gives 5 pictures at 10 a second, half a
    // second, so the film lasts 1.5 seconds.
    std::string line = " concat name=all ! vp8enc ! film.";
    for (const char* colour : {"red", "green", "blue"})
        line += fmt::format(
            " videotestsrc num-buffers=5 pattern={} ! video/x-raw,width=64,height=48,framerate=10/1 ! all.", colour);
    return line;
}

// Runs the pipeline to its end and returns the path of the file. Each part of `tracks` has to lead
// to "film.". A second film in the same process replaces the first, as the name holds only the
// process id.
std::string makeFilm(const std::string& tracks = pictures()) {
    const auto file = std::filesystem::temp_directory_path() / fmt::format("film{}.webm", getpid());
    const std::string line = fmt::format("webmmux name=film ! filesink location={}{}", file.string(), tracks);
    gst_init(nullptr, nullptr);
    GstElement* made = gst_parse_launch(line.c_str(), nullptr);
    gst_element_set_state(made, GST_STATE_PLAYING);
    GstBus* bus = gst_element_get_bus(made);
    // Waits without a limit until the file is complete or the pipeline fails. Stopping earlier
    // would leave a film without its end.
    gst_message_unref(gst_bus_timed_pop_filtered(bus, GST_CLOCK_TIME_NONE,
                                                 static_cast<GstMessageType>(GST_MESSAGE_EOS | GST_MESSAGE_ERROR)));
    gst_object_unref(bus);
    // GStreamer requires an element to be in the NULL state before its last reference goes.
    gst_element_set_state(made, GST_STATE_NULL);
    gst_object_unref(made);
    return file.string();
}

// Rewinds the film from within its own `ended` signal, so a clip must bear a change of time while
// it reports its end.
struct Spectator : Tracked {
    void again() {
        ++ends;
        film->setTime(0);
    }
    std::unique_ptr<Video::Clip> film;
    int ends = 0;
};

TEST(FilmTest, AFilmFollowsTheWorldsTime) {
    deviceInfo().headless = true;
    const std::string file = makeFilm();
    Spectator spectator;
    spectator.film = Video::get().open(file);
    ASSERT_TRUE(spectator.film);
    Video::Clip& film = *spectator.film;
    film.ended.connect(&spectator, &Spectator::again);
    film.setTime(0.6);  // before the film is ready for that
    std::string seen;
    const auto watch = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            world().frame(0.1f);
            seen += hue(film.picture());
        }
        return std::exchange(seen, {});
    };
    // 0.6 lies in the green part, from 0.5 to 1.0. The early setTime() was kept until the film was
    // ready, and without play() the time stands still.
    EXPECT_EQ(watch(2), "gg");
    EXPECT_NEAR(film.length(), 1.5, 0.01);
    film.play();
    // From 0.6 the frames reach 0.7 to 0.9 in green, then 1.0 to 1.5 in blue, where the last
    // picture still shows at the end. The rewind leads to 0.1 to 0.4 in red and 0.5 to 0.9 in
    // green: 3 + 6 + 4 + 5 = 18.
    EXPECT_EQ(watch(18), "gggbbbbbbrrrrggggg");
    EXPECT_EQ(spectator.ends, 1);
    film.pause();
    film.setTime(1.2);
    // A new time also shows while the film is paused, and it does not move on.
    EXPECT_EQ(watch(3), "bbb");
    std::filesystem::remove(file);
}

TEST(FilmTest, AViewPlaysItsFilmAgainAndAgain) {
    deviceInfo().headless = true;
    const std::string file = makeFilm();
    Object* object = Object::make("film", &world().scene());
    auto* view = object->add<ZQVideoHelper>();
    view->m_image = object->add<TextureRect>();
    // The view takes its clip relative to the resource folder, so the path to the temporary file
    // is turned into such a one.
    view->m_clip = std::filesystem::relative(file, resources::folder()).string();
    std::string seen;
    for (int i = 0; i < 20; ++i) {
        world().frame(0.1f);
        seen += hue(view->m_image->texture());
    }
    // From the last red picture through green and blue to red again, which proves the repeat. Only
    // a part is compared, since the number of frames before the first picture is left open.
    EXPECT_THAT(seen, testing::HasSubstr("rgggggbbbbbbr"));
    std::filesystem::remove(file);
}

TEST(FilmTest, AFilmWithSoundIsReadyAtOnce) {
    deviceInfo().headless = true;
    const std::string file = makeFilm(pictures() + sound);
    const auto film = Video::get().open(file);
    ASSERT_TRUE(film);
    world().frame(0.1f);
    EXPECT_EQ(hue(film->picture()), 'r');
    std::filesystem::remove(file);
}

TEST(FilmTest, AFileThatIsNoFilmIsNeverReady) {
    deviceInfo().headless = true;
    // `heard` has sound but no pictures, and `cut` is the first half of the same file.
    const std::string heard = makeFilm(sound), cut = heard + ".cut";
    std::filesystem::copy_file(heard, cut, std::filesystem::copy_options::overwrite_existing);
    std::filesystem::resize_file(cut, std::filesystem::file_size(cut) / 2);
    for (const std::string& file : {std::string("/proc/self/exe"), heard, cut}) {
        const auto film = Video::get().open(file);  // null if the fault is found at once
        for (int i = 0; i < 10; ++i) world().frame(0.1f);
        // Either outcome will do: no clip at all, or one that is still not prepared after ten
        // frames.
        EXPECT_FALSE(film && film->prepared()) << file;
    }
    std::filesystem::remove(heard);
    std::filesystem::remove(cut);
}

// Webcams that GStreamer finds through a device provider. Each shows what the GStreamer pipeline `line` draws.
struct Webcam {
    // GObject needs the parent's struct as the first field, here and in the three structs below,
    // since a pointer to an object also serves as a pointer to its parent. The casts rely on it.
    GstDevice device;
    const char* line;
};
struct WebcamClass {
    GstDeviceClass parent;
};
struct Webcams {
    GstDeviceProvider provider;
};
struct WebcamsClass {
    GstDeviceProviderClass parent;
};
G_DEFINE_TYPE(Webcam, webcam, GST_TYPE_DEVICE)
G_DEFINE_TYPE(Webcams, webcams, GST_TYPE_DEVICE_PROVIDER)

void webcam_init(Webcam*) {}
void webcam_class_init(WebcamClass* kind) {
    kind->parent.create_element = [](GstDevice* device, const char*) {
        // TRUE gives the bin a pad for the open end of the line, without which it could not be
        // linked to anything.
        return gst_parse_bin_from_description(reinterpret_cast<Webcam*>(device)->line, TRUE, nullptr);
    };
}

void webcams_init(Webcams*) {}
void webcams_class_init(WebcamsClass* kind) {
    gst_device_provider_class_set_static_metadata(&kind->parent, "Webcams", "Video/Source/Test", "For tests", "Tests");
    kind->parent.start = [](GstDeviceProvider* provider) -> gboolean {
        // Two cameras share a name, so the engine must tell them apart, and their formats differ
        // so that both raw and JPEG pictures are covered. "Loose" fails after three buffers, like
        // a camera that is unplugged.
        for (const auto& [name, form, line] : {
                 std::tuple{"Twin", "video/x-raw,format=YUY2", "videotestsrc is-live=true pattern=red"},
                 {"Twin", "image/jpeg", "videotestsrc is-live=true pattern=blue ! jpegenc"},
                 {"Loose", "video/x-raw", "videotestsrc is-live=true pattern=green ! identity error-after=3"},
             }) {
            // Doubled braces come out of fmt::format() as single ones, which mark a list of frame
            // rates in GStreamer's notation.
            GstCaps* caps = gst_caps_from_string(
                fmt::format("{0},width=320,height=240,framerate=30/1;{0},width=640,height=480,framerate={{15/1,30/1}}",
                            form)
                    .c_str());
            auto* webcam = static_cast<Webcam*>(g_object_new(webcam_get_type(), "display-name", name, "device-class",
                                                             "Video/Source/Test", "caps", caps, nullptr));
            // Set before the device is added, because from then on it can be opened, and
            // create_element reads the line.
            webcam->line = line;
            gst_device_provider_device_add(provider, &webcam->device);
            gst_caps_unref(caps);
        }
        return TRUE;
    };
}

TEST(FilmTest, ACameraShowsWhatItSeesUntilItIsLost) {
    deviceInfo().headless = true;
    gst_init(nullptr, nullptr);
    // Must come before the camera's names are asked for, or the list would lack these devices.
    gst_device_provider_register(nullptr, "webcams", GST_RANK_PRIMARY, webcams_get_type());
    Camera& camera = Camera::get();
    EXPECT_THAT(camera.names(), testing::UnorderedElementsAre("Twin", "Twin 2", "Loose"));
    std::string hues;
    for (const char* name : {"Twin", "Twin 2", "Loose"}) {
        ASSERT_TRUE(camera.open(name, 600, 500, 12)) << name;
        while (!camera.picture() && !camera.lost()) std::this_thread::yield();
        ASSERT_TRUE(camera.picture()) << name;
        // 600 by 500 is not on offer, only 320 by 240 and 640 by 480; the larger one is taken.
        EXPECT_EQ(camera.picture()->width(), 640) << name;
        hues += hue(camera.picture());
    }
    // Either twin may get the plain name, so red and blue can change places. "Loose" is opened
    // last, as the wait below needs its failure.
    EXPECT_THAT(hues, testing::AnyOf("rbg", "brg"));
    while (!camera.lost()) std::this_thread::yield();
    camera.close();
    EXPECT_FALSE(camera.picture() || camera.lost() || camera.open("Gone", 640, 480, 12));
}

}  // namespace
