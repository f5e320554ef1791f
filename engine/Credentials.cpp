#include <libsecret/secret.h>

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

/// What the secret service did not take: a value, or none for a removed entry.
std::map<std::string, std::optional<std::string>, std::less<>>& memory() {
    static std::map<std::string, std::optional<std::string>, std::less<>> memory;
    return memory;
}

/// One question to the secret service, given up when it takes too long.
class Question {
public:
    Question() {
        g_main_context_push_thread_default(context());
        cancel_ = g_cancellable_new();
    }
    ~Question() {
        if (result_) g_object_unref(result_);
        g_object_unref(cancel_);
        g_main_context_pop_thread_default(context());
    }
    Question(const Question&) = delete;
    Question& operator=(const Question&) = delete;

    GCancellable* cancel() const { return cancel_; }
    static void answered(GObject*, GAsyncResult* result, gpointer self) {
        static_cast<Question*>(self)->result_ = G_ASYNC_RESULT(g_object_ref(result));
    }
    GAsyncResult* answer() {
        GSource* limit = g_timeout_source_new(static_cast<guint>(patience * 1000));
        g_source_set_callback(
            limit,
            [](gpointer cancel) {
                g_cancellable_cancel(G_CANCELLABLE(cancel));
                return G_SOURCE_REMOVE;
            },
            cancel_, nullptr);
        g_source_attach(limit, context());
        while (!result_) g_main_context_iteration(context(), TRUE);
        g_source_destroy(limit);
        g_source_unref(limit);
        return result_;
    }

private:
    static GMainContext* context() {
        static GMainContext* context = g_main_context_new();
        return context;
    }
    GCancellable* cancel_;
    GAsyncResult* result_ = nullptr;
};

bool succeeded(GError* error) {
    const bool good = !error;
    g_clear_error(&error);
    return good;
}

}  // namespace

Entry load(std::string_view name) {
    if (const auto known = memory().find(name); known != memory().end())
        return known->second ? Entry{Answer::Found, *known->second} : Entry{Answer::None, {}};
    if (memoryOnly) return {Answer::Unreadable, {}};

    Question question;
    GHashTable* wanted = secret_attributes_build(&schema, "name", std::string(name).c_str(), nullptr);
    // Without the flag that unlocks: nobody answers the desktop's question for a password that fast.
    secret_service_search(nullptr, &schema, wanted, SECRET_SEARCH_LOAD_SECRETS, question.cancel(), &Question::answered,
                          &question);
    g_hash_table_unref(wanted);
    GError* error = nullptr;
    GList* items = secret_service_search_finish(nullptr, question.answer(), &error);
    if (!succeeded(error)) return {Answer::Unreadable, {}};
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
    const std::string key(name);
    memory()[key] = std::string(value);
    if (memoryOnly) return true;

    Question question;
    SecretValue* secret = secret_value_new(value.data(), static_cast<gssize>(value.size()), "text/plain");
    secret_password_store_binary(&schema, SECRET_COLLECTION_DEFAULT, key.c_str(), secret, question.cancel(),
                                 &Question::answered, &question, "name", key.c_str(), nullptr);
    secret_value_unref(secret);
    GError* error = nullptr;
    secret_password_store_finish(question.answer(), &error);
    if (!succeeded(error)) return false;
    memory().erase(key);
    return true;
}

bool remove(std::string_view name) {
    const std::string key(name);
    memory()[key] = std::nullopt;
    if (memoryOnly) return true;

    Question question;
    secret_password_clear(&schema, question.cancel(), &Question::answered, &question, "name", key.c_str(), nullptr);
    GError* error = nullptr;
    secret_password_clear_finish(question.answer(), &error);
    if (!succeeded(error)) return false;
    memory().erase(key);
    return true;
}

void keepInMemory() {
    memoryOnly = true;
}

}  // namespace engine::credentials
