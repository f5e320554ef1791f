/*
 * Checks how stored values are kept, in memory alone and through a secret service on a D-Bus that
 * this process serves itself. A detached thread takes the client's connections, and each call that
 * comes in is noted by name and gets a fixed reply. The tests steer these replies through atomic
 * flags, then compare what the client returns with what heard() says it asked. There is one
 * Desktop per process, so its flags and notes outlast a test that leaves them set.
 */
#include <gio/gio.h>
#include <unistd.h>

#include <atomic>
#include <filesystem>
#include <mutex>
#include <thread>

#include "engine/Loop.h"
#include "engine/Platform.h"

namespace {

using engine::credentials::Answer;

/// A desktop's D-Bus with a secret service that answers just enough for the client. It is there until the process ends:
/// the bus still brings it messages, in a thread of its own, when the test is over.
class Desktop {
public:
    // The object is never deleted, so no destructor takes the mutex or the context away from
    // threads that still use them. The first call returns once the bus has its address in the
    // environment, so a test calls this before the client first looks for a bus.
    static Desktop& open() {
        static Desktop& desktop = *new Desktop;
        return desktop;
    }

    /// `locked`: the key ring needs its password first. `asks`: storing a value opens a window. Such a window stays
    /// open, whatever the client says.
    std::atomic<bool> locked = false, asks = false;
    // The wait comes before a call is noted, so heard() shows nothing of the calls held back until
    // this is cleared.
    std::atomic<bool> silent = false;  // while it is, answers wait
    /// The client's calls since the last time.
    std::string heard() {
        // Calls are noted in the thread that brings the messages, while the test reads here.
        const std::lock_guard guard(mutex_);
        // Reading empties the notes, so a later comparison covers only what came after this one.
        return std::exchange(heard_, {});
    }

private:
    // Waits for `open_`, which run() sets after the address is in the environment. Without that, a
    // client could look for the bus before it exists.
    Desktop() {
        std::thread([this] { run(); }).detach();
        while (!open_) std::this_thread::yield();
    }
    void run() {
        // A GDBusServer reports new connections in the context that was the thread's default when
        // it was made. This must therefore come before the server, or the signal would go to the
        // main context, which this loop does not serve.
        g_main_context_push_thread_default(context_);
        char* id = g_dbus_generate_guid();
        GDBusServer* server =
            g_dbus_server_new_sync("unix:tmpdir=/tmp", G_DBUS_SERVER_FLAGS_NONE, id, nullptr, nullptr, nullptr);
        g_free(id);
        g_signal_connect(server, "new-connection", G_CALLBACK(&Desktop::connected), this);
        g_dbus_server_start(server);
        setenv("DBUS_SESSION_BUS_ADDRESS", g_dbus_server_get_client_address(server), 1);
        // The start of the loop sets `open_` once, then the loop runs without end.
        for (open_ = true;;) g_main_context_iteration(context_, TRUE);
    }
    static gboolean connected(GDBusServer*, GDBusConnection* client, gpointer self) {
        // The extra reference keeps the connection alive after this signal; it is not given back,
        // as the desktop stays until the process ends.
        g_dbus_connection_add_filter(static_cast<GDBusConnection*>(g_object_ref(client)), &Desktop::message, self,
                                     nullptr);
        return TRUE;
    }
    // A filter sees both directions. What goes out passes unchanged, or the replies would be lost
    // too. What comes in is answered here and used up: null tells GDBus that nothing is left to
    // handle, and the filter owns the message, so it must release it.
    static GDBusMessage* message(GDBusConnection* client, GDBusMessage* message, gboolean incoming, gpointer self) {
        if (!incoming) return message;
        static_cast<Desktop*>(self)->answer(client, message);
        g_object_unref(message);
        return nullptr;
    }
    void answer(GDBusConnection* client, GDBusMessage* message) {
        const std::string call = g_dbus_message_get_member(message);
        while (silent) std::this_thread::yield();
        {
            const std::lock_guard guard(mutex_);
            heard_ += call + " ";
            // The wanted name follows without a space after it. "SearchItems password" thus ends
            // in the name, which a test gets by cutting after the last space.
            if (call == "SearchItems") {
                const char* name = "";
                GVariant* wanted = g_variant_get_child_value(g_dbus_message_get_body(message), 0);
                // The name points into `wanted`, so it is copied to `heard_` before the reference
                // is dropped. It stays empty if the search has no such attribute.
                g_variant_lookup(wanted, "name", "&s", &name);
                heard_ += name;
                g_variant_unref(wanted);
            }
        }
        const char* cipher = "";
        if (call == "OpenSession") g_variant_get_child(g_dbus_message_get_body(message), 0, "&s", &cipher);
        const bool ring = g_dbus_message_get_path(message) == std::string("/ring");
        GDBusMessage* reply = g_dbus_message_new_method_reply(message);
        // The same name that GetNameOwner gives as the owner of the service, so the reply appears
        // to come from it.
        g_dbus_message_set_sender(reply, ":1.2");
        // In replies of the secret service the path '/' means that no prompt is needed, and
        // another path names one that the client must show. '/window' is such a prompt; a call to
        // it gets the empty reply at the end, and no signal ever says that it is completed.
        g_dbus_message_set_body(
            reply, g_variant_new_parsed(call == "Hello"                ? "(':1.1',)"
                                        : call == "GetNameOwner"       ? "(':1.2',)"
                                        : call == "StartServiceByName" ? "(uint32 2,)"
                                        : call == "OpenSession"        ? "(<''>, objectpath '/session')"
                                        : call == "ReadAlias"          ? "(objectpath '/ring',)"
                                        : call == "GetAll" && !ring    ? "({'Collections': <[objectpath '/ring']>},)"
                                        : call == "GetAll" && locked   ? "({'Locked': <true>},)"
                                        : call == "GetAll"             ? "({'Locked': <false>},)"
                                        : call == "SearchItems"        ? "(@ao [], @ao [])"
                                        : call == "Unlock"             ? "(@ao [], objectpath '/window')"
                                        : call == "CreateItem" && asks ? "(objectpath '/', objectpath '/window')"
                                        : call == "CreateItem"         ? "(objectpath '/item', objectpath '/')"
                                                                       : "()"));
        // An error takes the place of the reply made above. Sessions are refused unless the client
        // asks for "plain", since nothing here can agree on a key.
        const char* error = call == "CreateItem" && locked ? "org.freedesktop.Secret.Error.IsLocked"
                            : call == "OpenSession" && cipher != std::string("plain")
                                ? "org.freedesktop.DBus.Error.NotSupported"
                                : nullptr;
        if (error) {
            g_object_unref(reply);
            reply = g_dbus_message_new_method_error_literal(message, error, "");
        }
        g_dbus_connection_send_message(client, reply, G_DBUS_SEND_MESSAGE_FLAGS_NONE, nullptr, nullptr);
        g_object_unref(reply);
    }

