// Tests that the game server still knows everything after a restart.
#include <fcntl.h>
#include <sys/resource.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "Guest.h"
#include "localserver/Contacts.h"
#include "localserver/Match3Rules.h"

using namespace localserver;

namespace {

// Starts a real server on a state file, changes something through the client protocol or directly
// in its services, ends that server and looks at what its successor knows. The tests share the
// helpers below: enter() is the common path of the logons and returns a copied Account that
// outlives the server, while start() replaces the server under the same options. Pointers to
// persons belong to one server, so tests look them up again after start(). Some tests end the
// server, edit its file as older or damaged ones would look, and only then start the next.
struct StateTest : testing::Test {
    StateTest() {
        // A killed test leaves its folder behind, and a later one may get the same process number.
        std::filesystem::remove_all(folder);
        options.state = (folder / "players.xml").string();  // in a folder that is not there yet
        start();
    }
    // The server ends before the folder goes, because it writes its state as it ends.
    ~StateTest() override {
        server.reset();
        std::filesystem::remove_all(folder);
    }
    void start() {
        // The old server must be gone before the new one is built. With the assignment below
        // alone, the new one would be constructed first, read the file before the old one had
        // written it and find it still locked.
        server.reset();
        server = std::make_unique<Server>(options);
        server->control("still on");
    }
    // What a logon's answer tells. A refused logon gives user 0 and empty texts, since pugixml
    // answers with these defaults for nodes that don't exist.
    struct Account {
        int user = 0;
        std::string login, password;
    };
    /// The attribute that a device sends if its game service knows this player.
    static std::string gcid(const std::string& device, const std::string& player) {
        // Begins with a blank, so that the result can be pasted straight behind another attribute.
        return fmt::format(R"( gcid="{}")", wire::hex(wire::fold(player, device)));
    }
    /// Logs on from a device and links the device to the account, as clients do, and also the game service's player if
    /// there is one.
    Account enter(const std::string& device, const std::string& path, const std::string& who,
                  const std::string& player = {}) {
        Visitor guest(*server);
        guest.openSocket();
        const auto ok = guest.ask("cmd_ctr", path, fmt::format(R"(<session code="{}"/><user {}/>)", device, who));
        const auto user = ok.child("ok").child("user");
        // The texts are copied here, before link() asks the next question and before the visitor
        // goes out of scope.
        const Account account{user.attribute("id").as_int(), user.attribute("login").value(),
                              user.attribute("password").value()};
        const auto keys = ok.child("ok").child("session");
        // The link requests must name the session that this logon has opened, so its three keys
        // are taken from the same answer.
        guest.keys = {keys.attribute("hsh").value(), keys.attribute("sid").value(), keys.attribute("key").value()};
        const auto link = [&](const std::string& more) {
            guest.ask("cmd_ctp", "/session/user/link",
                      fmt::format(R"(<session hsh="{}" sid="{}" key="{}"/><user id="{}" quick="{}"{}/>)",
                                  guest.keys.hsh, guest.keys.sid, guest.keys.key, account.user, device, more));
        };
        // A refused logon has no account to link. Otherwise the device is linked first by itself
        // and then, in a second request, together with the game service's player.
        if (account.user) link("");
        if (account.user && !player.empty()) link(gcid(device, player));
        return account;
    }
    // Login and password go into the request as they are, so callers pass them escaped, as in
    // anna%40home. Those in an Account are still escaped and can be passed back unchanged.
    Account logOn(const std::string& device, const std::string& login, const std::string& password,
                  const std::string& player = {}) {
        return enter(device, "/session/user/logon",
                     fmt::format(R"(login="{}" password="{}" action="logon_velmaro")", login, password), player);
    }
    // Names just the device at the logon. A given player comes up later, in the link request, and
    // so has no influence on which account is opened.
    Account playNow(const std::string& device, const std::string& player = {}) {
        return enter(device, "/session/user/logon", fmt::format(R"(quick="{}" action="logon_quick")", device), player);
    }
    // Names the player already at the logon, so he can decide which account is opened. With an
    // empty player the attribute is still sent, but enter() then links no player.
    Account playByService(const std::string& device, const std::string& player) {
        return enter(device, "/session/user/logon",
                     fmt::format(R"(quick="{}" action="logon_gamecenter"{})", device, gcid(device, player)), player);
    }
    // The file as the last server to write it left it. To see the latest changes, end or restart
    // the server first. A file that can't be opened gives an empty text.
    std::string file() const {
        std::ifstream file(options.state);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // Opens a table of this game and takes place 1. If the table can't be created, the second
    // request isn't sent.
    static bool sit(Guest& guest, const std::string& handle) {
        return guest.create(handle) && guest.enter(1, R"(<convention places="1" chcn="1" chpr="100" bet="100"/>)");
    }

    // The process number keeps test programs that run at the same time out of each other's
    // folders.
    const std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) / fmt::format("players-{}", getpid());
    // Tests may change these between two servers; the next start() hands them on. They stand
    // before the server, so they are built before it and destroyed after it.
    Options options = Visit::options();
    std::unique_ptr<Server> server;
};

/// False simulates a file system without locks.
bool knowsLocks = true;

// Takes the login and then the password, both escaped. The device is fixed, so whoever logs on
// with this is afterwards known on DEVICE.
constexpr const char* logon = R"(<session code="DEVICE"/><user login="{}" password="{}" action="logon_velmaro"/>)";

}  // namespace

/// Replaces the system's function.
extern "C" int flock(int file, int operation) noexcept {
    // Goes to the kernel directly, as a call of flock() by its name would end up in this function
    // again.
    if (knowsLocks) return static_cast<int>(syscall(SYS_flock, file, operation));
    // Fails as flock() does by convention: -1 as the result and the reason in errno.
    errno = ENOLCK;
    return -1;
}

