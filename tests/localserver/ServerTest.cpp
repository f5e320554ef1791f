/*
 * Runs a local server and talks to it through Visitor clients over sockets and HTTP, checking
 * packs, answers, pushes and close codes. A session starts with openSocket and then enroll, after
 * which keys and user are filled in and serve to sign and address what ask sends. The tests steer
 * the server by text orders through control, move its clock by adding to time, and read
 * protocolErrors to see what it objected to. The fixture is built anew for each test, so no
 * player, session or pending fault passes from one to the next.
 */
#include "Visitor.h"

#include <fmt/format.h>
#include <unistd.h>

using namespace localserver;

namespace {

using ServerTest = Visit;

// The balance arrives folded with the session key and then escaped, so it is unescaped first and
// folded back second; in the other order the key would be applied to the percent signs. The keys
// must be those of the session that was asked.
std::int64_t readBalance(const pugi::xml_node user, const wire::Keys& keys) {
    return wire::number(wire::fold(wire::unescape(user.attribute("balance").value()), keys.key));
}

}  // namespace

TEST_F(ServerTest, WritesPacksToTheByte) {
    // A known result for fixed input. Length and sequence number go into the signature beside the
    // keys, so a change to either gives another one.
    EXPECT_EQ(wire::sign(100, 12, {"HASHHASH", "AAAAAAAA", std::string(128, 'A')}), "7373737373727271");
    // The length counts the whole pack but not the zero byte that ends it: 11 bytes of content and
    // 81 of envelope make 92. Without keys, hash and signature are filled with zeros to their full
    // width, which keeps the envelope at 81.
    const std::string expected =
        R"(<pack len="00000092" seq="00000012" hsh="00000000" sgn="0000000000000000"><x t="Я"/></pack>)";
    EXPECT_EQ(wire::pack(R"(<x t="Я"/>)", 12, {}), expected + '\0');
    EXPECT_EQ(expected.size(), 92u);  // bytes: the letter has two
    // The count is in UTF-16 units: one each for the first three characters and two for the emoji,
    // though the text has ten bytes in UTF-8.
    EXPECT_EQ(wire::unitsOf("aЯ€😀"), 5u);
    EXPECT_EQ(wire::lowerCase("Bel Ёж ШУМ é😀"), "bel ёж шум é😀");
}

TEST_F(ServerTest, RegistersAndAnswersInBothShapes) {
    visitor.openSocket();
    const pugi::xml_node ok = visitor.enroll("Яна");
    ASSERT_TRUE(ok);
    EXPECT_EQ(visitor.keys.hsh.size() + visitor.keys.sid.size(), 16u);
    EXPECT_EQ(visitor.keys.key.size(), 128u);
    EXPECT_STREQ(ok.child("location").attribute("handle").value(), "lobby");
    EXPECT_NE(std::string(ok.child("user").attribute("balance").value()).find("%00"), std::string::npos);
    const std::int64_t money = readBalance(ok.child("user"), visitor.keys);
    EXPECT_GT(money, 0);

    const pugi::xml_node direct =
        visitor.ask("cmd_cts", "/bankerfun/balance_get", fmt::format(R"(<user id="{}"/>)", visitor.user));
    // The two kinds of command differ in the shape of the answer: here the content stands directly
    // in the message, while the wrapped kind below puts it inside an ok element.
    EXPECT_STREQ(direct.name(), "msg_stc");
    EXPECT_EQ(readBalance(direct.child("user"), visitor.keys), money);
    const pugi::xml_node wrapped =
        visitor.ask("cmd_ctp", "/session/user/profile/common/load", fmt::format(R"(<user id="{}"/>)", visitor.user));
    EXPECT_STREQ(wrapped.name(), "msg_ptc");
    EXPECT_EQ(wire::unescape(wrapped.child("ok").child("user").attribute("login").value()), "Яна");
    EXPECT_TRUE(server.protocolErrors().empty());
}

TEST_F(ServerTest, ChecksThePacksLengthAndSignature) {
    visitor.openSocket();
    visitor.enroll("unit");
    EXPECT_TRUE(visitor.ask("cmd_cts", "/lobby/pong", R"(<timer value="1" note="Привет 😀"/>)"));
    // A false length costs the connection, so a second visitor makes this mistake and the first
    // keeps a session for the check of the signature.
    Visitor second(server);
    second.openSocket();
    second.enroll("bytes");
    // The stated length of 150 fits neither the 73 bytes of the command nor the 154 that it has
    // together with its envelope. The server drops the pack and closes with 1002, the WebSocket
    // code for a protocol error.
    second.send(R"(<cmd_cts id="2" path="/lobby/pong"><timer value="1" note="Я"/></cmd_cts>)", 150);
    EXPECT_EQ(second.message(), "");
    EXPECT_EQ(second.closeCode, 1002);
    // One changed bit in the client's key is enough to make its signature differ from the one that
    // the server expects.
    visitor.keys.key[0] ^= 1;
    EXPECT_FALSE(visitor.ask("cmd_cts", "/lobby/pong", "<timer/>"));
    EXPECT_EQ(server.protocolErrors().size(), 2u);
}

