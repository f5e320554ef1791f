/*
 * Asks the desktop portal to show its file chooser and passes the outcome to permission() and
 * picked(). One question can be open at a time, held in a static pointer where the GLib callbacks
 * find it. pick() creates it and requests the session bus, then connected() sends the request,
 * asked() learns that the chooser is open and answered() takes the file. These callbacks run while
 * the poll added by pick() turns GLib's main context.
 */
#include <gio/gio.h>

#include "engine/Platform.h"
#include "engine/Services.h"
#include "engine/World.h"

namespace engine {
namespace {

/// A request to the desktop's own file chooser, which is reached over the session's D-Bus.
struct Question {
    std::string title, type, request{};
    bool shown = false;      // whether the chooser is open
    bool withdrawn = false;  // whether to close it as soon as it is
    GDBusConnection* bus = nullptr;
    guint subscription = 0;

    // Null while nothing is asked. The callbacks get no user data and look here instead.
    static std::unique_ptr<Question>& open() {
        static std::unique_ptr<Question> question;
        return question;
    }
    ~Question() {
        // The subscription belongs to the connection, so it ends first, while our reference still
        // keeps the connection alive.
        if (subscription) g_dbus_connection_signal_unsubscribe(bus, subscription);
        if (bus) g_object_unref(bus);
    }

    static void connected(GObject*, GAsyncResult* result, gpointer) {
        // The question still exists here, since withdraw() only marks one whose chooser isn't
        // shown yet.
        Question& self = *open();
        self.bus = g_bus_get_finish(result, nullptr);
        if (!self.bus || self.withdrawn) return finish("Unavailable", {});
        // The portal builds the request's path from our bus name, without the colon and with
        // underscores for dots: ":1.42" and the token "picture1" end in "request/1_42/picture1".
        std::string sender = g_dbus_connection_get_unique_name(self.bus) + 1;
        std::replace(sender.begin(), sender.end(), '.', '_');
        static int count = 0;
        const std::string token = fmt::format("picture{}", ++count);
        self.request = "/org/freedesktop/portal/desktop/request/" + sender + "/" + token;
        // Subscribed before the call, so that even a quick answer finds a listener. The portal
        // sends the signal to us directly, which is why no match rule is needed.
        self.subscription = g_dbus_connection_signal_subscribe(
            self.bus, nullptr, "org.freedesktop.portal.Request", "Response", self.request.c_str(), nullptr,
            G_DBUS_SIGNAL_FLAGS_NO_MATCH_RULE, &Question::answered, nullptr, nullptr);

        GVariantBuilder options;
        g_variant_builder_init(&options, G_VARIANT_TYPE_VARDICT);
        g_variant_builder_add(&options, "{sv}", "handle_token", g_variant_new_string(token.c_str()));
        // Most photos are JPEG files, which also serve callers that ask for PNG.
        g_variant_builder_add(
            &options, "{sv}", "filters",
            g_variant_new_parsed("[('PNG, JPEG', [(@u 1, %s), (1, 'image/jpeg')])]", self.type.c_str()));
        g_dbus_connection_call(self.bus, "org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop",
                               "org.freedesktop.portal.FileChooser", "OpenFile",
                               g_variant_new("(ssa{sv})", "", self.title.c_str(), &options), G_VARIANT_TYPE("(o)"),
                               G_DBUS_CALL_FLAGS_NONE, -1, nullptr, &Question::asked, nullptr);
    }

    static void asked(GObject* bus, GAsyncResult* result, gpointer) {
        GVariant* answer = g_dbus_connection_call_finish(G_DBUS_CONNECTION(bus), result, nullptr);
        if (!answer) return finish("Unavailable", {});
        const char* request = "";
        g_variant_get(answer, "(&o)", &request);
        // The reply counts only if its path is that of the open question. `request` points into
        // `answer`, which is therefore released last.
        if (open() && open()->request == request) {
            open()->shown = true;
            if (open()->withdrawn) PhotoPicker::get().withdraw();
        }
        g_variant_unref(answer);
    }

    static void answered(GDBusConnection*, const char*, const char*, const char*, const char*, GVariant* answer,
                         gpointer) {
        std::optional<std::string> file;
        GVariant* details = g_variant_get_child_value(answer, 1);
        const char** addresses = nullptr;
        // Without an address, or with one that isn't a local file, `file` stays empty. The strings
        // belong to `details`, and only the array is ours to free.
        if (g_variant_lookup(details, "uris", "^a&s", &addresses) && addresses[0]) {
            if (char* path = g_filename_from_uri(addresses[0], nullptr, nullptr)) {
                file = path;
                g_free(path);
            }
        }
        g_free(addresses);
        g_variant_unref(details);
        finish("Granted", file);
    }

    static void finish(const std::string& permission, const std::optional<std::string>& file) {
        const bool withdrawn = open() && open()->withdrawn;
        // Ended before the calls below, so that picked() may start a new question with pick(). A
        // withdrawn question ends silently.
        open().reset();
        if (withdrawn) return;
        PhotoPicker::get().permission(permission);
        PhotoPicker::get().picked(file);
    }
};

}  // namespace

void PhotoPicker::pick(const std::string& title, const std::string& type) {
    // The open question goes on with its own title and type.
    if (Question::open()) {  // the player is choosing, or will as soon as the chooser is open
        Question::open()->withdrawn = false;
        return;
    }
    if (deviceInfo().headless) {
        permission("Unavailable");
        return picked({});
    }
    static const bool polled = [] {
        world().addPoll([] {
            while (Question::open() && g_main_context_iteration(nullptr, FALSE)) continue;
        });
        return true;
    }();
    static_cast<void>(polled);
    // The temporary is copied while it has neither connection nor subscription, so its destructor
    // releases nothing.
    Question::open() = std::make_unique<Question>(Question{title, type});
    g_bus_get(G_BUS_TYPE_SESSION, nullptr, &Question::connected, nullptr);
}

void PhotoPicker::withdraw() {
    auto& question = Question::open();
    if (!question) return;
    question->withdrawn = true;
    // Without a shown chooser there is nothing to close yet: connected() or asked() finds the mark
    // and ends the question.
    if (!question->shown) return;
    g_dbus_connection_call(question->bus, "org.freedesktop.portal.Desktop", question->request.c_str(),
                           "org.freedesktop.portal.Request", "Close", nullptr, nullptr, G_DBUS_CALL_FLAGS_NONE, -1,
                           nullptr, nullptr, nullptr);
    g_dbus_connection_flush_sync(question->bus, nullptr, nullptr);  // reset() may end the connection
    question.reset();
}

}  // namespace engine