// The first pass registers and the second logs on to the same account after a restart. What the
// first pass was told is kept in variables outside the loop and compared in the second.
TEST_F(StateTest, PlayersAndTheirThingsStay) {
    int user = 0;
    std::string friendly;
    for (const char* path : {"/session/user/register", "/session/user/logon"}) {
        Visitor guest(*server);
        guest.openSocket();
        // Asked before the logon: in the first pass nobody is known on this device, so the id is
        // 0, and in the second it must be the one from before the restart.
        const auto found = guest.ask("cmd_ctr", "/session/user/last", R"(<user quick="DEVICE"/>)").child("ok");
        EXPECT_EQ(found.child("user").attribute("id").as_int(), user);
        const auto answer = guest.ask("cmd_ctr", path, fmt::format(fmt::runtime(logon), "anna%40home", "a%26b"))
                                .child("ok")
                                .child("user");
        EXPECT_STREQ(answer.attribute("password").value(), "a%26b");
        EXPECT_THAT(wire::unescape(answer.attribute("nick").value()), testing::StartsWith("player"))
            << "nobody is told an address that was given as the login";
        EXPECT_TRUE(answer.attribute("language").as_int() == 0 && answer.attribute("country").as_int() == 0);
        const int id = answer.attribute("id").as_int();
        EXPECT_TRUE(id > 0 && (!user || id == user));
        user = id;
        // A player who comes from a social network gets an account, too. The whole answer is
        // compared, so his key must be the same after the restart.
        const std::string met =
            Visitor(*server).http("POST", "/auth/index.php", R"(<data><user social="vk" token="t" socid="5"/></data>)");
        EXPECT_THAT(met, testing::HasSubstr("external_key"));
        EXPECT_EQ(friendly.empty() ? met : friendly, met);
        friendly = met;
        start();
    }
    // The start() at the end of the loop has made a server write the file. The login may be read
    // in it, the password as it was sent may not.
    EXPECT_THAT(file(), testing::AllOf(testing::HasSubstr("anna"), testing::Not(testing::HasSubstr("a%26b"))));

    Guest boris(*server, "boris");
    // The body puts two dashes before the boundary that the header names, and two more behind the
    // last one. The escape \x89 ends before the P, which is no hexadecimal digit.
    const std::string form = "--LINE\r\nContent-Type: image/png\r\n\r\n\x89PNG picture\r\n--LINE--\r\n";
    const std::string type = "Content-Type: multipart/form-data; boundary=LINE\r\n";
    Visitor(*server).http("POST", "/tools/adduserpic.php?AddUserpic&key=" + boris.line().keys.key, form, type);
    server->control("give 1001 gift 7 note=luck");
    start();
    const Person& person = *server->service<People>().find(boris.user);
    // Stops the test here if something is lost, as the next lines take the first element of both
    // lists.
    ASSERT_TRUE(person.gifts.size() == 1 && person.photos.size() == 1);
    EXPECT_TRUE(person.gifts[0].kind == 7 && person.gifts[0].from == 1001 && person.gifts[0].note == "luck");
    EXPECT_THAT(Visitor(*server).http("GET", "/userpic/" + person.photos[0].file), testing::EndsWith("PNG picture"));

    // This name is set by an order, past the checks of a profile. Loading must replace it by
    // "player" and the number.
    server->control(fmt::format("nick {} The club", boris.user));  // as in older files
    start();
    EXPECT_EQ(server->service<People>().find(boris.user)->nick, fmt::format("player{}", boris.user));
}

// An account can have two valid passwords: the one that its player chose, and one that the server
// made up and tells to devices that know the account.
TEST_F(StateTest, TheServersOwnPasswordOpensAnAccountToo) {
    const int user = Guest(*server, "anna").user;
    const auto ask = [this](const std::string& path, const std::string& data) {
        Visitor guest(*server);
        guest.openSocket();
        const auto ok = guest.ask("cmd_ctr", path, data).child("ok").child("user");
        return std::pair(ok.attribute("id").as_int(), std::string(ok.attribute("password").value()));
    };
    start();
    // The device learns the server's password without logging on, and must then be able to use it
    // like the chosen one.
    const std::string own = ask("/session/user/last", R"(<user quick="DEVICE"/>)").second;
    EXPECT_EQ(ask("/session/user/logon", fmt::format(fmt::runtime(logon), "anna", own)).first, user);

    // Saving the profile with either password changes neither. A new password makes both invalid.
    for (const std::string& password : {own, std::string("secret"), std::string("fresh")}) {
        Visitor anna(*server);
        anna.openSocket();
        ASSERT_TRUE(anna.enroll("anna"));
        anna.ask("cmd_ctp", "/session/user/profile/common/save",
                 fmt::format(R"(<user login="anna" nick="Anna%0AM." password="{}"/>)", password));
    }
    // An id of 0 means that the logon was refused.
    for (const std::string& password : {own, std::string("secret")})
        EXPECT_EQ(ask("/session/user/logon", fmt::format(fmt::runtime(logon), "anna", password)).first, 0);
    EXPECT_EQ(ask("/session/user/logon", fmt::format(fmt::runtime(logon), "anna", "fresh")).first, user);
    // The nick was sent with %0A, a line break, in the middle. It must come out as a blank.
    EXPECT_EQ(server->service<People>().find(user)->nick, "Anna M.") << "names have one line";
}

// An account without a chosen login is opened by its device alone. That must hold neither for
// accounts with a login nor for devices from which somebody has merely logged on.
TEST_F(StateTest, ADeviceOpensOnlyWhatBeganOnItWithoutALogin) {
    // This registers with a login, so the quick logon from the same device must not open it but
    // make a second account.
    const int anna = enter("HOME", "/session/user/register", R"(login="anna%40home" password="secret")").user;
    const Account guest = playNow("HOME");
    EXPECT_TRUE(anna && guest.user && guest.user != anna);
    // Logging on also links WORK to the account, which is what the next check needs.
    EXPECT_EQ(logOn("WORK", guest.login, guest.password).user, guest.user);
    EXPECT_NE(playNow("WORK").user, guest.user) << "he has only been there";
    // Written into the person directly, as such a link to an account with a login can't come about
    // by a quick logon. The restart has to deal with it.
    server->service<People>().find(anna)->quick = "OLD";  // as in older files
    start();
    EXPECT_NE(playNow("OLD").user, anna);
    EXPECT_EQ(playNow("HOME").user, guest.user);
    // Boris chooses the login that the server would give to the next player.
    const int next = server->service<People>().all().rbegin()->first + 1;
    const int boris =
        enter("YARD", "/session/user/register", fmt::format(R"(login="player{}" password="secret")", next)).user;
    EXPECT_TRUE(boris);
    // His login looks like one from the server, but he chose it. It must not make the account open
    // without a password.
    EXPECT_NE(playNow("YARD").user, boris);

    // Gives the account the password that enroll() uses, so that the next visitor can log on by
    // name and save the profile.
    People::setPassword(*server->service<People>().find(guest.user), "secret");
    Visitor same(*server);
    same.openSocket();
    ASSERT_TRUE(same.enroll(guest.login));
    const auto choose = [&](const char* login) {
        return same.ask("cmd_ctp", "/session/user/profile/common/save",
                        fmt::format(R"(<user login="{}" nick="Vera"/>)", login));
    };
    EXPECT_TRUE(choose("anna%40home").child("error")) << "another player's";
    choose("vera");
    // From now on the account has a login of its own, so HOME alone no longer opens it and a quick
    // logon gives another account.
    EXPECT_NE(playNow("HOME").user, guest.user) << "she has chosen a login";
}

// Two ways lead from a device to an account here: the account last used there, which
// /session/user/last tells, and the one that began there, which a quick logon opens. A new
// password cuts the first but not the second.
TEST_F(StateTest, ANewPasswordShutsOutTheOtherDevices) {
    // The number of the account that the server remembers for the device, or 0 if there is none.
    const auto last = [this](const char* device) {
        Visitor guest(*server);
        guest.openSocket();
        const auto answer = guest.ask("cmd_ctr", "/session/user/last", fmt::format(R"(<user quick="{}"/>)", device));
        return answer.child("ok").child("user").attribute("id").as_int();
    };
    const Account anna = playNow("PHONE");
    // Set directly and not by a request from a client, so PHONE stays linked, as the check below
    // confirms. The change that shuts it out comes later.
    People::setPassword(*server->service<People>().find(anna.user), "secret");
    Visitor computer(*server);
    computer.openSocket();
    ASSERT_TRUE(computer.enroll(anna.login));
    EXPECT_EQ(last("PHONE"), anna.user);
    computer.ask("cmd_ctp", "/session/user/profile/common/save",
                 fmt::format(R"(<user login="{}" nick="Anna" password="fresh"/>)", anna.login));
    EXPECT_EQ(last("PHONE"), 0);
    EXPECT_EQ(last("DEVICE"), anna.user) << "where she changed it";
    EXPECT_EQ(playNow("PHONE").user, anna.user) << "the account began there";
}

