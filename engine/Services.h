#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Signal.h"
#include "engine/Sprite.h"

// Services that phones offer to a client, and desktops mostly don't. Each class answers as on a desktop: "not
// available" where that has nothing. A platform that has more, or a test, installs a class of its own. Answers come as
// signals on the main loop, also inside the call that asked.

namespace engine {

/// The one service of a kind: `Store::get()`.
template <class T>
class Service {
public:
    virtual ~Service() = default;
    static T& get() { return *slot(); }
    /// Replaces the service; null brings back the desktop's own. The listeners of the old one are lost.
    static void install(std::unique_ptr<T> other) { slot() = other ? std::move(other) : std::make_unique<T>(); }

private:
    static std::unique_ptr<T>& slot() {
        static std::unique_ptr<T> service = std::make_unique<T>();
        return service;
    }
};

/// The platform's app store: products that can be bought again and again. A purchase stays open until it is confirmed.
class Store : public Service<Store> {
public:
    struct Product {
        std::string id, title, description, currency;  // the currency's ISO code
        double price = 0;
        bool available = true;
    };
    enum class Trouble { Unavailable, NoProducts, UnknownApplication, Other };

    /// Sends `purchased` again for all that is unconfirmed, `purchaseDeferred` for all that still waits for approval,
    /// then `ready`.
    virtual void start(const std::vector<std::string>& productIds) { failed(Trouble::Unavailable); }
    /// In the store's order, once it is ready.
    virtual std::vector<Product> products() const { return {}; }
    virtual void buy(const std::string& productId) {}
    virtual void confirm(const std::string& productId) {}

    Signal<> ready;
    Signal<Trouble> failed;
    Signal<const std::string&, const std::string&> purchased;  // product id, receipt
    Signal<const std::string&, int> purchaseFailed;            // product id, the store's reason
    // product id; somebody has to approve the purchase: `purchased` comes then, or never
    Signal<const std::string&> purchaseDeferred;
};

/// Messages that reach the player while the client is away.
class PushMessaging : public Service<PushMessaging> {
public:
    struct Message {
        std::optional<std::string> title, body, link;
        std::string from;
        std::vector<std::pair<std::string, std::string>> data;
    };
    struct Outcome {
        enum State { Completed, Canceled, Failed } state = Completed;
        // for each error: the service's name for it, if any, and a text
        std::vector<std::pair<std::string, std::string>> errors;
    };

    /// Checks and repairs what the service needs. Then `checked` sends 0, or a code and a text for what is missing.
    virtual void check() { checked(1, "no push messaging on this platform"); }
    virtual void subscribe(const std::string& topic) {}
    virtual void askPermission() {}

    Signal<int, const std::string&> checked;
    Signal<const Outcome&> subscribed, permissionAnswered;
    Signal<const std::string&> tokenReceived;
    Signal<const Message&> messageReceived;
};

/// Counts named events.
class Analytics : public Service<Analytics> {
public:
    virtual void log(const std::string& event, const std::string& parameter, int value) {}
};

/// Signing in with a social network.
class SocialNetwork {
public:
    struct Token {
        std::string text, userId;
        std::int64_t expires = 0;  // seconds since 1970
    };

    virtual ~SocialNetwork() = default;
    virtual bool available() const { return false; }
    virtual void start() {}
    virtual void reportLaunch() {}
    virtual bool loggedIn() const { return false; }
    virtual std::optional<Token> token() const { return {}; }
    /// `anew` asks for the player's consent again.
    virtual void login(const std::vector<std::string>& permissions, bool anew = false) { answered(false); }
    virtual void logout() {}

    Signal<> started;
    Signal<bool> answered;         // after login(): whether the network let the player in
    Signal<bool> coversTheClient;  // true: its own screens are in front; false: they are gone again
};
class Facebook : public SocialNetwork, public Service<Facebook> {};
class Vk : public SocialNetwork, public Service<Vk> {};

/// The platform's own player account.
class GameService : public Service<GameService> {
public:
    struct Player {
        std::string id;
        bool signedIn = false;
        TexturePtr picture;
    };
    virtual std::optional<Player> player() const { return {}; }
};

/// Lets the player choose one of their pictures: on a desktop with its file chooser.
class PhotoPicker : public Service<PhotoPicker> {
public:
    /// `type` is like "image/png".
    virtual void pick(const std::string& title, const std::string& type);
    /// Closes the chooser, which may lie behind the client's window. `picked` isn't sent then.
    virtual void withdraw();
    Signal<const std::string&> permission;
    Signal<const std::optional<std::string>&> picked;  // path of a file, or none
};

/// The device's cameras, one of them open at a time.
class Camera : public Service<Camera> {
public:
    /// The names of all cameras; no two are alike.
    virtual std::vector<std::string> names();
    /// Opens a camera with the size and rate that are nearest to these. Returns false if it can't be opened.
    virtual bool open(const std::string& name, int width, int height, int rate);
    virtual void close();
    /// Whether the open camera was pulled out, or is used by another program.
    virtual bool lost();
    /// The newest frame; null before the first.
    virtual TexturePtr picture();
    /// Degrees, clockwise, that its pictures have to be turned to stand upright.
    virtual int rotation() const { return 0; }

private:
    std::shared_ptr<class Feed> feed_;
    TexturePtr picture_;
};

/// Opens films, without their sound: WebM files.
class Video : public Service<Video> {
public:
    /// A film. It runs by the world's game time, and stands still at its end until its time is set.
    class Clip {
    public:
        virtual ~Clip() = default;
        /// Whether its first frame and its length are there.
        virtual bool prepared() const = 0;
        virtual void play() = 0;
        virtual void pause() = 0;
        virtual bool playing() const = 0;
        virtual double length() const = 0;
        virtual double time() const = 0;
        virtual void setTime(double seconds) = 0;
        virtual TexturePtr picture() const = 0;
        Signal<> ended;
    };
    /// Null if there is no such file. A file that is no film is never prepared().
    virtual std::unique_ptr<Clip> open(const std::string& file);
};

}  // namespace engine
