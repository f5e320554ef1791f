#pragma once
#include <map>

#include "engine/Services.h"

// Platform services that do what a test says: `engine::Store::install(std::make_unique<ScriptedStore>(...))`. Those
// that only send signals, such as push messages, have no class here. The test sends the signal itself:
// `PushMessaging::get().tokenReceived("t")`.

/// Sells the products on its shelf. `outcomes` says how a product's purchases end. A paid purchase stays open until it
/// is confirmed, and is reported again at every start.
struct ScriptedStore : engine::Store {
    enum Outcome {
        Sold,
        Cancelled,
        Refused,  // by the payment server
        Late,     // approved before the next start
        Left      // the player never ends it
    };

    explicit ScriptedStore(std::vector<Product> shelf) : shelf(std::move(shelf)) {}
    void start(const std::vector<std::string>&) override {
        const auto paid = open;
        for (const auto& [id, receipt] : paid) purchased(id, receipt);
        shelf.empty() ? failed(Trouble::NoProducts) : ready();
    }
    std::vector<Product> products() const override { return shelf; }
    void buy(const std::string& id) override {
        const Outcome outcome = outcomes[id];
        if (outcome == Cancelled) return purchaseFailed(id, 4);
        if (outcome == Left) return;
        open.emplace_back(id, std::to_string(++sold) + ":" + (outcome == Refused ? "nothing" : id));
        outcome == Late ? purchaseDeferred(id) : purchased(id, open.back().second);
    }
    void confirm(const std::string& id) override {
        std::erase_if(open, [&](const auto& purchase) { return purchase.first == id; });
    }

    std::vector<Product> shelf;
    std::map<std::string, Outcome> outcomes;
    std::vector<std::pair<std::string, std::string>> open;  // product and receipt
    int sold = 0;
};

/// A social network that lets the player in with `pass`, or keeps them out if there is none.
template <class Network>
struct ScriptedNetwork : Network {
    using Token = engine::SocialNetwork::Token;
    explicit ScriptedNetwork(std::optional<Token> pass) : pass(std::move(pass)) {}
    bool available() const override { return true; }
    bool loggedIn() const override { return held.has_value(); }
    std::optional<Token> token() const override { return held; }
    void login(const std::vector<std::string>&, bool) override {
        ++logins;
        held = pass;
        this->answered(loggedIn());
    }
    void logout() override { held.reset(); }

    std::optional<Token> pass, held;
    int logins = 0;
};

/// The player picks this file, or none.
struct ScriptedPhotoPicker : engine::PhotoPicker {
    explicit ScriptedPhotoPicker(std::optional<std::string> file) : file(std::move(file)) {}
    void pick(const std::string&, const std::string&) override {
        permission("Granted");
        picked(file);
    }
    std::optional<std::string> file;
};

/// Cameras that all see the same picture.
struct ScriptedCamera : engine::Camera {
    ScriptedCamera(std::vector<std::string> devices, engine::Bitmap seen, int turned = 0)
        : devices(std::move(devices)), seen(std::make_shared<engine::Texture>(std::move(seen))), turned(turned) {}
    std::vector<std::string> names() override { return devices; }
    bool open(const std::string& name, int, int, int) override {
        opened = std::find(devices.begin(), devices.end(), name) != devices.end() ? name : "";
        return !opened.empty();
    }
    void close() override { opened.clear(); }
    /// Whether the open camera is no longer among the devices.
    bool lost() override {
        return !opened.empty() && std::find(devices.begin(), devices.end(), opened) == devices.end();
    }
    engine::TexturePtr picture() override { return opened.empty() ? nullptr : seen; }
    int rotation() const override { return turned; }

    std::vector<std::string> devices;
    std::string opened;
    engine::TexturePtr seen;
    int turned;
};