// Follows two players of a game service, p1 and p2, over two devices. An account that began
// without a login belongs to the first player linked to it, and later links must not hand it to
// somebody else.
TEST_F(StateTest, TheNextPlayerOfADeviceGetsAnOwnAccount) {
    const Account old = playNow("PAD");
    const int anna = enter("PHONE", "/session/user/register", R"(login="anna" password="secret")", "p1").user;
    // The player p1 is linked to anna's account, but that has a login. So p1 gets a new account
    // here.
    const int first = playByService("PHONE", "p1").user;
    EXPECT_TRUE(anna && first && first != anna) << "she has a login of her own";
    // The device alone opens the first account, although p2 is signed in by now. The link that
    // follows must not make it his.
    EXPECT_EQ(playNow("PHONE", "p2").user, first);
    // PAD goes on with its own account, although p1 already has one on PHONE.
    EXPECT_EQ(playNow("PAD", "p1").user, old.user);
    // Now the service names p2 at the logon itself, so he gets an account of his own instead of
    // the one that PHONE opened for him above.
    const Account next = playByService("PHONE", "p2");
    const int second = next.user;
    EXPECT_NE(second, first);
    for (const Account& one : {old, next}) {
        // The login also serves as the name of a device and of a player, which gives each of the
        // two accounts a pair that nothing else in the test uses.
        const std::string& anothers = one.login;  // another player's device, and the game service's player there
        EXPECT_EQ(logOn(anothers, one.login, one.password, anothers).user, one.user);
        EXPECT_NE(playNow(anothers).user, one.user);
        EXPECT_NE(playByService(anothers, anothers).user, one.user);
    }
    // Asked twice, since the first of these logons must not change what the second one finds.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(playByService("PHONE", "").user, first) << "who isn't signed in there";
    server->service<People>().find(anna)->gcid = "p1";  // as in older files
    start();
    // After the restart the player counts more than the device: PAD's own account is the old one,
    // yet p1 gets his from PHONE. The link to anna, who has a login, is passed over.
    EXPECT_EQ(playByService("PAD", "p1").user, first);
    EXPECT_EQ(playByService("PAD", "p2").user, second);
}

/// A client that stayed open during the restart still has its keys.
TEST_F(StateTest, RestoresOnlyTheOwnSession) {
    options.state.clear();  // so that the next player gets the same number
    start();
    wire::Keys keys;
    // Logs on and leaves again. The session's keys stay behind in the variable above, which the
    // next call overwrites.
    const auto enters = [&](const char* login) {
        Visitor visitor(*server);
        visitor.openSocket();
        visitor.enroll(login);
        keys = visitor.keys;
        return visitor.user;
    };
    const int anna = enters("anna");
    const wire::Keys before = keys;
    start();
    // Without the same number for both, the refusal below would prove nothing: the keys could fail
    // just because the number is unknown.
    ASSERT_EQ(enters("boris"), anna);
    Visitor late(*server);
    late.openSocket();
    // Anna's old keys come with a number that exists again but belongs to Boris. The server must
    // not let her into his account.
    EXPECT_FALSE(late.ask("cmd_ctr", "/session/user/wake",
                          fmt::format(R"(<session hsh="{}" sid="{}" key="{}"/><user id="{}"/>)", before.hsh, before.sid,
                                      before.key, anna))
                     .child("ok"));
}

// A guest's account isn't written to the file as long as it is one. The quick logon from the same
// device turns it into a lasting account with the same number, which the restart then finds.
TEST_F(StateTest, AGuestWhoComesBackIsKept) {
    const int guest = enter("HOME", "/session/user/logon", R"(action="logon_guest")").user;
    EXPECT_EQ(playNow("HOME").user, guest);
    start();
    EXPECT_EQ(playNow("HOME").user, guest);
}

// Leaves traces of the guest in many places, also in what belongs to Boris, who is kept: a gift, a
// shared round, a contact, a letter and a bought product. The file must not mention her number in
// any of them.
TEST_F(StateTest, NothingAboutAGuestIsKept) {
    Guest guest(*server, "anna"), boris(*server, "boris");
    // Guest logs on with a lasting account, so the mark is set by hand.
    server->service<People>().find(guest.user)->guest = true;
    server->control("match3_rating 5");
    server->control(fmt::format("give {} gift user={}", guest.user, boris.user));
    server->service<People>().played("roulette_europe", {{guest.user, {100, 200}}, {boris.user, {100, 0}}});
    guest.ask("/contact/add", fmt::format(R"(<contact id="{}" user="{}" type="friend"/>)", guest.user, boris.user));
    guest.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="a"/>)", guest.user, boris.user));
    Visitor(*server).http(
        "POST", "/v3_payment.php",
        fmt::format(R"(<data><user cm="create" key="{}" product_id="free_day"/></data>)", guest.line().keys.key));
    // With its quotation marks the number matches a whole attribute value, not a part of a longer
    // number.
    const std::string id = fmt::format("\"{}\"", guest.user);
    server.reset();
    EXPECT_THAT(file(), testing::Not(testing::HasSubstr(id)));
}

TEST_F(StateTest, AForgottenPasswordIsReplacedForAnHour) {
    // The simulated clock is shared by the tests, so it is put back at the end. It counts in
    // milliseconds.
    const std::int64_t began = Visit::time;
    const int anna = enter("HOME", "/session/user/register", R"(login="Anna%40home" password="secret")").user;
    // Logins that differ only in capitals count as the same, so this one is taken.
    EXPECT_EQ(enter("HOME", "/session/user/register", R"(login="anna%40home" password="other")").user, 0);
    testing::internal::CaptureStderr();
    // Both addresses get the same answer, so nobody can find out by asking which of them has an
    // account. Only the letter, which is printed to the error output, shows a difference.
    for (const char* address : {"anna%40home", "nobody%40home"})
        EXPECT_THAT(Visitor(*server).http("POST", fmt::format("/passremind.php?RemindPasswd&email={}", address)),
                    testing::EndsWith("<ok/>"));
    const std::string letter = testing::internal::GetCapturedStderr(), before = "the password ";
    ASSERT_THAT(letter, testing::AllOf(testing::HasSubstr("Anna@home"), testing::HasSubstr(before),
                                       testing::Not(testing::HasSubstr("nobody"))));
    // The password is the twelve characters behind these words.
    const std::string sent = letter.substr(letter.find(before) + before.size(), 12);
    Visit::time = 5000;  // the machine was restarted
    start();
    EXPECT_THAT(file(), testing::Not(testing::HasSubstr(sent)));
    // The clock now stands far from where it was when the letter was written, and the new password
    // must be valid all the same.
    const Account account = logOn("HOME", "anna%40home", sent);
    EXPECT_EQ(account.user, anna);
    Visit::time += 60 * 60 * 1000;
    EXPECT_EQ(logOn("HOME", "anna%40home", sent).user, 0);
    // The password from the letter came in addition to the others. The server's own, which the
    // logon told, and the chosen one go on working after the hour.
    for (const std::string& lasting : {account.password, std::string("secret")})
        EXPECT_EQ(logOn("HOME", "anna%40home", lasting).user, anna);
    // If the letter can't be printed, the server goes on all the same.
    const int kept = dup(STDERR_FILENO), full = ::open("/dev/full", O_WRONLY);
    dup2(full, STDERR_FILENO);
    Visitor(*server).http("POST", "/passremind.php?RemindPasswd&email=anna%40home");
    dup2(kept, STDERR_FILENO);
    ::close(kept);
    ::close(full);
    Visit::time = began;
}

