#include <libsecret/secret.h>

#include <condition_variable>
#include <deque>
#include <filesystem>
#include <future>
#include <mutex>
#include <thread>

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

/// The entries that this run has changed, whether the secret service took that or not. A removed one has no value.
std::map<std::string, std::optional<std::string>, std::less<>>& memory() {
    static std::map<std::string, std::optional<std::string>, std::less<>> memory;
    return memory;
}

bool succeeded(GError* error) {
    const bool good = !error;
    g_clear_error(&error);
    return good;
}

/// The calls to the secret service. They block, so they run in a thread of their own, one after the other. Never
/// destroyed, since that thread may still wait for an answer when the client ends.
class Calls {
public:
    static Calls& all() {
        static Calls& all = *new Calls;
        return all;
    }

    /// Lets the thread make this call after the earlier ones. Returns its answer, or none if that takes longer than
    /// `patience`: the call goes on then, and later ones aren't waited for.
    template <class Call, class Answer = std::invoke_result_t<Call>>
    std::optional<Answer> make(Call call) {
        const auto task = std::make_shared<std::packaged_task<Answer()>>(std::move(call));
        std::future<Answer> answer = task->get_future();
        {
            const std::lock_guard guard(mutex_);
            if (calls_.empty()) begun_ = Clock::now();
            calls_.emplace_back([task] { (*task)(); });
        }
        added_.notify_one();
        late_ = late_ || answer.wait_for(std::chrono::duration<double>(patience)) != std::future_status::ready;
        return late_ ? std::nullopt : std::optional(answer.get());
    }
    /// Whether a call has taken longer than `patience`.
    bool isLate() const { return late_; }
    /// Whether a call still runs. One without an answer for `longest` doesn't count.
    bool isBusy() {
        constexpr std::chrono::seconds longest(10);
        const std::lock_guard guard(mutex_);
        return !calls_.empty() && Clock::now() - begun_ < longest;
    }

private:
    using Clock = std::chrono::steady_clock;
    Calls() {
        std::thread([this] { run(); }).detach();
    }
    void run() {
        for (std::unique_lock lock(mutex_);;) {
            added_.wait(lock, [this] { return !calls_.empty(); });
            const std::function<void()>& call = calls_.front();
            lock.unlock();
            call();
            lock.lock();
            calls_.pop_front();
            begun_ = Clock::now();
        }
    }

    bool late_ = false;
    std::mutex mutex_;  // for what follows
    std::condition_variable added_;
    std::deque<std::function<void()>> calls_;  // the first one runs
    Clock::time_point begun_;                  // when it began
};

/// Whether entries can be changed without a window that asks the player for the key ring's password.
bool isOpen() {
    SecretService* service = secret_service_get_sync(SECRET_SERVICE_NONE, nullptr, nullptr);
    if (!service) return false;
    SecretCollection* ring =
        secret_collection_for_alias_sync(service, SECRET_COLLECTION_DEFAULT, SECRET_COLLECTION_NONE, nullptr, nullptr);
    const bool open = ring && !secret_collection_get_locked(ring);
    if (ring) g_object_unref(ring);
    g_object_unref(service);
    return open;
}

Entry read(const std::string& key) {
    GHashTable* wanted = secret_attributes_build(&schema, "name", key.c_str(), nullptr);
    GError* error = nullptr;
    // Without the flag that unlocks the key ring: nobody could enter the password within `patience`.
    GList* items = secret_service_search_sync(nullptr, &schema, wanted, SECRET_SEARCH_LOAD_SECRETS, nullptr, &error);
    g_hash_table_unref(wanted);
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

bool write(const std::string& key, const std::string& value) {
    if (!isOpen()) return false;
    SecretValue* secret = secret_value_new(value.data(), static_cast<gssize>(value.size()), "text/plain");
    const bool written = secret_password_store_binary_sync(&schema, SECRET_COLLECTION_DEFAULT, key.c_str(), secret,
                                                           nullptr, nullptr, "name", key.c_str(), nullptr);
    secret_value_unref(secret);
    return written;
}

bool erase(const std::string& key) {
    if (!isOpen()) return false;
    GError* error = nullptr;
    secret_password_clear_sync(&schema, nullptr, &error, "name", key.c_str(), nullptr);
    return succeeded(error);
}

}  // namespace

Entry load(std::string_view name) {
    const std::string key = prefix + std::string(name);
    if (const auto known = memory().find(key); known != memory().end())
        return known->second ? Entry{Answer::Found, *known->second} : Entry{Answer::None, {}};
    if (memoryOnly || Calls::all().isLate()) return {Answer::Unreadable, {}};
    return Calls::all().make([key] { return read(key); }).value_or(Entry{Answer::Unreadable, {}});
}

bool save(std::string_view name, std::string_view value) {
    const std::string key = prefix + std::string(name);
    const std::string secret = memory()[key].emplace(value);
    return memoryOnly || Calls::all().make([key, secret] { return write(key, secret); }).value_or(false);
}

bool remove(std::string_view name) {
    const std::string key = prefix + std::string(name);
    memory()[key] = std::nullopt;
    return memoryOnly || Calls::all().make([key] { return erase(key); }).value_or(false);
}

bool isBusy() {
    return !memoryOnly && !memory().empty() && Calls::all().isBusy();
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
