/*
 * Tests the services around the game, such as the store, the social networks, the camera and the
 * photo picker, with a customer that writes down what their signals tell. First they are used as
 * they come, then with scripted ones installed in their place. The desktop's file chooser is
 * tested against a small D-Bus server inside the test, whose address goes into the environment for
 * the engine to find. That server answers on GDBus's own thread, while the customer hears the
 * result in the world's frames, so the test runs frames until something arrives.
 */
#include <gio/gio.h>

#include "engine/Platform.h"
#include "engine/World.h"
#include "tests/support/Services.h"
#include "tests/support/TinyServer.h"

namespace {

using namespace engine;

// Logs the signals as words with a space after each, so one comparison checks their content,
// number and order. It has to listen before it uses the services, as an answer may come during the
// call.
struct Customer : Tracked {
    void onReady() { log += "ready "; }
    void onFailed(Store::Trouble trouble) { log += fmt::format("failed{} ", static_cast<int>(trouble)); }
    void onPurchased(const std::string& id, const std::string& receipt) { log += id + "/" + receipt + " "; }
    void onAnswered(bool in) { log += in ? "in " : "out "; }
    void onPicked(const std::optional<std::string>& file) { log += file.value_or("none") + " "; }
    void listen() {
        Store::get().ready.connect(this, &Customer::onReady);
        Store::get().failed.connect(this, &Customer::onFailed);
        Store::get().purchased.connect(this, &Customer::onPurchased);
        Facebook::get().answered.connect(this, &Customer::onAnswered);
        PhotoPicker::get().picked.connect(this, &Customer::onPicked);
    }
    void use() {
        Store::get().start({"chips"});
        Store::get().buy("chips");
        Facebook::get().login({});
        PhotoPicker::get().pick("", "image/png");
    }
    std::string log;
};

TEST(ServicesTest, MissingServicesReportThatUntilReplaced) {
    deviceInfo().headless = true;
    Customer customer;
    customer.listen();
    customer.use();
    // The store reports its first kind of trouble once, although it was both started and asked to
    // sell. The login and the picker still answer, so a caller isn't left waiting.
    EXPECT_EQ(customer.log, "failed0 out none ");
    EXPECT_TRUE(Camera::get().names().empty());
    EXPECT_FALSE(Video::get().open("clip"));

    Store::install(std::make_unique<ScriptedStore>(std::vector{Store::Product{"chips", "", "", "EUR"}}));
    Facebook::install(std::make_unique<ScriptedNetwork<Facebook>>(SocialNetwork::Token{"t", "7"}));
    PhotoPicker::install(std::make_unique<ScriptedPhotoPicker>("a.png"));
    customer.log.clear();
    // The signals belong to the services that were replaced, so the customer has to connect to the
    // new ones.
    customer.listen();
    customer.use();
    EXPECT_EQ(customer.log, "ready chips/1:chips in a.png ");
    EXPECT_FALSE(Vk::get().available());

    Camera::install(std::make_unique<ScriptedCamera>(std::vector<std::string>{"front"}, Bitmap{}));
    EXPECT_TRUE(Camera::get().open("front", 256, 256, 12));
    // Installing null brings back the missing service, so get() can still be called and opening
    // fails as in the beginning.
    Camera::install(nullptr);
    EXPECT_FALSE(Camera::get().open("front", 256, 256, 12));
}

/// A D-Bus session with nothing on it but a file chooser, which always gives the same answer.
struct FakeBus {
    explicit FakeBus(const char* answer) : answer(answer) {
        char* id = g_dbus_generate_guid();
        // With tmpdir, GDBus picks an unused socket name in that folder, so the real address is
        // known only from the server and is read from it below.
        server = g_dbus_server_new_sync("unix:tmpdir=/tmp", G_DBUS_SERVER_FLAGS_NONE, id, nullptr, nullptr, nullptr);
        g_free(id);
        g_signal_connect(server, "new-connection", G_CALLBACK(&FakeBus::joined), this);
        g_dbus_server_start(server);
        setenv("DBUS_SESSION_BUS_ADDRESS", g_dbus_server_get_client_address(server), 1);
    }
    ~FakeBus() {
        if (peer) g_object_unref(peer);
        g_dbus_server_stop(server);
        g_object_unref(server);
    }
    static gboolean joined(GDBusServer*, GDBusConnection* connection, FakeBus* self) {
        // GDBus drops a connection that nobody holds, so a reference is kept until the destructor.
        // TRUE tells the server that the connection is taken.
        self->peer = G_DBUS_CONNECTION(g_object_ref(connection));
        g_dbus_connection_add_filter(connection, &FakeBus::hear, self, nullptr);
        return TRUE;
    }
    // Runs on GDBus's worker thread for messages in both directions, which is why the flags are
    // atomic. Returning null ends an incoming message here, and as the filter owns it, it has to
    // be released.
    static GDBusMessage* hear(GDBusConnection* connection, GDBusMessage* message, gboolean incoming, gpointer data) {
        if (!incoming) return message;
        const std::string_view what = g_dbus_message_get_member(message);
        GDBusMessage* reply = g_dbus_message_new_method_reply(message);
        FakeBus& self = *static_cast<FakeBus*>(data);
        if (what == "Close") self.ignored = false;
        // The bus gives the client its name in reply to Hello. The other calls, apart from
        // OpenFile, make do with an empty reply.
        if (what == "Hello") g_dbus_message_set_body(reply, g_variant_new("(s)", ":1.7"));
        if (what == "OpenFile") {
            // The options are the third argument. Their token ends the request's path, and the
            // name ":1.7" gives the "1_7" before it, so the client can work out the path in
            // advance.
            GVariant* options = g_variant_get_child_value(g_dbus_message_get_body(message), 2);
            const char* token = "";
            g_variant_lookup(options, "handle_token", "&s", &token);
            self.opened = true;
            while (self.holds) g_usleep(1000);
            const std::string path = fmt::format("/org/freedesktop/portal/desktop/request/1_7/{}", token);
            g_variant_unref(options);
            g_dbus_message_set_body(reply, g_variant_new("(o)", path.c_str()));
            // The answer leaves before the reply to OpenFile, so a client that starts to listen
            // only after the reply would miss it.
            if (!self.ignored)
                g_dbus_connection_emit_signal(connection, nullptr, path.c_str(), "org.freedesktop.portal.Request",
                                              "Response", g_variant_new_parsed(self.answer), nullptr);
        }
        g_dbus_connection_send_message(connection, reply, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
        g_object_unref(reply);
        g_object_unref(message);
        return nullptr;
    }
    const char* answer;
    std::atomic<bool> opened = false;
    std::atomic<bool> holds = false;    // whether the client doesn't hear yet that the chooser is open
    std::atomic<bool> ignored = false;  // whether the player leaves the chooser open, until the client withdraws it
    GDBusServer* server;
    GDBusConnection* peer = nullptr;
};

TEST(ServicesTest, APictureIsChosenWithTheDesktopsFileChooser) {
    deviceInfo().headless = false;
    FakeBus bus("(uint32 0, {'uris': <['file:///home/me/a%20b.png']>})");
    Customer customer;
    customer.listen();
    // The first round picks a file, whose %20 has to become a space. The second gets the code 1
    // without files, as when the player cancels.
    for (const char* heard : {"/home/me/a b.png ", "none "}) {
        customer.log.clear();
        PhotoPicker::get().pick("Choose", "image/png");
        while (customer.log.empty()) {
            g_main_context_iteration(nullptr, FALSE);  // lets the fake bus accept connections
            world().frame(0);
        }
        EXPECT_EQ(customer.log, heard);
        bus.answer = "(uint32 1, @a{sv} {})";
    }
    customer.log.clear();
    bus.ignored = true;
    EXPECT_TRUE(networkUntil([&] {
        // Withdrawing closes the chooser that is left open, which ends the ignoring, so a later
        // pick gets its answer.
        PhotoPicker::get().withdraw();
        PhotoPicker::get().pick("Choose", "image/png");
        g_main_context_iteration(nullptr, FALSE);
        world().frame(0);
        return !customer.log.empty();
    })) << "there is another one after the first was withdrawn";

    bus.ignored = true;
    bus.opened = false;
    // The reply to OpenFile is held back, so the withdrawal below comes when the client can't know
    // yet that the chooser is open. It has to remember that and send Close after the reply.
    bus.holds = true;
    PhotoPicker::get().pick("Choose", "image/png");
    EXPECT_TRUE(networkUntil([&] {
        world().frame(0);
        return bus.opened.load();
    }));
    PhotoPicker::get().withdraw();
    bus.holds = false;
    EXPECT_TRUE(networkUntil([&] {
        world().frame(0);
        return !bus.ignored;
    })) << "it closes";
}

}  // namespace