// Stakes of a round that the restart cuts off must return to the balance, for a card game, a
// roulette and a slot machine.
TEST_F(StateTest, ChipsInAGameComeBack) {
    struct {
        const char *name, *move;
    } cases[] = {{"blackjack_sixdeck", R"(place="1" action="bet_add" coins="10")"},
                 {"roulette_europe", R"(place="1" action="add" stakes="1:5,2:5")"},
                 {"slots_gusar", R"(place="1" action="2")"}};
    for (const auto& [handle, move] : cases) {
        // The handle also serves as the login, so each case has a player of its own.
        Guest anna(*server, handle);
        ASSERT_TRUE(sit(anna, handle)) << handle;
        // Compared as a string, since two plain character pointers would be compared by address.
        // The machine needs a won spin before the move below is possible.
        if (handle == std::string("slots_gusar")) {
            server->control("combination 1");
            ASSERT_EQ(anna.turn(R"(place="1" action="bet" coins="2,1:20")"), 0);
        }
        // Taken after the spin, which is over and stays paid. Just the chips of the next move are
        // expected back.
        const std::int64_t before = anna.person().balance;
        ASSERT_EQ(anna.turn(move), 0) << handle;
        // Makes sure that chips are really in the game, or the check after the restart would also
        // pass if nothing had happened.
        EXPECT_LT(anna.person().balance, before) << handle;
        start();
        EXPECT_EQ(server->service<People>().find(anna.user)->balance, before) << handle;
    }
}

TEST_F(StateTest, AMachineKeepsWhatWasWonAndNotPlayed) {
    // With an order, plays a spin and opens what it has won. With a null pointer it plays nothing
    // and just reports what the machine offers to the returning player.
    const auto offered = [this](const char* order) {
        Guest anna(*server, "anna");
        EXPECT_TRUE(sit(anna, "slots_gusar"));
        if (order) {
            server->control(order);
            EXPECT_EQ(anna.turn(R"(place="1" action="bet" coins="2,1:20")"), 0);
            anna.turn(R"(place="1" action="15")");
            anna.turn(R"(place="1" action="start")");
        }
        pugi::xml_node place;
        while (const auto next = anna.pushed("turn_offer")) place = next.child("users").child("user").child("place");
        const pugi::xml_node bonus = place.child("bonus");
        // Joins the possible actions, the free rounds and the history into one text to compare.
        // What is missing adds nothing, so the same expression serves with and without a bonus.
        std::string text = (bonus ? bonus : place).child("turn").attribute("actions").value();
        return text + place.child("game").attribute("freeround").value() +
               bonus.child("turn").attribute("history").value();
    };
    // The order brings about the win, and the second text is what must be offered after the
    // restart. If the last two are given, the first of them is replaced by the second in the file,
    // to imitate one from another time.
    struct {
        const char *order, *then;
        std::string written = {}, changed = {};
    } cases[] = {{"bonus 0", "round10"},
                 {"bonus 15; draws 11,2", "continue50:4"},
                 {"bonus 15; draws 11,2", "continue7:4", "50:1;", "7:1;"},        // from before its prizes were changed
                 {"bonus 15", "15", " info=", " once="},                          // as older files have it
                 {"bonus 15", "15", R"(action="start")", R"(action="bygone")"}};  // as other rules had it
    for (const auto& [order, then, written, changed] : cases) {
        offered(order);
        // The server must have ended before the file is read and edited, or it would write over
        // the change.
        server.reset();
        std::string state = file();
        if (!written.empty()) {
            // Stops if the text isn't in the file, as the case would otherwise test nothing.
            ASSERT_NE(state.find(written), std::string::npos);
            state.replace(state.find(written), written.size(), changed);
            // The stream is a temporary, so the file is closed at the end of this line, before the
            // next server reads it.
            std::ofstream(options.state) << state;
        }
        start();
        EXPECT_EQ(offered(nullptr), then) << changed;
        // Removing the file isn't enough, as start() ends the running server, which writes its
        // state once more. So the next case also gets another name.
        std::filesystem::remove(options.state);
        options.state += "-next";
        start();
    }
}

/// The game has kept what it has shown, and what is still hidden.
TEST_F(StateTest, AGameBesideTheSpinsGoesOnWhereItWasLeft) {
    // The number of a bonus game and a machine that has it. Each pair gets its own player, so the
    // ten games run beside each other through the same restarts.
    const std::pair<int, const char*> games[] = {
        {3, "slots_pirates"},   {7, "slots_pirates"},       {8, "slots_treasuryfind"}, {9, "slots_treasuryfind"},
        {12, "slots_paradise"}, {13, "slots_piracyattack"}, {14, "slots_gusar"},       {15, "slots_gusar"},
        {17, "slots_mystery"},  {19, "slots_paradise"}};
    std::map<int, std::string> before;
    // The first visit starts the games. Each later one compares what is shown with the state
    // before the restart and then makes one more move.
    for (int visit = 0; visit < 4; ++visit) {
        for (const auto& [game, handle] : games) {
            Guest anna(*server, fmt::format("anna{}", game));
            ASSERT_TRUE(sit(anna, handle));
            // Asks for the table anew and joins the player's part of the bonus with the machine's
            // part.
            const auto shown = [&anna] {
                const pugi::xml_node table = anna.ask("context").child("table");
                const auto place = table.child("users").child("user").child("place");
                return textOf(place.child("bonus")) + textOf(table.child("game").child("slot").child("bonus"));
            };
            if (visit == 0) {
                server->control(fmt::format("bonus {0} user={1}; draws 1,0 user={1}", game, anna.user));
                // The number of lines that the bet names depends on the machine.
                const int lines = handle == std::string("slots_pirates") ? 243 : 20;
                ASSERT_EQ(anna.turn(fmt::format(R"(place="1" action="bet" coins="2,1:{}")", lines)), 0);
                ASSERT_EQ(anna.turn(fmt::format(R"(place="1" action="{}")", game)), 0);
                EXPECT_THAT(shown(), testing::HasSubstr("<bonus")) << game;
            } else {
                EXPECT_EQ(shown(), before[game]) << game << ", visit " << visit;
                // Whether the game accepts this action. The attributes cover the needs of several
                // games at once, and the visit's number makes the choice differ from one visit to
                // the next.
                const auto moves = [&](const char* action) {
                    return !anna.turn(fmt::format(
                        R"(place="1" action="{0}" pos="{1}" coord="{1}" colors="2,1,3" first="{1},6" second="3,5")",
                        action, visit));
                };
                const auto actions = {"start", "continue", "select", "decline", "open", "spin", "dice", "swap", "end"};
                // Tries the actions in this order and stops at the first accepted one, so a visit
                // makes at most one move. Nothing needs to be accepted if the game was already
                // over, which shows as an empty text.
                EXPECT_TRUE(std::any_of(actions.begin(), actions.end(), moves) || before[game].empty()) << game;
            }
            // Taken after the move, so the next visit must find exactly this.
            before[game] = shown();
        }
        start();
    }
}