TEST_F(ServerTest, RefusesAndRemembersPlayers) {
    visitor.openSocket();
    visitor.enroll("anna");
    // The braces stay open for the password, so the text is formatted later, and through
    // fmt::runtime because it is no constant that fmt could check while compiling.
    const std::string logon = R"(<session code="DEVICE"/><user login="anna" password="{}" action="logon_velmaro"/>)";
    struct {
        const char* path;
        std::string data;
        int code;
    } cases[] = {
        {"/session/user/register", R"(<user login="anna" password="x"/>)", 1001},
        {"/session/user/register", R"(<user login="ab" password="x"/>)", 1002},
        {"/session/user/register", R"(<user login="boris" password="x" nick="The%20club"/>)", 11016},
        {"/session/user/logon", fmt::format(fmt::runtime(logon), "wrong"), 1002},
        {"/session/user/logon", R"(<user secret="nobody" action="logon_external"/>)", 1001},
        {"/session/user/wake", R"(<session hsh="x" sid="y" key="z"/><user id="1"/>)", 1},
    };
    // One connection serves for the whole table, so a refusal must leave it usable for the next
    // case.
    for (const auto& one : cases)
        EXPECT_EQ(visitor.ask("cmd_ctr", one.path, one.data).child("error").attribute("code").as_int(), one.code)
            << one.data;
    server.control("block");
    EXPECT_TRUE(visitor.pushed("/lobby/user_block"));
    // The password is the right one here: a wrong one gives 1002, as in the table above, so 1003
    // shows that the block itself is the reason.
    EXPECT_EQ(visitor.ask("cmd_ctr", "/session/user/logon", fmt::format(fmt::runtime(logon), "secret"))
                  .child("error")
                  .attribute("code")
                  .as_int(),
              1003);
}

TEST_F(ServerTest, ComesBackToItsSessionAndLeavesOverHttp) {
    visitor.openSocket();
    visitor.enroll("anna");
    const std::string who = fmt::format(R"(<session hsh="{}" sid="{}" key="{}"/><user id="{}"/>)", visitor.keys.hsh,
                                        visitor.keys.sid, visitor.keys.key, visitor.user);
    server.control("drop");
    EXPECT_EQ(visitor.message(), "");
    // The value -1 stands for a connection that ended without a close code, unlike the 1000 or
    // 1002 of an orderly close.
    EXPECT_EQ(visitor.closeCode, -1);

    Visitor astray(server);
    astray.openSocket("two");
    // The new visitor has not enrolled, so it borrows the keys of the old session to sign its
    // packs.
    astray.keys = visitor.keys;
    EXPECT_TRUE(astray.ask("cmd_ctr", "/session/user/wake", who).child("error")) << "another proxy knows nothing of it";

    Visitor again(server);
    again.openSocket();
    again.keys = visitor.keys;
    EXPECT_TRUE(again.ask("cmd_ctr", "/session/user/wake", who).child("ok"));
    EXPECT_TRUE(again.ask("cmd_cts", "/bankerfun/balance_get", "").child("user"));

    Visitor http(server);
    // Over HTTP the command travels without an envelope: length, sequence number, hash and
    // signature move into headers, and the length is that of the body alone. The result is cut
    // after the blank line that ends the answer's head.
    const auto post = [&](const std::string& kind, const std::string& path, const std::string& data) {
        const std::string body = fmt::format(R"(<{0} id="1" path="{1}">{2}</{0}>)", kind, path, data);
        const std::string head = fmt::format(
            "x-mepspacklen: {}\r\nx-mepspackseq: 00000003\r\nx-mepspackhsh: {}\r\nx-mepspacksgn: {}\r\nx-mepscmd: "
            "{}\r\n",
            wire::digits8(body.size()), again.keys.hsh, wire::sign(body.size(), 3, again.keys), kind);
        const std::string answer = http.http("POST", "/proxy/one?rndwrd=ABCDEFGH&", body, head);
        return answer.substr(answer.find("\r\n\r\n") + 4);
    };
    // The inner command keeps its own id, 7, in the answer, while the outer one has 1.
    EXPECT_THAT(post("cmd_ctp", "/session/query", R"(<query><cmd_cts id="7" path="/bankerfun/balance_get"/></query>)"),
                testing::HasSubstr(R"(<ok><msg_stc id="7"><user balance=)"));
    EXPECT_EQ(post("cmd_ctr", "/session/user/logout", who),
              R"(<msg_rtc id="1" path="/session/user/logout"><ok/></msg_rtc>)");
    // The first logout has ended the session, so the same request now finds none. That is an
    // ordinary refusal and leaves no protocol error.
    EXPECT_THAT(post("cmd_ctr", "/session/user/logout", who), testing::HasSubstr(R"(<error id="1" code="1"/>)"));
    EXPECT_TRUE(server.protocolErrors().empty());
}

