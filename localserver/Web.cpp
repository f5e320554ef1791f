#include <cstdlib>
#include <fmt/format.h>

#include "localserver/People.h"
#include "localserver/Picture.h"

namespace localserver {

namespace {

HttpAnswer xml(std::string text) { return {200, "text/xml; charset=utf-8", std::move(text), {}}; }

/// The web hosts beside the game server: pictures, uploads, social keys, reminders, the tracker and support.
class Web final : public Service {
public:
    explicit Web(Server& server) : Service(server), people_(server.the<People>()) {
        pictures();
        uploads();
        scripts();
    }

private:
    static std::string parameter(const HttpRequest& request, const std::string& name) {
        for (const std::string& pair : wire::split(request.query, '&'))
            if (pair.starts_with(name + "=")) return wire::unescape(pair.substr(name.size() + 1));
        return {};
    }

    // The first number after the last of these words.
    static int numberAfter(const std::string& path, const std::string& word) {
        const auto at = path.rfind(word);
        return at == std::string::npos ? 0 : std::atoi(path.c_str() + at + word.size());
    }

    Person* keyOwner(const HttpRequest& request) {
        const std::string key = parameter(request, "key");
        for (auto& [id, person] : people_.all())
            for (const Session* session : person.madeUp ? std::vector<Session*>() : server.sessionsOf(id))
                if (session->keys.key == key) return &person;
        return nullptr;
    }

    HttpAnswer drawn(const std::string& path, const std::function<std::string()>& draw) {
        auto& kept = drawn_[path];
        if (kept.empty()) kept = draw();
        return {200, "image/png", kept, {}};
    }

    void pictures() {
        server.onHttp("/apple/avatar/", [this](const HttpRequest& request) {
            return drawn(request.path, [&] { return picture::portrait(numberAfter(request.path, "/a"), 160); });
        });
        server.onHttp("/apple/award/", [this](const HttpRequest& request) {
            return drawn(request.path, [&] { return picture::medal(numberAfter(request.path, "award_"), 120); });
        });
        server.onHttp("/apple/gift/", [this](const HttpRequest& request) {
            return drawn(request.path, [&] { return picture::present(numberAfter(request.path, "gift_"), 120); });
        });
        for (const char* place : {"/avatar_big/", "/avatar_small/"}) {
            server.onHttp(place, [this](const HttpRequest& request) {
                const int id = numberAfter(request.path, "/");
                if (const auto own = uploaded_.find("avatar" + std::to_string(id)); own != uploaded_.end())
                    return own->second;
                const Person* person = people_.find(id);
                const int face = 2 * id - (person && person->gender == 2 ? 1 : 0);
                return drawn(request.path, [&] {
                    return picture::portrait(face, request.path.starts_with("/avatar_big") ? 320 : 120);
                });
            });
        }
        server.onHttp("/userpic/", [this](const HttpRequest& request) {
            const std::string file = request.path.substr(request.path.rfind('/') + 1);
            if (const auto own = uploaded_.find(file); own != uploaded_.end()) return own->second;
            return drawn(file, [&] { return picture::landscape(numberAfter(file, "_"), 320, 240); });
        });
    }

    // The picture inside a form: all between the first empty line and the closing boundary.
    static std::string fileOf(const HttpRequest& request) {
        const std::string type = request.header("content-type");
        const auto mark = type.find("boundary=");
        const auto begin = request.body.find("\r\n\r\n");
        if (mark == std::string::npos || begin == std::string::npos) return {};
        const auto end = request.body.find("\r\n--" + type.substr(mark + 9), begin + 4);
        return end == std::string::npos ? std::string() : request.body.substr(begin + 4, end - begin - 4);
    }

    static HttpAnswer asPicture(std::string bytes) {
        const bool isPng = bytes.starts_with("\x89PNG");
        return {200, isPng ? "image/png" : "image/jpeg", std::move(bytes), {}};
    }

    void uploads() {
        server.onHttp("/tools/avatarset.php", [this](const HttpRequest& request) {
            Person* person = keyOwner(request);
            const std::string file = fileOf(request);
            if (!person || file.empty()) return xml(R"(<error code="1"/>)");
            uploaded_["avatar" + std::to_string(person->id)] = asPicture(file);
            person->avatar = 0;
            for (Session* session : server.sessionsOf(person->id))
                server.push(*session, "/lobby/avatar_refresh", [](pugi::xml_node command) {
                    command.append_child("user").append_attribute("avatar") = 0;
                });
            return xml(R"(<ok/>)");
        });
        server.onHttp("/tools/adduserpic.php", [this](const HttpRequest& request) {
            Person* person = keyOwner(request);
            if (!person) return xml(R"(<error code="1"/>)");
            if (request.query.starts_with("DelUserpic")) {
                for (const std::string& id : wire::split(parameter(request, "images"), ','))
                    std::erase_if(person->photos, [&id](const Photo& photo) { return photo.id == wire::number(id); });
                return xml("<ok/>");
            }
            const std::string file = fileOf(request);
            if (file.empty()) return xml(R"(<error code="2"/>)");
            const int id = people_.nextItem();
            const Photo photo{id, person->id, "", fmt::format("{:06}_{}.jpg", person->id, id)};
            uploaded_[photo.file] = asPicture(file);
            person->photos.push_back(photo);
            return xml(fmt::format(R"(<ok id="{}" url="{}"/>)", id, photo.file));
        });
    }

    void scripts() {
        server.onHttp("/auth/index.php", [this](const HttpRequest& request) {
            pugi::xml_document asked;
            asked.load_string(request.body.c_str());
            const pugi::xml_node user = asked.document_element().child("user");
            const std::string social = user.attribute("social").value();
            const std::string socid = user.attribute("socid").value();
            if (social.empty() || socid.empty() || !*user.attribute("token").value())
                return xml(R"(<error code="1"/>)");
            std::string& key = socialKeys_[social + " " + socid];
            if (key.empty()) key = server.drawWord(32);
            people_.known(&Person::secret, key);
            return xml(fmt::format(R"(<ok><user external_key="{}"/></ok>)", key));
        });
        server.onHttp("/social/push.php", [](const HttpRequest&) { return xml("<ok/>"); });
        server.onHttp("/passremind.php", [](const HttpRequest& request) {
            return xml(parameter(request, "email").find('@') == std::string::npos ? R"(<error code="1"/>)" : "<ok/>");
        });
        server.onHttp("/tracker.php", [this](const HttpRequest& request) {
            pugi::xml_document asked;
            asked.load_string(request.body.c_str());
            const std::string id = asked.document_element().child("track").attribute("id").value();
            return xml(
                fmt::format(R"(<ok><track id="{}"/></ok>)", id.empty() ? server.drawWord(16) : wire::escape(id)));
        });
        server.onHttp("/support/", [this](const HttpRequest&) {
            return xml(fmt::format(R"(<ok guid="{}"/>)", server.drawWord(12)));
        });
    }

    People& people_;
    std::map<std::string, std::string> drawn_;
    std::map<std::string, HttpAnswer> uploaded_;
    std::map<std::string, std::string> socialKeys_;
};

const Offered<Web> offered;

}  // namespace
}  // namespace localserver