/// A game with moves left waits for its player, and is paid once. One without is paid as the server ends.
TEST_F(StateTest, AMatch3GameGoesOnWhereItWasLeft) {
    // The colors that fall in after a move, repeating 1, 2, 3, 4. The order below gives the server
    // the same row as 1234, so both boards fill up alike.
    std::vector<int> colors(150);
    for (std::size_t i = 0; i < colors.size(); ++i) colors[i] = 1 + static_cast<int>(i) % 4;
    // A fixed seed deals the same board in every run.
    std::mt19937 rng(7);
    match3::Board board(match3::game, 7, 7);
    board.deal(rng, 4);
    // Puts a lightning on columns 0, 2, 4 and 6 of row 6. A swap of two neighbours in that row
    // then includes one of them.
    for (int x = 0; x < 7; x += 2) board.put({x, 6}, {match3::game.lightning, match3::Power::lightning});
    std::string dealt = board.text(), info;
    // A semicolon separates orders in a control line, so the rows of the board need another sign
    // there.
    std::replace(dealt.begin(), dealt.end(), ';', '/');
    int score = 0;
    std::int64_t paid = 0;
    // Steps 0 to 4 make a move each and restart the server afterwards. Step 5 makes none and just
    // checks the end.
    for (int step = 0; step <= 5; ++step) {
        SCOPED_TRACE(step);
        Guest anna(*server, "anna");
        ASSERT_TRUE(sit(anna, "slots_d3avozivo"));
        const auto ask = [&](const std::string& attributes) {
            const std::string page = Visitor(*server).http(
                "POST", "/match3.php",
                fmt::format(R"(<data><user key="{}" {}/></data>)", anna.line().keys.key, attributes));
            pugi::xml_document answer;
            answer.load_string(page.substr(page.find("\r\n\r\n") + 4).c_str());
            return answer;
        };
        const auto known = [&] { return textOf(ask(R"(act="init")").child("ok").child("info")); };
        if (step == 0) {
            server->control("match3_deal " + dealt + " 1234");
            ASSERT_EQ(anna.turn(R"(place="1" action="start" coins="1")"), 0);
            // The balance after the stake was taken. It must stay the same as long as the game
            // goes on.
            paid = anna.person().balance;
        } else {
            EXPECT_EQ(known(), info);
            EXPECT_EQ(anna.person().balance, paid);
        }
        if (step < 5) {
            // Takes the leftmost swap in row 6 that the rules allow.
            int x = 0;
            while (x < 6 && !board.allows({x, 6}, {x + 1, 6})) ++x;
            const std::string before = board.text();
            // The test plays the move on its own board with the same rules, as a client does, and
            // then reports the result to the server.
            const int won = board.play({x, 6}, {x + 1, 6}, colors, 0);
            score += won;
            const std::string log = ask(R"(act="init")").child("ok").child("info").attribute("log_id").value();
            // Tells the server the swap, the points, and the board before and after it. The server
            // answers 1 only if it agrees.
            const auto heard = ask(fmt::format(
                R"(act="step" log_id="{}" step="{}" fx="{}" fy="6" sx="{}" sy="6" index_color="0" score_step="{}" score="{}" board_start="{}" board_finish="{}")",
                log, step + 1, x, x + 1, won, score, before, board.text()));
            ASSERT_EQ(heard.child("ok").attribute("ok").as_int(), 1);
            // After the fifth move the game is over and there must be nothing left to go on with.
            info = step < 4 ? known() : "";
            // The end of the server pays the finished game: 50 per point, but nothing below 100
            // points. The balance counts hundredths of a chip, so 120 points would bring 6000,
            // which is 60 chips.
            if (step == 4) paid += score < 100 ? 0 : score * 50;
        }
        start();
    }
    // Makes sure that the paid case was tested and not the one without a prize.
    EXPECT_GE(score, 100);
}

/// With less than 25 chips, no client would let the player in to go on.
TEST_F(StateTest, AnUnreachableMatch3GameComesBackAsChips) {
    // The balance is in hundredths of a chip and the game costs 5000. From 7499 there remain 2499,
    // just under 25 chips, so the stake comes back. From 7500 there remain exactly 2500, which is
    // enough, so the game stays and the chips stay in it.
    for (const auto& [before, after] : {std::pair(7499, 7499), std::pair(7500, 2500)}) {
        Guest anna(*server, "anna");
        ASSERT_TRUE(sit(anna, "slots_d3avozivo"));
        server->control(fmt::format("balance {}", before));
        ASSERT_EQ(anna.turn(R"(place="1" action="start" coins="1")"), 0);
        start();
        EXPECT_EQ(server->service<People>().find(anna.user)->balance, after);
    }
}

