/*
 * Answers the web requests that accompany the game: player pictures, picture uploads, sign-in
 * through social networks, a tracker and support. The constructor registers the handlers with the
 * server, and they share three maps in memory. A request for an avatar or a photo looks among the
 * uploads first and falls back to a picture drawn on demand. Uploads go through keep(), which
 * writes the file before it changes the map, so that load() finds them under the same names in the
 * next run. The social keys travel through save() and load() in the server's state.
 */
#include <fmt/format.h>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "localserver/Keep.h"
#include "localserver/People.h"
#include "localserver/Picture.h"

namespace localserver {

namespace {

/// The web hosts beside the game server: pictures, uploads, social keys, the tracker and support.
class Web final : public Service {
public:
    // The handlers registered here capture this object, so it has to live as long as the server
    // may call them.
    explicit Web(Server& server) : Service(server), people_(server.service<People>()) {
        pictures();
        uploads();
        scripts();
    }

    void save(pugi::xml_node state) const override {
        for (const auto& [account, key] : socialKeys_)
            put(state.append_child("social"), "network", account.first, "id", account.second, "key", key);
    }
    // A missing folder simply gives no entries, because the error goes into `none` instead of an
    // exception. The file name becomes the key in uploaded_, just as keep() stored it.
    void load(pugi::xml_node state) override {
        std::error_code none;
        for (const auto& entry : std::filesystem::directory_iterator(folder(), none))
            uploaded_[entry.path().filename()] = asPicture(read(entry.path()));
        for (const pugi::xml_node node : state.children("social"))
            socialKeys_[{node.attribute("network").value(), node.attribute("id").value()}] =
                node.attribute("key").value();
    }

private:
    /// The folder where uploaded pictures wait for the next run, beside the file of the players.
    std::string folder() const { return server.options().state + ".pictures"; }

    /// Keeps an uploaded picture. False if there is no room for it.
    bool keep(const std::string& name, const std::string& bytes) {
        // Without a state file the picture lives in memory alone and is gone after this run.
        if (!server.options().state.empty()) {
            std::error_code none;
            std::filesystem::create_directory(folder(), none);
            // The file comes first: if it can't be written, uploaded_ still holds what it held
            // before.
            if (!keepFile(folder() + "/" + name, bytes)) return false;
        }
        uploaded_[name] = asPicture(bytes);
        return true;
    }
    void forget(const std::string& name) {
        std::error_code none;
        // The disk is touched only if the name was known. A file that can't be removed is ignored.
        if (uploaded_.erase(name)) std::filesystem::remove(folder() + "/" + name, none);
    }

    // The number after the last `word` in the path, or 0.
    static int numberAfter(const std::string& path, const std::string& word) {
        // The last match counts, and atoi() stops at the first character that is no digit:
        // "/avatar_big/17.jpg" with "/" gives 17. A negative number becomes 0.
        const auto at = path.rfind(word);
        return at == std::string::npos ? 0 : std::max(0, std::atoi(path.c_str() + at + word.size()));
    }