TEST_F(ServerTest, SpeaksTlsOnTheSamePort) {
    Visitor secure(server, true);
    EXPECT_NE(secure.http("GET", "/locator/locator.xml").find("https%3A%2F%2F127%2E0%2E0%2E1"), std::string::npos);
    const std::string located = secure.http("POST", "/tools/locator.php", R"(<data><client code="1"/></data>)");
    EXPECT_NE(located.find("sock=\"wss://127.0.0.1"), std::string::npos);
    secure.openSocket();
    EXPECT_TRUE(secure.enroll("safe"));
    EXPECT_NE(visitor.http("GET", "/locator/locator.xml").find("http%3A%2F%2F127%2E0%2E0%2E1"), std::string::npos);
    EXPECT_NE(visitor.http("GET", "/locator/locator.xml", "", "X-Forwarded-Proto: https\r\n").find("https%3A%2F%2F"),
              std::string::npos);
    // The certificate also holds in 1970 and in 9892: a wrong clock may be corrected while somebody plays.
    for (const std::int64_t now : {100'000LL, 250'000'000'000LL})
        EXPECT_NE(Visitor(server, true, now).http("GET", "/locator/locator.xml"), "") << now;
}

TEST_F(ServerTest, SimulatesEveryConnectionFault) {
    visitor.openSocket();
    visitor.enroll("anna");
    const auto balance = [this] { return visitor.ask("cmd_cts", "/bankerfun/balance_get", ""); };

    server.control("error 1001 path=/bankerfun times=1");
    EXPECT_EQ(balance().attribute("error").as_int(), 1001);
    EXPECT_TRUE(balance().child("user"));

    server.control("silent path=/bankerfun times=1");
    EXPECT_FALSE(balance());
    // The silenced question is still open, and the word pending gives the push the id of that
    // question.
    server.control("push /lobby/avatar_refresh <user avatar=\"7\"/> id=pending");
    const pugi::xml_node push = visitor.pushed("/lobby/avatar_refresh");
    EXPECT_EQ(push.attribute("id").as_int(), visitor.lastId);
    EXPECT_EQ(push.child("user").attribute("avatar").as_int(), 7);

    server.control("late 5000 times=1");
    EXPECT_FALSE(balance());
    // The delay is measured on the test's clock, so the answer comes due without real waiting.
    time += 5000;
    const std::string late = visitor.message();
    EXPECT_NE(late.find(fmt::format(R"(<msg_stc id="{}")", visitor.lastId)), std::string::npos);

    server.control("twice times=1");
    EXPECT_TRUE(balance());
    // The call to ask took the first copy, so the second is still waiting to be read.
    EXPECT_NE(visitor.message().find(fmt::format(R"(<msg_stc id="{}")", visitor.lastId)), std::string::npos);

    server.control("unknown times=1");
    EXPECT_FALSE(balance());

    server.control("raw <pack len=");
    EXPECT_EQ(visitor.message(), std::string("<pack len=") + '\0');

    server.control("split 7");
    EXPECT_TRUE(balance());
    server.control("clear; join on; ban; top");
    const std::string both = visitor.message();
    // Joined messages arrive as one, and each keeps its own zero byte, so two zeros mean two
    // packs.
    EXPECT_EQ(std::count(both.begin(), both.end(), '\0'), 2);
    server.control("clear; kill; close");
    EXPECT_NE(visitor.message().find("/lobby/user_kill"), std::string::npos);
    EXPECT_EQ(visitor.message(), "");
    EXPECT_EQ(visitor.closeCode, 1000);

    Visitor http(server);
    http.http("POST", "/control", "silent");
    http.http("POST", "/control", "clear");  // is carried out all the same
    http.http("POST", "/control", "cut 10 path=/locator times=1; http 503 path=/tools times=1");
    EXPECT_NE(http.http("POST", "/tools/locator.php").find("HTTP/1.1 503"), std::string::npos);
    const std::string cut = http.http("GET", "/locator/locator.xml");
    // The cut counts bytes of the body only: the head arrives whole, then its blank line of four
    // bytes, then ten more.
    EXPECT_EQ(cut.size(), cut.find("\r\n\r\n") + 4 + 10);
    EXPECT_EQ(http.closeCode, -1);
}