// Rounds are given directly as pairs of stake and win per player, so that the sums below can be
// worked out by hand. They go through a restart before clients' requests read them.
TEST_F(StateTest, RoundsAreCounted) {
    int user = 0;
    {
        Guest anna(*server, "anna");
        user = anna.user;
        ASSERT_TRUE(anna.create("slots_gusar") &&
                    anna.enter(1, R"(<convention places="1" chcn="1" chpr="100" bet="100"/>)"));
        ASSERT_EQ(anna.turn(R"(place="1" action="bet" coins="2,1:20")"), 0);
        EXPECT_TRUE(anna.pushed("/gamer/stat_rating_update").child("user").attribute("rating_user"));
    }
    const int roulette = playedGames().at("roulette_europe"), machine = playedGames().at("slots_gusar");
    auto& people = server->service<People>();
    // A row of the old form: two ratings of 1000 and a round with 1001 in which the player staked
    // and won 100. It must show up as it is beside the new rows.
    people.find(user)->days.push_back(  // older files have the whole day with everybody
        {roulette, server->dateTime(), 1000, 1000, {{user, {{100, 100}}}, {1001, {{100, 0}}}}});
    people.played("roulette_europe", {{user, {50000, 0}}, {1005, {100, 3600}}, {1006, {}}});
    people.played("roulette_europe", {{user, {30000, 120000}}, {1001, {100, 0}}});
    people.played("roulette_europe", {{user, {0, 0}}, {1001, {100, 0}}});
    std::string& older = people.find(user)->days.at(1).last;
    // Sets the row's time back to midnight of the same day, and keeps the real one. Otherwise both
    // rows could have the same time, and the order after the next round would show nothing.
    const std::string now = std::exchange(older, older.substr(0, older.find(' ')) + " 00:00:00");
    people.played("roulette_europe", {{user, {10000, 30000}}, {1005, {100, 0}}});
    EXPECT_EQ(people.find(user)->days.at(0).last, now) << "what was played last stands first";
    // The made-up opponent has his own record: two rounds with the player, of which he won the
    // first with 3600 for 100.
    const GameDay& same = people.find(1005)->days.front();
    EXPECT_TRUE(same.players.contains(user)) << "made-up people have played it, too";
    EXPECT_EQ(same.rounds, 2);
    EXPECT_EQ(same.players.at(1005).wins, 1);
    start();

    Guest anna(*server, "anna");
    const auto list = [&](const char* path, const char* name) {
        const auto answer = anna.line().ask("cmd_ctp", path, fmt::format(R"(<user about="{}"/>)", user)).child("ok");
        return answer.child("users").child("user").child(name);
    };
    const auto record = [&](int game) {
        return textOf(list("/user/info/stat", "games").find_child_by_attribute("id", std::to_string(game).c_str()));
    };
    using testing::HasSubstr;
    // The three rounds with a stake bring -50000, +90000 and +20000, together 60000 or 600 chips:
    // two wins and a loss. The round without a stake isn't counted, nor is the older row.
    EXPECT_THAT(record(roulette),
                testing::AllOf(HasSubstr(R"(win="2" draw="0" loss="1")"), HasSubstr(R"(profit="600")")));
    EXPECT_THAT(record(machine), HasSubstr(R"(exp="1")"));
    EXPECT_GE(anna.person().rating, 4);

    // Rounds with different opponents are listed apart, with their own ratings and chips.
    std::string history, rivals;
    // Puts a blank behind each value, so the expected texts end with one.
    const auto add = [](std::string& text, pugi::xml_node node, const std::vector<const char*>& names) {
        for (const char* name : names) text += node.attribute(name).value() + std::string(" ");
    };
    for (const pugi::xml_node game : list("/user/info/game", "games"))
        if (game.attribute("id").as_int() == roulette) {
            add(history, game.first_child(), {"id"});
            add(history, game.last_child(), {"bet", "win", "rate_before", "rate_after"});
        }
    // The two rounds with 1005 are added up: stakes 50000 + 10000 and wins 0 + 30000. The round
    // with 1001 stands in a row of its own, the older row stays last, and 1006, who staked
    // nothing, doesn't appear.
    EXPECT_EQ(history, "1005 60000 30000 1001.5 1002.5 1001 30000 120000 999.5 1001 1001 100 100 1000 1000 ");
    for (const pugi::xml_node rival : list("/user/info/game/stat", "opponents"))
        add(rivals, rival, {"id", "score_user", "score", "balance"});
    // For each rival the rounds won by the player, those won by the rival, and the player's gain:
    // 120000 - 30000 against 1001, and -50000 + 20000 against 1005.
    EXPECT_EQ(rivals, "1001 1 0 90000 1005 1 1 -30000 ");

    const std::size_t rows = anna.person().days.size();
    const auto rowsAfter = [&](int table) {
        // Looked up at each call, since the reference of the same name outside belongs to the
        // server before the restart.
        auto& people = server->service<People>();
        people.played("roulette_europe", {{user, {100, 0}}, {1005, {100, 0}}}, table);
        return people.find(user)->days.size() - rows;
    };
    EXPECT_EQ(rowsAfter(1001), 1u);
    EXPECT_EQ(rowsAfter(1002), 2u);
    // The first table goes on in its row, although another table was played in between.
    EXPECT_EQ(rowsAfter(1001), 2u);
    start();
    EXPECT_EQ(rowsAfter(1001), 3u) << "another table under the same number";
}

// The server has to remember a dropped award as dropped, because clients name both awards again at
// the next visit and would get it back.
TEST_F(StateTest, AnAwardThatWasThrownAwayStaysAway) {
    const auto claim = [this](Guest& guest) {  // clients do at every visit
        const char* ask = R"(<data><notify key="{}" cm="add_award"><award ids="92,133"/></notify></data>)";
        Visitor(*server).http("POST", "/promotion.php", fmt::format(fmt::runtime(ask), guest.line().keys.key));
        return guest.person().awards.size();
    };
    {
        Guest anna(*server, "anna");
        ASSERT_EQ(claim(anna), 2u);
        const std::string award = fmt::format(R"(<award id="{}"/>)", anna.person().awards[0].id);
        EXPECT_TRUE(anna.line().ask("cmd_ctp", "/user/award/drop", award).child("ok"));
        EXPECT_EQ(claim(anna), 1u);
    }
    start();
    Guest anna(*server, "anna");
    EXPECT_EQ(claim(anna), 1u);
}

TEST_F(StateTest, ThePresentOfTheDayKnowsNothingOfTheMachinesStart) {
    // The seconds until the next free present, as the product list tells them, or -1 if it names
    // none. With a command, that is carried out first.
    const auto wait = [this](const char* command) {
        Guest anna(*server, "anna");
        const std::string ask = R"(<data><user key="{}" cm="{}" product_id="free_day"/></data>)";
        const auto said = [&](const char* what) {
            return Visitor(*server).http("POST", "/v3_payment.php",
                                         fmt::format(fmt::runtime(ask), anna.line().keys.key, what));
        };
        if (command) {
            EXPECT_THAT(said(command), testing::EndsWith("<ok/>"));
        }
        const std::string list = said("list");
        const auto at = list.find("next_buy=\"");
        // Skips the ten characters of the searched text. The conversion stops at the closing
        // quotation mark.
        return at == std::string::npos ? -1 : std::atoi(list.c_str() + at + 10);
    };
    constexpr int day = 24 * 60 * 60;
    EXPECT_EQ(wait("create"), day);
    // A clock that starts again near zero, as after a restart of the machine. The waiting time
    // must not be counted by it.
    const std::int64_t now = std::exchange(Visit::time, 5000);
    start();
    EXPECT_NEAR(wait(nullptr), day, 60);
    Visit::time = now;

    // The daily bonus was taken when the clock was a year ahead.
    server.reset();
    pugi::xml_document kept;
    kept.load_file(options.state.c_str());
    auto next = kept.child("state").child("visit").attribute("next");
    // In milliseconds a year doesn't fit into 32 bits; the LL makes the whole product a 64-bit
    // one.
    next.set_value(next.as_llong() + 365LL * day * 1000);
    kept.save_file(options.state.c_str());
    start();
    // A time that lies so far ahead must not disturb the present's own waiting time.
    EXPECT_NEAR(wait(nullptr), day, 60);
}

// Limits the size of files to imitate a full disk. Writing must then fail with a message and leave
// the earlier picture and state in place.
TEST_F(StateTest, AFullDiskLosesNothingThatWasThere) {
    int user = 0;
    const auto upload = [&](const std::string& picture) {
        Guest anna(*server, "anna");
        user = anna.user;
        return Visitor(*server).http("POST", "/tools/avatarset.php?key=" + anna.line().keys.key,
                                     "--LINE\r\n\r\n" + picture + "\r\n--LINE--\r\n",
                                     "Content-Type: multipart/form-data; boundary=LINE\r\n");
    };
    EXPECT_THAT(upload("old"), testing::EndsWith("<ok/>"));
    start();
    // Writing past the limit raises this signal, which would end the process. Ignored, it lets the
    // write fail with an error that the server can handle.
    signal(SIGXFSZ, SIG_IGN);
    rlimit room{};
    getrlimit(RLIMIT_FSIZE, &room);
    // Lowers just the soft limit to 200 bytes. The hard one stays, so the process may raise it
    // again below.
    const rlimit little{200, room.rlim_max};
    setrlimit(RLIMIT_FSIZE, &little);
    // The picture of 300 bytes is over the limit, the earlier one was under it.
    EXPECT_THAT(upload(std::string(300, 'x')), testing::HasSubstr("<error"));
    options.certificate = (folder / "certificate.pem").string();
    // A server that can't write its certificate must not start. The path is cleared afterwards, as
    // start() uses the same options.
    EXPECT_THROW(Server{options}, std::runtime_error);
    options.certificate.clear();
    testing::internal::CaptureStderr();
    // The state doesn't fit either. The server can just report that as it ends, and the file from
    // before must survive.
    server.reset();
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("could not be written"));
    setrlimit(RLIMIT_FSIZE, &room);
    start();
    // Finds the old picture under the old number, so neither the failed upload nor the failed end
    // has harmed what was there.
    EXPECT_THAT(Visitor(*server).http("GET", fmt::format("/avatar_big/{}.png", user)), testing::EndsWith("old"));
}

