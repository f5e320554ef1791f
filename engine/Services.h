#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/Signal.h"
#include "engine/Sprite.h"

// What phones offer a client and a desktop mostly does not. Each class answers as the desktop does, "not available"
// where it has nothing; a platform that has more, or a test, installs another one. Answers come as signals on the main
// loop, also inside the call that asked.

namespace engine {

/// The one service of a kind: `Store::get()`.
template <class T>
class Service {
public:
    virtual ~Service() = default;
    static T& get() { return *slot(); }
    /// Null: the desktop's own again. Who listened to the old one listens no more.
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

    /// Tells `purchased` again for all that is unconfirmed, `purchaseDeferred` for all that still waits, then `ready`.
    virtual void start(const std::vector<std::string>& productIds) { failed(Trouble::Unavailable); }
    /// In the store's order, once it is ready.
    virtual std::vector<Product> products() const { return {}; }
    virtual void buy(const std::string& productId) {}
    virtual void confirm(const std::string& productId) {}

    Signal<> ready;
    Signal<Trouble> failed;
    Signal<const std::string&, const std::string&> purchased;  // product id, receipt
    Signal<const std::string&, int> purchaseFailed;            // product id, the store's reason
    Signal<const std::string&> purchaseDeferred;  // somebody has to approve it: `purchased` comes then, or never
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
        std::vector<std::pair<std::string, std::string>> errors;  // the service's name of it, if any, and a text
    };

    /// Checks and repairs what the service needs: `checked` tells 0, or what is missing.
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
    Signal<bool> answered;         // a login: whether the network let the player in
    Signal<bool> coversTheClient;  // its own screens are in front, or gone again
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
    /// `type` is like "image/png". Most choosers begin in `folder` if one is given.
    virtual void pick(const std::string& title, const std::string& type, const std::string& folder = {});
    /// Takes back what is there to choose with, which may lie behind the client's window. Nothing is picked then.
    virtual void withdraw();
    Signal<const std::string&> permission;
    Signal<const std::optional<std::string>&> picked;  // a file, or none
};

/// The device's cameras, one of them open at a time.
class Camera : public Service<Camera> {
public:
    /// No two are alike.
    virtual std::vector<std::string> names();
    /// The nearest size and rate that it has.
    virtual bool open(const std::string& name, int width, int height, int rate);
    virtual void close();
    /// The open one was pulled out, or somebody else has it.
    virtual bool lost();
    /// The newest picture; none before the first.
    virtual TexturePtr picture();
    /// Degrees, clockwise, that its pictures have to be turned to stand upright.
    virtual int rotation() const { return 0; }

private:
    std::shared_ptr<class Feed> feed_;
    TexturePtr picture_;
};

/// Opens moving pictures, without their sound: WebM files.
class Video : public Service<Video> {
public:
    /// Runs by the world's game time, and stands still at its end until its time is set.
    class Clip {
    public:
        virtual ~Clip() = default;
        /// Its first picture and its length are there.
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
    /// Null when there is no such file. What is no film is never prepared.
    virtual std::unique_ptr<Clip> open(const std::string& file);
};

}  // namespace engine