    // The fields are ready before the constructor's body starts the thread that uses them.
    GMainContext* context_ = g_main_context_new();
    std::atomic<bool> open_ = false;
    std::mutex mutex_;
    std::string heard_;
};

// Unreadable and None differ: before anything is stored the answer is unknown, while after
// remove() the value is known to be absent.
TEST(CredentialsTest, MemoryKeepsOnlyStoredValues) {
    engine::credentials::keepInMemory();
    EXPECT_EQ(engine::credentials::load("password").answer, Answer::Unreadable);
    EXPECT_TRUE(engine::credentials::save("password", "secret"));
    EXPECT_EQ(engine::credentials::load("password").value, "secret");
    EXPECT_TRUE(engine::credentials::remove("password"));
    EXPECT_EQ(engine::credentials::load("password").answer, Answer::None);
}

TEST(CredentialsTest, EachDataFolderHasEntriesOfItsOwn) {
    namespace fs = std::filesystem;
    Desktop& desktop = Desktop::open();
    engine::credentials::patience = 10;
    const fs::path home = fs::canonical(testing::TempDir()) / fmt::format("home-{}", getpid());
    // The byte 0xff is not valid UTF-8, and D-Bus strings must be, so such a path can only be sent
    // in an escaped form.
    const std::string usual = home / "usual", other = home / "other \xff";
    // Gives the name under which the client searches for "password" when it uses `folder`. This
    // relies on SearchItems being the last call that load() makes.
    const auto name = [&](const std::string& folder) {
        engine::credentials::useFolder(folder, usual);
        EXPECT_EQ(engine::credentials::load("password").answer, Answer::None);
        const std::string heard = desktop.heard();
        return heard.substr(heard.rfind(' ') + 1);
    };
    fs::create_directories(other);
    const std::string apart = name(other);
    // The space becomes %20 and the byte 0xff becomes %FF.
    EXPECT_THAT(apart, testing::EndsWith("/other%20%FF/password"));
    fs::create_directories(usual);
    fs::create_directory_symlink("other \xff", home / "link");
    // A slash at the end or a link to the folder must not lead to a second set of entries.
    EXPECT_EQ(name(other + "/"), apart);
    EXPECT_EQ(name(home / "link"), apart);
    // The usual folder gets the bare name, without a path.
    EXPECT_EQ(name(usual + "/"), "password");
    fs::remove_all(home);
}

TEST(CredentialsTest, ALockedOrSilentKeyRingIsNotAskedAgain) {
    Desktop& desktop = Desktop::open();
    engine::credentials::patience = 10;
    EXPECT_TRUE(engine::credentials::save("password", "old"));
    EXPECT_THAT(desktop.heard(), testing::HasSubstr("CreateItem"));
    // From here CreateItem fails with IsLocked. The changes report false, yet load() goes on to
    // answer with the latest of them.
    desktop.locked = true;
    EXPECT_FALSE(engine::credentials::save("password", "new"));
    EXPECT_EQ(engine::credentials::load("password").value, "new");
    EXPECT_FALSE(engine::credentials::remove("password"));
    EXPECT_EQ(engine::credentials::load("password").answer, Answer::None);
    EXPECT_THAT(desktop.heard(), testing::Not(testing::HasSubstr("Unlock")));

    desktop.locked = false;
    desktop.asks = true;
    // The window never closes, so save() ends only when the patience does; a short one keeps the
    // test quick.
    engine::credentials::patience = 1;
    EXPECT_FALSE(engine::credentials::save("password", "secret"));
    EXPECT_THAT(desktop.heard(), testing::HasSubstr("Prompt"));
    EXPECT_FALSE(engine::credentials::remove("password"));
    // The client has given up on the key ring by now: even a name it has not asked for yet is
    // Unreadable, and no further call is heard.
    EXPECT_EQ(engine::credentials::load("other").answer, Answer::Unreadable);
    EXPECT_EQ(desktop.heard(), "");
}

TEST(CredentialsTest, ChangesReachASlowKeyRingInOrderBeforeTheClientEnds) {
    Desktop& desktop = Desktop::open();
    desktop.silent = true;
    engine::credentials::patience = 0.01;
    EXPECT_EQ(engine::credentials::load("password").answer, Answer::Unreadable);
    EXPECT_FALSE(engine::credentials::isBusy()) << "only changes can be lost";
    EXPECT_FALSE(engine::credentials::save("password", "secret"));
    EXPECT_FALSE(engine::credentials::remove("password"));
    engine::deviceInfo().headless = true;
    engine::deviceInfo().dataFolder = testing::TempDir();
    int waits = 3;
    engine::loop().finish = [&] {
        // The counter goes 2, 1, 0, so answers are held back through two calls and released at the
        // third. The loop must therefore go on calling `finish` while changes are under way.
        desktop.silent = --waits > 0;
        return false;
    };
    engine::loop().quit();
    engine::loop().run([] {});
    // The item made by save() has to come before the search made by remove(); the other order
    // would leave the removed value in the key ring.
    EXPECT_THAT(desktop.heard(), testing::ContainsRegex("CreateItem.* SearchItems"));
}

}  // namespace