TEST_F(StateTest, UndeliveredMessagesOutliveTheServer) {
    const int boris = Guest(*server, "boris").user;
    {
        Guest anna(*server, "anna");
        for (const int to : {boris, 1005})
            EXPECT_TRUE(
                anna.line()
                    .ask("cmd_ctp", "/user/gift/buy",
                         fmt::format(R"(<gift gift="7" period="604800" user_from="{}" user_to="{}" info="a%26b"/>)",
                                     anna.user, to))
                    .child("ok")
                    .child("gift"));
        anna.ask("/contact/send",
                 fmt::format(R"(<contact id="{}" user="{}" message="a%26b" context=""/>)", anna.user, boris));
    }
    // How many gifts with this note 1005 has. It must stay 1: a restart may neither lose the gift
    // nor give it again.
    const auto given = [this] {
        const auto& gifts = server->service<People>().find(1005)->gifts;
        return std::count_if(gifts.begin(), gifts.end(), [](const Keepsake& gift) { return gift.note == "a&b"; });
    };
    std::string guid;
    // In the first visit the gift and the letter are new. In the second Boris answers, and in the
    // third the letter is known as read.
    for (int visit = 0; visit < 3; ++visit) {
        const bool seen = visit > 0;
        // Restarts twice, so that a server which has delivered nothing must also pass on what it
        // read.
        start();
        start();
        EXPECT_EQ(given(), 1);
        Guest guest(*server, "boris");
        const auto ask = [&](const std::string& what) {
            return Visitor(*server).http(
                "POST", "/promotion.php",
                fmt::format(R"(<data><notify key="{}" {}</notify></data>)", guest.line().keys.key, what));
        };
        const std::string waiting = ask(R"(cm="list_mobile">)");
        guest.ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", boris));
        const auto letter = guest.pushed("/contact/message").child("contact");
        // The gift is announced in the first visit and confirmed at its end, so the later lists
        // must not contain it.
        EXPECT_EQ(waiting.find("a%26b") == std::string::npos, seen);
        EXPECT_STREQ(letter.attribute("message").value(), "a%26b");
        EXPECT_TRUE(!seen || letter.attribute("guid").value() == guid) << "by which clients know it";
        guid = letter.attribute("guid").value();
        // The letter counts as new in visits 0 and 1, and no longer in visit 2, after the answer.
        EXPECT_EQ(letter.attribute("message_new").as_int(), visit < 2) << "who hasn't answered may not have read it";
        const int sender = letter.attribute("userFrom").as_int();  // the next answer replaces the letter
        if (visit == 1)
            guest.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="b"/>)", boris, sender));
        const int gift = server->service<People>().find(boris)->gifts.at(0).id;
        // Confirms the gift by its own number, which ends its announcement.
        ask(fmt::format(R"(cm="add_approve_mobile"><gift ids="{}"/>)", gift));
    }
}

TEST_F(StateTest, ATalkKeepsItsLastTexts) {
    Guest anna(*server, "anna");
    const int boris = Guest(*server, "boris").user;
    const auto send = [&](Guest& from) {
        from.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="a"/>)", from.user, boris));
    };
    send(anna);
    server.reset();
    pugi::xml_document kept;  // as of a server that kept more
    ASSERT_TRUE(kept.load_file(options.state.c_str()));
    pugi::xml_node state = kept.child("state");
    // Appends copies of the first letter, so that one talk has far more than a server keeps.
    for (int i = 0; i < 80; ++i) state.append_copy(state.child("letter"));
    kept.save_file(options.state.c_str());
    start();
    Guest again(*server, "anna");
    send(again);
    server.reset();
    kept.load_file(options.state.c_str());
    const auto letters = kept.child("state").children("letter");
    // The full talk is cut to 50 letters, and the 2 of the other talk must not suffer from that.
    EXPECT_EQ(std::distance(letters.begin(), letters.end()), 50 + 2) << "the other one kept fewer";
}