    // A file that can't be opened gives an empty string, which built() answers with 404.
    static std::string read(const std::string& path) {
        std::ifstream file(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    /// A picture that tools/keepsakes.py drew while the project was built. It lies beside the client's resources, and
    /// is as large as tablets show it.
    HttpAnswer built(const std::string& name) const {
        std::string bytes = read(fmt::format("{}/../keepsakes/{}.png", server.options().resources, name));
        return bytes.empty() ? HttpAnswer{404, "text/html", "<html/>", {}} : asPicture(std::move(bytes));
    }

    // Draws a picture on its first request and keeps it in drawn_ for later ones. An empty string
    // marks a picture not drawn yet, so `path` has to name everything the picture depends on.
    // `draw` runs before this returns and may therefore capture locals by reference.
    HttpAnswer drawn(const std::string& path, const std::function<std::string()>& draw) {
        auto& kept = drawn_[path];
        if (kept.empty()) kept = draw();
        return {200, "image/png", kept, {}};
    }

    HttpAnswer face(int number) {
        return drawn(fmt::format("face{}", number), [number] { return picture::portrait(number, 320); });
    }

    void pictures() {
        server.onHttp("/apple/avatar/",
                      [this](const HttpRequest& request) { return face(numberAfter(request.path, "/a")); });
        // Each handler needs its own copy of `kind`, since it outlives the loop.
        // "/apple/gift/gift_5.png" leads to the built picture "gift_5".
        for (const std::string kind : {"award", "gift"})
            server.onHttp("/apple/" + kind + "/", [this, kind](const HttpRequest& request) {
                return built(fmt::format("{}_{}", kind, numberAfter(request.path, kind + "_")));
            });
        // The picture of the house is put among the uploads, where the lookup below finds it
        // before a face would be drawn.
        uploaded_["avatar" + std::to_string(People::house)] = built("house");
        for (const char* place : {"/avatar_big/", "/avatar_small/"}) {
            server.onHttp(place, [this](const HttpRequest& request) {
                const int id = numberAfter(request.path, "/");
                if (const auto own = uploaded_.find("avatar" + std::to_string(id)); own != uploaded_.end())
                    return own->second;
                const Person* person = people_.find(id);
                // An id that belongs to no person serves as the number of the face itself, so the
                // request still gets a picture.
                return face(person ? people_.portraitOf(*person) : id);
            });
        }
        server.onHttp("/userpic/", [this](const HttpRequest& request) {
            const std::string file = request.path.substr(request.path.rfind('/') + 1);
            if (const auto own = uploaded_.find(file); own != uploaded_.end()) return own->second;
            // A photo that nobody uploaded becomes a landscape. The number after the last "_"
            // picks it, so "000042_1007.jpg" shows landscape 1007.
            return drawn(file, [&] { return picture::landscape(numberAfter(file, "_"), 320, 240); });
        });
    }

    // The picture inside a form: all between the first empty line and the closing boundary.
    static std::string fileOf(const HttpRequest& request) {
        const std::string type = request.header("content-type");
        const auto mark = type.find("boundary=");
        const auto begin = request.body.find("\r\n\r\n");
        if (mark == std::string::npos || begin == std::string::npos) return {};
        // 9 is the length of "boundary=", and begin + 4 skips the empty line. The line break
        // before the boundary isn't part of the picture. An empty picture gives the same empty
        // string as a broken form, and both uploads refuse it.
        const auto end = request.body.find("\r\n--" + type.substr(mark + 9), begin + 4);
        return end == std::string::npos ? std::string() : request.body.substr(begin + 4, end - begin - 4);
    }

    static HttpAnswer asPicture(std::string bytes) {
        // Only the first four bytes are looked at, and whatever isn't PNG is sent as JPEG.
        const bool isPng = bytes.starts_with("\x89PNG");
        return {200, isPng ? "image/png" : "image/jpeg", std::move(bytes), {}};
    }

    void uploads() {
        server.onScript("/tools/avatarset.php", [this](Call& call) {
            const std::string file = fileOf(*call.http);
            // The order matters: keep() runs last, so nothing is stored without a session or a
            // picture.
            if (!call.session || file.empty() || !keep("avatar" + std::to_string(call.session->user), file)) {
                call.error = 1;
                return;
            }
            Person& person = *people_.find(call.session->user);
            person.avatar = 0;
            // Every session of the player is told, not just the one that sent the picture.
            server.push(server.sessionsOf(person.id), "/lobby/avatar_refresh",
                        [](pugi::xml_node command) { command.append_child("user").append_attribute("avatar") = 0; });
        });
        server.onScript("/tools/adduserpic.php", [this](Call& call) {
            const std::string& query = call.http->query;
            const std::string file = fileOf(*call.http);
            const bool removes = query.starts_with("DelUserpic");
            if (!call.session || (!removes && file.empty())) {
                // Error 1 means that there is no session, 2 that there is no picture or, further
                // down, that it couldn't be kept.
                call.error = call.session ? 2 : 1;
                return;
            }
            Person& person = *people_.find(call.session->user);
            if (removes) {
                // The ids are looked up among this player's photos, and the file goes together
                // with its entry. An id that is no number reads as 0.
                for (const std::string& id : wire::split(wire::parameter(query, "images"), ','))
                    std::erase_if(person.photos, [&](const Photo& photo) {
                        if (photo.id != wire::number(id)) return false;
                        forget(photo.file);
                        return true;
                    });
                return;
            }
            const int id = people_.nextItem();
            // Person 42 and item 1007 give "000042_1007.jpg". The item number keeps the names of
            // one player's photos apart.
            const Photo photo{id, person.id, "", fmt::format("{:06}_{}.jpg", person.id, id)};
            if (!keep(photo.file, file)) {
                call.error = 2;
                return;
            }
            // The newest photo stands first. It enters the list after its file was kept, so a
            // failed upload leaves no entry behind.
            person.photos.insert(person.photos.begin(), photo);
            put(call.answer, "id", id, "url", photo.file);
        });
    }

    void scripts() {
        server.onScript("/auth/index.php", [this](Call& call) {
            const pugi::xml_node user = call.data.child("user");
            const std::string social = user.attribute("social").value();
            const std::string socid = user.attribute("socid").value();
            // This has to come before the lookup below, which would otherwise add an entry for an
            // incomplete account.
            if (social.empty() || socid.empty() || !*user.attribute("token").value()) {
                call.error = 1;
                return;
            }
            std::string& key = socialKeys_[{social, socid}];
            // The key is drawn at the first sign-in and reused later, so the same account of a
            // network leads to the same person again.
            if (key.empty()) key = server.drawWord(32);
            people_.findOrAdd(&Person::secret, key);
            put(call.answer.append_child("user"), "external_key", key);
        });
        server.onScript("/v3_token.php", [this](Call& call) {
            if (call.session)
                put(call.answer, "token", server.drawWord(16));
            else
                call.error = 1;
        });
        server.onScript("/social/push.php", [](Call&) {});
        server.onScript("/tracker.php", [this](Call& call) {
            const std::string id = call.data.child("track").attribute("id").value();
            // A client that already has an id gets it back unchanged; otherwise a new one is
            // drawn.
            put(call.answer.append_child("track"), "id", id.empty() ? server.drawWord(16) : id);
        });
        server.onScript("/support/", [this](Call& call) { put(call.answer, "guid", server.drawWord(12)); });
    }

    People& people_;
    // Not saved, as the pictures can be drawn again. The keys are "face" with a number, or the
    // file name of a photo.
    std::map<std::string, std::string> drawn_;
    // The keys are the file names in folder(): "avatar" with the player's id, or the name of a
    // photo.
    std::map<std::string, HttpAnswer> uploaded_;
    std::map<std::pair<std::string, std::string>, std::string> socialKeys_;  // by network and its player
};

const Offered<Web> declaration;

}  // namespace
}  // namespace localserver
