#include <libsecret/secret.h>

#include <filesystem>

#include "engine/Platform.h"

namespace engine::credentials {
namespace {

const SecretSchema schema = {"social-games.credential",
                             SECRET_SCHEMA_NONE,
                             {{"name", SECRET_SCHEMA_ATTRIBUTE_STRING}},
                             0,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr,
                             nullptr};

bool memoryOnly = false;

/// Stands before the names of all entries; see useFolder().
std::string prefix;

/// Entries that the secret service did not take: a value, or none for a removed entry.
std::map<std::string, std::optional<std::string>, std::less<>>& memory() {
    static std::map<std::string, std::optional<std::string>, std::less<>> memory;
    return memory;
}

/// A question to the secret service. After one without an answer no more are asked, since each would make the player
/// wait for `patience` seconds.
class Question {
public:
    Question() { g_main_context_push_thread_default(context()); }
    ~Question() {
        g_main_context_pop_thread_default(context());
        if (open_->answer) return;
        g_cancellable_cancel(open_->cancel);
        unanswered().push_back(std::move(open_));  // a late answer is still written into it
    }
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;

    static bool possible() { return !memoryOnly && unanswered().empty(); }
    GCancellable* cancel() const { return open_->cancel; }
    gpointer place() const { return open_.get(); }
    static void answered(GObject*, GAsyncResult* answer, gpointer place) {
        static_cast<Open*>(place)->answer = G_ASYNC_RESULT(g_object_ref(answer));
    }
    /// Waits for the answer; null if none comes in time.
    GAsyncResult* answer() {
        bool late = false;
        GSource* limit = g_timeout_source_new(static_cast<guint>(patience * 1000));
        g_source_set_callback(
            limit,
            [](gpointer late) -> gboolean {
                *static_cast<bool*>(late) = true;
                return G_SOURCE_CONTINUE;
            },
            &late, nullptr);
        g_source_attach(limit, context());
        while (!open_->answer && !late) g_main_context_iteration(context(), TRUE);
        g_source_destroy(limit);
        g_source_unref(limit);
        return open_->answer;
    }

private:
    struct Open {
        GCancellable* cancel = g_cancellable_new();
        GAsyncResult* answer = nullptr;
        ~Open() {
            if (answer) g_object_unref(answer);
            g_object_unref(cancel);
        }
    };
    static std::vector<std::unique_ptr<Open>>& unanswered() {
        static std::vector<std::unique_ptr<Open>> unanswered;
        return unanswered;
    }
    static GMainContext* context() {
        static GMainContext* context = g_main_context_new();
        return context;
    }
    std::unique_ptr<Open> open_ = std::make_unique<Open>();
};

bool succeeded(GError* error) {
    const bool good = !error;
    g_clear_error(&error);
    return good;
}

/// Whether entries can be changed without a window that asks the player for the key ring's password.
bool isOpen() {
    if (!Question::possible()) return false;
    Question question;
    secret_collection_for_alias(nullptr, SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, question.cancel(),
                                &Question::answered, question.place());
    GAsyncResult* answer = question.answer();
    SecretCollection* ring = answer ? secret_collection_for_alias_finish(answer, nullptr) : nullptr;
    const bool open = ring && !secret_collection_get_locked(ring);
    if (ring) g_object_unref(ring);
    return open;
}

}  // namespace

Entry load(std::string_view name) {
    const std::string key = prefix + std::string(name);
    if (const auto known = memory().find(key); known != memory().end())
        return known->second ? Entry{Answer::Found, *known->second} : Entry{Answer::None, {}};
    if (!Question::possible()) return {Answer::Unreadable, {}};

    Question question;
    GHashTable* wanted = secret_attributes_build(&schema, "name", key.c_str(), nullptr);
    // Without the flag that unlocks the key ring: nobody could enter the password within `patience`.
    secret_service_search(nullptr, &schema, wanted, SECRET_SEARCH_LOAD_SECRETS, question.cancel(), &Question::answered,
                          question.place());
    g_hash_table_unref(wanted);
    GAsyncResult* answer = question.answer();
    GError* error = nullptr;
    GList* items = answer ? secret_service_search_finish(nullptr, answer, &error) : nullptr;
    if (!answer || !succeeded(error)) return {Answer::Unreadable, {}};
    if (!items) return {Answer::None, {}};
    Entry entry{Answer::Unreadable, {}};
    if (SecretValue* secret = secret_item_get_secret(SECRET_ITEM(items->data))) {
        gsize size = 0;
        const char* text = secret_value_get(secret, &size);
        entry = {Answer::Found, std::string(text, size)};
        secret_value_unref(secret);
    }
    g_list_free_full(items, g_object_unref);
    return entry;
}

bool save(std::string_view name, std::string_view value) {
    const std::string key = prefix + std::string(name);
    memory()[key] = std::string(value);
    if (!isOpen()) return memoryOnly;

    Question question;
    SecretValue* secret = secret_value_new(value.data(), static_cast<gssize>(value.size()), "text/plain");
    secret_password_store_binary(&schema, SECRET_COLLECTION_DEFAULT, key.c_str(), secret, question.cancel(),
                                 &Question::answered, question.place(), "name", key.c_str(), nullptr);
    secret_value_unref(secret);
    GAsyncResult* answer = question.answer();
    if (!answer || !secret_password_store_finish(answer, nullptr)) return false;
    memory().erase(key);
    return true;
}

bool remove(std::string_view name) {
    const std::string key = prefix + std::string(name);
    memory()[key] = std::nullopt;
    if (!isOpen()) return memoryOnly;

    Question question;
    secret_password_clear(&schema, question.cancel(), &Question::answered, question.place(), "name", key.c_str(),
                          nullptr);
    GAsyncResult* answer = question.answer();
    GError* error = nullptr;
    if (answer) secret_password_clear_finish(answer, &error);
    if (!answer || !succeeded(error)) return false;
    memory().erase(key);
    return true;
}

void useFolder(const std::string& folder, const std::string& usual) {
    namespace fs = std::filesystem;
    std::error_code none;
    prefix.clear();
    if (fs::equivalent(folder, usual, none)) return;
    // The key ring takes UTF-8 only, which the name of a folder need not be.
    char* name = g_uri_escape_string(fs::canonical(folder, none).c_str(), "/", TRUE);
    prefix = std::string(name) + "/";
    g_free(name);
}

void keepInMemory() {
    memoryOnly = true;
}

}  // namespace engine::credentials
