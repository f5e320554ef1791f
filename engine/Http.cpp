/*
 * Carries out HTTP requests with libcurl and reports how each one ended. start() creates a
 * Transfer, which sets up the curl handle and begins at once or waits in a queue shared by all
 * requests with a limit. libcurl's callbacks fill the request's headers and answer, and move()
 * looks for a result, an early failure or a timeout. It then calls complete(), which ends the
 * Transfer and calls the receiver.
 */
#include "engine/Http.h"

#include "engine/Clock.h"
#include "engine/CurlHandle.h"
#include "engine/World.h"

namespace engine {
namespace {

// In bytes, 262144 in all. The headers of redirections count too, since headerSize is not reset
// between them.
constexpr std::size_t largestHeaders = 256 << 10;

}  // namespace

struct HttpRequest::Transfer : CurlHandle {
    // A failure is only noted here, and move() reports it later. start() hasn't stored this
    // Transfer yet, so complete() could not take it away.
    explicit Transfer(HttpRequest& request) : CurlHandle(false), request(request) {
        if (!aim(request.url, request.proxy))
            failure = "not an address to ask";
        else if (!setHeaders())
            failure = "a header with a line break";
        else
            begin();
    }
    // Leaving the queue frees the place for the next request; for one that isn't in it, the erase
    // does nothing. libcurl doesn't copy the header list, so it is kept until here.
    ~Transfer() override {
        std::erase(queue(), this);
        curl_slist_free_all(headers);
    }

    bool setHeaders() {
        add("Expect:");  // removes this header: with it, a large body waits a second for servers that don't know it
        // For an empty value, libcurl wants "name;", since "name:" would remove the header
        // instead.
        for (const auto& [name, value] : request.headers) {
            // A line break would start another header, and a zero byte would cut the line short in
            // add(). The length 3 is given because the literal would otherwise end before its zero
            // byte.
            if ((name + value).find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos) return false;
            // The length follows from the body, also after a redirection that drops it.
            if (lowerCase(name) != "content-length") add(value.empty() ? name + ";" : name + ": " + value);
        }
        return true;
    }
    void add(const std::string& line) { headers = curl_slist_append(headers, line.c_str()); }

