#pragma once
#include <fmt/format.h>

#include "Visitor.h"
#include "localserver/Lobby.h"

/// A player who goes to a seat the way a client does, and comes back the same way after a lost connection.
class Guest {
public:
    Guest(localserver::Server& server, const std::string& name) : server_(server), line_(connect()) {
        line_->enroll(name);
        keys_ = line_->keys;
        user = line_->user;
    }

    pugi::xml_node ask(const std::string& path, const std::string& data = {}) {
        return line_->ask("cmd_cts", path.front() == '/' ? path : table + path, data);
    }
    pugi::xml_node pushed(const std::string& word) { return line_->pushed(word.front() == '/' ? word : table + word); }
    Visitor& line() { return *line_; }

    /// From the room to the table, to play or to watch.
    bool join(const std::string& handle, int number, bool watching = false) {
        table = fmt::format("/{}/1/{}/", handle, number);
        return join_(
            fmt::format(R"(<table id="{}" room="1" handle="{}" watch="{}"/>)", number, handle, watching ? "yes" : ""),
            "/lobby/table_join");
    }
    bool create(const std::string& handle) {
        if (!join_(fmt::format(R"(<table room="1" handle="{}"/>)", handle), "/lobby/table_create")) return false;
        table = fmt::format("/{}/1/{}/", handle, number);
        return true;
    }

    /// Does what a client does at every table that it comes to, or comes back to. True once the guest plays or watches.
    bool enter(int seat = -1, const std::string& rules = {}) {
        const auto ready = ask("client_ready");
        const int intention = ready.child("user").attribute("intention").as_int();
        if (!intention) return false;
        if (!ready.child("convention") && !ask("apply_convention", rules).child("convention")) return false;
        const auto context = ask("context").child("table");
        if (!context) return false;
        if (context.attribute("replace").as_bool())
            return !!ask("/lobby/table_status", fmt::format(R"(<table id="{}"/>)", number)).child("table");
        if (intention == 2) return !!ask("waiter_to_watcher").child("table");
        const auto seated = ask("waiter_to_player", fmt::format(R"(<place pid="{}"/>)", seat));
        error = seated.child("error").attribute("code").as_int();
        return seated.child("table") && ask("game_ready");
    }

    /// Opens a new connection, and returns to the same session.
    bool comeBack() {
        line_ = connect();
        line_->keys = keys_;
        return !!line_
                     ->ask("cmd_ctr", "/session/user/wake",
                           fmt::format(R"(<session hsh="{}" sid="{}" key="{}"/><user id="{}"/>)", keys_.hsh, keys_.sid,
                                       keys_.key, user))
                     .child("ok");
    }

    /// Makes a move. Returns the code of its refusal, 0 for none.
    int turn(const std::string& attributes) {
        return ask("turn_make", "<turn " + attributes + "/>").child("error").attribute("code").as_int();
    }

    localserver::Person& person() { return *server_.service<localserver::People>().find(user); }
    localserver::Table& place() { return *server_.service<localserver::Lobby>().table(number); }

    int user = 0, number = 0, error = 0;
    std::string table;  // the beginning of its paths

private:
    bool join_(const std::string& data, const char* path) {
        number = ask(path, data).child("table").attribute("id").as_int();
        return number;
    }
    std::unique_ptr<Visitor> connect() {
        auto line = std::make_unique<Visitor>(server_);
        line->openSocket();
        return line;
    }

    localserver::Server& server_;
    std::unique_ptr<Visitor> line_;
    localserver::wire::Keys keys_;
};