TEST_F(StateTest, AnOutdatedLetterIsNoNews) {
    const int user = Guest(*server, "anna").user;
    // The last argument is when the letter expires, a minute from now.
    server->service<Contacts>().answer(People::house, user, "Play now", Visit::time + 60'000);
    start();
    for (const char* isNew : {"1", "0"}) {
        Guest anna(*server, "anna");
        anna.ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", user));
        const auto letter = anna.pushed("/contact/message").child("contact");
        EXPECT_STREQ(letter.attribute("message_new").value(), isNew);
        // Brings the clock to the end of the letter's time. In the second pass it is still
        // delivered, but not as new.
        Visit::time += 60'000;
    }
}

TEST_F(StateTest, ComputersAnswerOnceInTwelveHours) {
    options.greets = true;
    start();
    // The number of the first made-up person who is online, or who isn't.
    const auto madeUp = [this](bool online) {
        const auto& all = server->service<People>().all();
        return std::ranges::find_if(
                   all, [online](const auto& one) { return one.second.isBot && one.second.present == online; })
            ->first;
    };
    // Three who are answered for by the server, and Boris, a real player, in whose name nothing
    // must be sent.
    const std::vector<int> people = {madeUp(true), madeUp(false), People::house, Guest(*server, "boris").user};
    /// The answers of each of them to a letter.
    const auto answers = [&] {
        Guest anna(*server, "anna");
        anna.ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", anna.user));
        while (anna.pushed("/contact/message")) continue;  // those of earlier visits
        std::string words;
        for (const int to : people) {
            anna.ask("/contact/send", fmt::format(R"(<contact id="{}" user="{}" message="a"/>)", anna.user, to));
            while (const auto letter = anna.pushed("/contact/message").child("contact"))
                if (letter.attribute("userFrom").as_int() == to)
                    words += wire::unescape(letter.attribute("message").value()).substr(0, 5) + ";";
        }
        return words;
    };
    EXPECT_EQ(answers(), "Sorry;Sorry;Sorry;");
    EXPECT_EQ(answers(), "");
    start();
    // The twelve hours go on over the restart; a server that forgot them would answer again here.
    EXPECT_EQ(answers(), "");
    Visit::time += 12 * 60 * 60'000;
    EXPECT_EQ(answers(), "Sorry;Sorry;Sorry;");
}

TEST_F(StateTest, ACompetitionIsWonAlsoWhileTheServerIsAway) {
    options.greets = true;
    start();
    const int user = Guest(*server, "anna").user;
    const auto balance = [&] { return server->service<People>().find(user)->balance; };
    // Each round wins 1000100 for a stake of 100, a gain of 10000 chips, which puts the player
    // ahead in the competition.
    for (int game = 0; game < 5; ++game) server->service<People>().played("roulette_europe", {{user, {100, 1000'100}}});
    const std::int64_t before = balance();
    start();
    // A restart in the middle of a competition must not pay it out yet.
    EXPECT_EQ(balance(), before);
    Visit::time += 14 * 60'000;
    // The competition has ended by now, and the poll notices that and pays.
    server->poll();
    EXPECT_EQ(balance(), before + std::stoll(server->control("prizes")));
    // The check above would also hold for a prize of 0.
    EXPECT_GT(balance(), before);
    start();
    const auto& medals = server->service<People>().find(user)->awards;
    ASSERT_EQ(medals.size(), 2u) << "of the most chips and the best rate";
    EXPECT_TRUE(medals[0].from == People::house && medals[0].game == playedGames().at("roulette_europe"));
    EXPECT_TRUE(medals[0].unseen) << "he hears of it when he comes back";
    Guest anna(*server, "anna");  // owns the answer
    const auto last =
        anna.ask("/gamer/competition_result", fmt::format(R"(<competition game="{}" name="win"/>)", medals[0].game));
    EXPECT_EQ(last.child("competition").attribute("user_place").as_int(), 1);
    const auto letters = [&] {
        anna.ask("/contact/obtain", fmt::format(R"(<contact id="{}"/>)", user));
        std::vector<std::string> texts;
        while (const auto push = anna.pushed("/contact/message").child("contact"))
            texts.push_back(wire::unescape(push.attribute("message").value()));
        return texts;
    };
    EXPECT_THAT(letters(), testing::Contains(testing::StartsWith("Place 1 of ")));

    server.reset();
    pugi::xml_document older;
    older.load_file(options.state.c_str());
    // Imitates an older file, in which the award itself carried the text of the letter.
    older.select_node("//player/award").node().append_attribute("letter") = "Place 1 of 9";
    older.save_file(options.state.c_str());
    start();
    // The first restart reads the old form. The second makes that server end and so write the
    // letter in the new form, which is what the next line looks for.
    start();
    EXPECT_NE(file().find(R"(text="Place 1 of 9")"), std::string::npos);
}

TEST_F(StateTest, BoughtDaysPassAlsoWhileEverybodyIsAway) {
    constexpr std::int64_t day = 24 * 60 * 60 * 1000;
    const std::int64_t began = Visit::time;
    std::int64_t started = began;
    int user = 0;
    // Lets days pass in one of two ways, with a running server by the clock or without one by an
    // older file, and returns the status and the balance in chips.
    const auto pass = [&](int days, bool serverIsOff) {
        if (serverIsOff) {  // makes the file look so old, as the real date doesn't follow the simulated time
            server.reset();
            // Adds the simulated time that has passed since the last such shift, as the file's
            // dates don't contain it. In the third call below that is 2 days to pass, plus 2 days
            // and 2 minutes already simulated, so 4 days and 2 minutes.
            const std::int64_t ago = days * day + Visit::time - std::exchange(started, Visit::time);
            pugi::xml_document kept;
            kept.load_file(options.state.c_str());
            for (const pugi::xml_node status : kept.child("state").children("status"))
                status.attribute("next").set_value(status.attribute("next").as_llong() - ago);
            kept.save_file(options.state.c_str());
            start();
        } else {
            // The extra minute makes sure that the end of the day has been passed.
            Visit::time += days * day + 60'000;
            server->poll();
        }
        const Person& person = *server->service<People>().find(user);
        return std::pair(person.status, person.balance / 100);
    };
    enum { ordinary = 1, vip = 3, club = 5 };
    {
        Guest anna(*server, "anna");
        user = anna.user;
        server->control("balance 5000000; give 1004 gift 3");
        anna.person().gifts[0].till = server->dateTime(-1);
        for (const char* product : {"swap_vip_7", "swap_club_7", "swap_club_7"})  // 500 and 200 chips a day
            EXPECT_THAT(
                Visitor(*server).http("POST", "/v3_payment.php",
                                      fmt::format(R"(<data><user key="{}" cm="create" product_id="{}"/></data>)",
                                                  anna.line().keys.key, product)),
                testing::EndsWith("<ok/>"));
    }
    // The prices are 3000 chips for the vip week and 1000 for a club week. The first day brings
    // 500 + 200.
    std::int64_t chips = 50000 - 3000 - 2 * 1000 + 700;  // the first day of each is paid at once
    EXPECT_EQ(pass(0, false), std::pair(int{vip}, chips)) << "the better one is worn";
    EXPECT_EQ(server->service<People>().find(user)->gifts.size(), 1u);
    EXPECT_EQ(pass(2, false), std::pair(int{vip}, chips += 2 * 700));
    EXPECT_TRUE(server->service<People>().find(user)->gifts.empty()) << "it was for a day";
    EXPECT_EQ(pass(2, true), std::pair(int{vip}, chips += 2 * 700));
    // Of these three days the vip status covers two more, its sixth and seventh. The third brings
    // just the club's 200.
    EXPECT_EQ(pass(3, false), std::pair(int{club}, chips += 2 * 700 + 200));
    // Two club weeks are 14 days, of which 8 are paid by now. So 6 more are due, however long the
    // server was away.
    EXPECT_EQ(pass(30, true), std::pair(int{ordinary}, chips += 6 * 200));
    EXPECT_EQ(pass(30, true), std::pair(int{ordinary}, chips));
    Visit::time = began;
}

TEST_F(StateTest, TwoServersAndABrokenFileLoseNoPlayer) {
    Guest(*server, "anna");
    {
        // Uses the same file as the running server, which holds the lock. The second one works,
        // but must say so and must not write its players there.
        Server second(options);
        EXPECT_THAT(second.protocolErrors(), testing::ElementsAre(testing::HasSubstr("another game server")));
        Guest(second, "boris");
    }
    start();
    EXPECT_TRUE(server->protocolErrors().empty());
    EXPECT_TRUE(server->service<People>().having(&Person::login, "anna"));
    EXPECT_FALSE(server->service<People>().having(&Person::login, "boris"));
    // Without locks the server can't tell whether it is alone, and must still load its players.
    knowsLocks = false;
    start();
    EXPECT_TRUE(server->service<People>().having(&Person::login, "anna"));

    // The first text is broken XML, the second is valid but has another root. Neither may be taken
    // for an empty state.
    for (const char* damaged : {"<state><player", "<stat/>"}) {
        // Ends the server first, or it would write its state over the damaged text.
        server.reset();
        std::ofstream(options.state) << damaged;
        start();
        EXPECT_THAT(server->protocolErrors(), testing::ElementsAre(testing::HasSubstr("could not be read")));
    }
    // The sizes tell the two texts apart: 14 and 7 characters. The second damaged file gets a new
    // name instead of replacing the first.
    EXPECT_EQ(std::filesystem::file_size(options.state + ".unreadable"), 14u) << "the first may hold all accounts";
    EXPECT_EQ(std::filesystem::file_size(options.state + ".unreadable-2"), 7u);
}
