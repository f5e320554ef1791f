/*
 * Builds each answer from the request itself: the Host header gives the address, and the secure
 * flag chooses between plain and encrypted schemes. The console commands only set `emergency_`,
 * `announce_` and `update_`, which locate() reads at the next request, so a client learns of a
 * change when it asks again. Besides answering, locate() notes in People which interface the
 * client has.
 */
#include <fmt/format.h>

#include "localserver/People.h"

namespace localserver {

namespace {

/// The first addresses that a client asks: the list of locators, and the locator, which names the proxies and the other
/// hosts. All of them are this server, under the name by which the client reached it.
class Discovery final : public Service {
public:
    explicit Discovery(Server& server) : Service(server) {
        server.onHttp("/locator/locator.xml", [](const HttpRequest& request) {
            const std::string here = (request.secure ? "https://" : "http://") + request.header("host");
            return HttpAnswer{.body = fmt::format(R"(<d><gs><g u="{}"/></gs><ls><l u="{}"/></ls></d>)",
                                                  wire::escape(here + "/locator/locator.xml"),
                                                  wire::escape(here + "/tools/locator.php"))};
        });
        server.onScript("/tools/locator.php", [this](Call& call) { locate(call); });
        server.onCommand("emergency", "on|off: the locator reports an emergency",
                         [this](const Command& command) { emergency_ = command.word(0) == "on"; });
        server.onCommand("announce", "on|off: the locator asks for the announcement",
                         [this](const Command& command) { announce_ = command.word(0) == "on"; });
        // Takes the whole text after the name. Without an address it is empty, and locate() then
        // leaves the update element out.
        server.onCommand("update", "ADDRESS: the locator names an update (none: no more)",
                         [this](const Command& command) { update_ = command.text; });
    }

private:
    void locate(Call& call) const {
        const pugi::xml_node asked = call.data.child("client");
        // Checked before anything is stored, so a request without a client element gets error 1
        // and leaves no trace in People.
        if (!asked) {
            call.error = 1;
            return;
        }
        // A later request with the same code replaces the interface noted before.
        server.service<People>().interfaces[asked.attribute("code").value()] = asked.attribute("interface").value();
        const std::string host = call.http->header("host");
        // Completes both schemes below: "http" becomes "https" and "ws" becomes "wss".
        const char* secure = call.http->secure ? "s" : "";
        const auto yes = [](bool value) { return value ? "yes" : "no"; };

        pugi::xml_node client = call.answer.append_child("client");
        put(client, "ip", "127.0.0.1", "country", 142, "city", 101, "language", 1);
        pugi::xml_node config = call.answer.append_child("config");
        if (!update_.empty()) config.append_child("update").append_attribute("url") = wire::escape(update_).c_str();
        pugi::xml_node show = config.append_child("show");
        put(show, "announce", yes(announce_), "announce_period", 3600, "emergency", yes(emergency_));
        pugi::xml_node connect = config.append_child("connect");
        for (const char* name : {"one", "two"}) {
            pugi::xml_node proxy = connect.append_child("proxy");
            put(proxy, "cgi", fmt::format("http{}://{}/proxy/{}", secure, host, name), "sock",
                fmt::format("ws{}://{}/proxy/{}", secure, host, name));
        }
        pugi::xml_node urls = config.append_child("urls");
        // These get the bare host, without a scheme or path, unlike the other addresses in the
        // answer.
        for (const char* name : {"auth", "cgi", "img", "ps"}) urls.append_attribute(name) = host.c_str();
        pugi::xml_node tracker = config.append_child("tracker").append_child("zq");
        put(tracker, "enable", "yes", "url", fmt::format("http{}://{}/tracker.php", secure, host));
        pugi::xml_node support = config.append_child("support");
        pugi::xml_node path = support.append_child("path");
        put(path, "send_email", fmt::format("http{}://{}/support/email.php", secure, host), "send_problem",
            fmt::format("http{}://{}/support/problem.php?key=", secure, host), "send_log",
            fmt::format("http{}://{}/support/log.php?key=", secure, host), "chat_ban",
            fmt::format("http{}://{}/support/ban.php?key=", secure, host));
        pugi::xml_node email = support.append_child("email");
        put(email, "bug_report", "support@localhost", "from_default", "player@localhost", "bug_report_cc", "");
    }

    bool emergency_ = false;
    bool announce_ = false;
    std::string update_;
};

const Offered<Discovery> declaration;

}  // namespace
}  // namespace localserver