    // A GET without a body needs no option, as it is libcurl's default. Any other method but HEAD
    // takes the second branch, even with an empty body, and so does a GET with one.
    void begin() {
        const std::string& method = request.method;
        if (method == "HEAD") {
            curl_easy_setopt(curl_, CURLOPT_NOBODY, 1L);
        } else if (method != "GET" || !request.body.empty()) {
            // Must come before the body: libcurl copies as many bytes as this says, and without it
            // would stop at the first zero byte.
            curl_easy_setopt(curl_, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            curl_easy_setopt(curl_, CURLOPT_COPYPOSTFIELDS, request.body.data());
            // The body has made this a POST; this only replaces the word that is sent.
            if (method != "POST") curl_easy_setopt(curl_, CURLOPT_CUSTOMREQUEST, method.c_str());
            // On a connection that was kept open, libcurl would send an unanswered request once more, and an order
            // would count twice.
            if (!request.question) curl_easy_setopt(curl_, CURLOPT_FRESH_CONNECT, 1L);
        }
        curl_easy_setopt(curl_, CURLOPT_HTTPHEADER, headers);
        curl_easy_setopt(curl_, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(curl_, CURLOPT_MAXREDIRS, 10L);
        curl_easy_setopt(curl_, CURLOPT_TIMEOUT_MS, milliseconds(request.timeout));
        // Less than a byte per second for idleTimeout seconds ends the transfer as timed out. A
        // time of 0 turns this off.
        curl_easy_setopt(curl_, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(curl_, CURLOPT_LOW_SPEED_TIME, static_cast<long>(request.idleTimeout));
        curl_easy_setopt(curl_, CURLOPT_ERRORBUFFER, reason);
        curl_easy_setopt(curl_, CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L);
        curl_easy_setopt(curl_, CURLOPT_HEADERFUNCTION, &Transfer::takeHeader);
        curl_easy_setopt(curl_, CURLOPT_HEADERDATA, this);
        curl_easy_setopt(curl_, CURLOPT_WRITEFUNCTION, &Transfer::takeBody);
        curl_easy_setopt(curl_, CURLOPT_WRITEDATA, this);
        // Has to precede startInTurn(), because isTurn() chooses only among those in the queue.
        if (request.atOnce) queue().push_back(this);
        startInTurn();
    }

    /// The requests that run a few at a time (HttpRequest::atOnce), in the order of their send().
    static std::vector<const Transfer*>& queue() {
        // Never deleted, so that a Transfer destroyed at the end of the program can still remove
        // itself.
        static auto& queue = *new std::vector<const Transfer*>;
        return queue;
    }

    /// Whether this request may start now. Those of the latest frame come first, since that is what the player looks
    /// at.
    bool isTurn() const {
        if (!request.atOnce) return true;
        const Transfer* next = nullptr;
        int running = 0;
        for (const Transfer* other : queue()) {
            if (other->asked_)
                ++running;
            else if (!next || other->frame > next->frame)
                next = other;
        }
        // The count covers all queued requests, but the limit is this one's own: with atOnce 4 it
        // starts while at most 3 run. Of waiting requests from the same frame, the one sent first
        // is next.
        return next == this && running < request.atOnce;
    }
    void startInTurn() {
        if (isTurn()) connect(request.connectTimeout);
    }

    // libcurl passes one header line at a time; the unused parameter is always 1. Returning
    // anything but `size` makes the transfer fail.
    static std::size_t takeHeader(char* data, std::size_t, std::size_t size, Transfer* self) {
        const std::string_view line(data, size);
        // what came before was the header of a redirection
        if (line.starts_with("HTTP/")) self->request.answerHeaders.clear();
        readHeader(line, self->request.answerHeaders);
        self->headerSize += size;
        return self->headerSize <= largestHeaders ? size : 0;
    }
    static std::size_t takeBody(char* data, std::size_t, std::size_t size, Transfer* self) {
        std::string& answer = self->request.answer;
        // Compares with the room that is left, so that no sum can overflow. With a limit of 100
        // and 90 bytes there, 10 more are taken and 11 are refused, which fails the transfer.
        if (size > self->request.largestAnswer - std::min(answer.size(), self->request.largestAnswer)) return 0;
        answer.append(data, size);
        return size;
    }

    // complete() destroys this Transfer, so nothing here may touch a member after calling it.
    void move() override {
        if (!failure.empty()) return request.complete(State::Failed, failure);
        if (!asked_) startInTurn();
        if (!result_ && isLate()) {
            distrust();
            return request.complete(State::TimedOut, "no answer in time");
        }
        if (!result_) return;
        // Any status counts as finished, a 404 too; the receiver has to look at it.
        if (*result_ == CURLE_OK) {
            long status = 0;
            curl_easy_getinfo(curl_, CURLINFO_RESPONSE_CODE, &status);
            request.status = static_cast<int>(status);
            return request.complete(State::Finished, {});
        }
        const bool late = *result_ == CURLE_OPERATION_TIMEDOUT;
        if (late) distrust();
        request.complete(late ? State::TimedOut : State::Failed, *reason ? reason : curl_easy_strerror(*result_));
    }

    /// Whether the time is over by the client's clock. When simulated time runs faster than real time, so do the
    /// timeouts.
    bool isLate() const {
        // `begun` is when the Transfer was made, so waiting in the queue uses up the time: after
        // 30 seconds there, a timeout of 40 leaves 10.
        return request.timeout > 0 && engine::Clock::elapsed() - begun > std::chrono::duration<double>(request.timeout);
    }

    double progress() const {
        curl_off_t length = 0, come = 0;
        curl_easy_getinfo(curl_, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        curl_easy_getinfo(curl_, CURLINFO_SIZE_DOWNLOAD_T, &come);
        // libcurl gives -1 for an unknown length, which becomes 0 here.
        return length > 0 ? std::min(1., static_cast<double>(come) / static_cast<double>(length)) : 0;
    }

    HttpRequest& request;
    const engine::Clock::Time begun = engine::Clock::elapsed();
    const std::int64_t frame = world().frameNumber();
    std::string failure;
    curl_slist* headers = nullptr;
    std::size_t headerSize = 0;
    char reason[CURL_ERROR_SIZE] = {};
};

std::shared_ptr<HttpRequest> HttpRequest::make(std::string method, std::string url) {
    std::shared_ptr<HttpRequest> request(new HttpRequest);
    request->method = std::move(method);
    request->url = std::move(url);
    return request;
}

// Defined here because the header only declares Transfer, and deleting it needs the whole type.
HttpRequest::~HttpRequest() = default;

// Sending again drops a transfer that still runs, without a call to its receiver, and clears the
// last answer before the new Transfer can write to it.
void HttpRequest::start(Tracked* receiver, Completion completed) {
    transfer_.reset();
    receiver_ = receiver;
    completed_ = completed;
    status = 0;
    answerHeaders.clear();
    answer.clear();
    error.clear();
    state_ = State::Running;
    transfer_ = std::make_unique<Transfer>(*this);
}

void HttpRequest::abort() {
    if (state_ != State::Running) return;
    transfer_.reset();
    state_ = State::Aborted;
}

void HttpRequest::complete(State state, std::string why) {
    const auto self = shared_from_this();  // the receiver may let go of the request
    // Declared after `self`, so it is destroyed first, while the request that it refers to still
    // exists. As transfer_ is now empty, the receiver may send the request again.
    const auto transfer = std::move(transfer_);
    state_ = state;
    error = std::move(why);
    // A part of an answer is not kept, but answerHeaders and status stay as they are.
    if (state != State::Finished) answer.clear();
    if (Tracked* receiver = receiver_; receiver && completed_) (receiver->*completed_)(*this);
}

double HttpRequest::progress() const {
    // Without a transfer this is 1 after an answer and 0 in any other state.
    return transfer_ ? transfer_->progress() : ok();
}

}  // namespace engine
