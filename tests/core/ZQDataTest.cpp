#include "core/ZQData.h"

#include "core/ZQCallback.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "tests/support/House.h"
#include "tests/support/TinyServer.h"

namespace {

TEST(ZQData, PathsAddMissingElementsOnlyWhenWriting) {
    const auto data = zqData("cmd");
    data->attrAdd("user.login", "anna");
    data->nodeAdd(zqData("user"))->attrAdd("login", "second");
    EXPECT_EQ(data->attr("user.login"), "anna");
    EXPECT_EQ(data->attr("user.nick"), std::nullopt);
    EXPECT_EQ(data->attrInt("room.table.id"), 0);
    EXPECT_FALSE(data->isNode("room"));
    EXPECT_FALSE(data->attrSet("room.id", 7));
    EXPECT_TRUE(data->isNode("room"));
    EXPECT_FALSE(data->nodeAdd("user"));
    const auto table = data->nodeAdd("room.table");
    EXPECT_EQ(data->nodeAdd("room.table"), table);
    EXPECT_EQ(data->nodeAdd(zqData("seat"), "room.table")->name(), "seat");
    EXPECT_EQ(table->nodeCount(), 1);
    data->nodeDel("user");
    EXPECT_EQ(data->attr("user.login"), "second");
    EXPECT_FALSE(data->node(9));
}

TEST(ZQData, WritesAttributesInTheOrderTheyWereFirstSet) {
    const auto data = zqData("a");
    EXPECT_EQ(data->toString(), "<a/>");
    data->dataSet("");
    data->attrAdd("b", -5);
    data->attrAddBool("a", true);
    data->attrAddBool("t", true, true);
    data->attrAdd("b", std::int64_t(9'000'000'000));
    EXPECT_EQ(data->toString(), R"(<a b="9000000000" a="1" t="true"/>)");
    EXPECT_TRUE(data->attrDel("a"));
    data->nodeAdd("c")->nodeAdd("d");
    data->dataSet("x");
    EXPECT_EQ(data->toString(), R"(<a b="9000000000" t="true">x<c><d/></c></a>)");
    EXPECT_EQ(data->toPrettyString(), "<a b=\"9000000000\" t=\"true\">x\n  <c><d/></c></a>");
}

TEST(ZQData, EveryTextComesBackAsItWas) {
    const std::string text = "a & b < \"c\" > 'd' \n\r\t %20 Привет 😀";
    const auto data = zqData("a");
    data->attrAdd("t", text);
    data->nodeAdd("n")->dataSet(text);
    const auto read = zqDataFromString(data->toBytes());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->attr("t"), text);
    EXPECT_EQ(read->node("n")->data(), text);
    EXPECT_EQ(read->toString(), data->toString());
    data->attrAdd("t", "%3Cb%3E");
    EXPECT_NE(data->toString().find("t=\"%3Cb%3E\""), std::string::npos);
}

TEST(ZQData, ReadsDottedAttributesAsChildren) {
    const auto data =
        zqDataFromString("<?xml version=\"1.0\"?>\n<!-- c --><a user.login=\"x\">one<b/>two<![CDATA[three]]></a>\n");
    ASSERT_TRUE(data);
    EXPECT_EQ(data->data(), "two");
    EXPECT_EQ(data->node("user")->attr("login"), "x");
    EXPECT_EQ(data->node("b")->data(), "");
    EXPECT_EQ(zqData()->data(), std::nullopt);
}

TEST(ZQData, RefusesMalformedAndOverlyDeepTexts) {
    std::string deep, dots(100'000, '.');
    for (const char* tag : {"<a>", "</a>"})
        for (int i = 0; i < 100'000; ++i) deep += tag;
    for (std::size_t i = 0; i < dots.size(); i += 2) dots[i] = 'a';
    for (const std::string& text : {std::string(), std::string("<a><b></a>"), std::string("text"), std::string("<a"),
                                    deep, "<a " + dots + "a='1'/>"}) {
        const auto data = zqData("kept");
        EXPECT_FALSE(data->fromString(text)) << text.substr(0, 50);
        EXPECT_EQ(data->toString(), "<kept/>");
    }
    for (const char* text : {"<a/>text", "<a/><b/>", "<a/><b"}) {
        const auto data = zqData("kept");
        EXPECT_FALSE(data->fromString(text)) << text;
        EXPECT_EQ(data->toString(), "<a/>");
    }
}

TEST(ZQData, CopiesAreIndependentAndWithoutTheText) {
    const auto data = zqDataFromString("<a x='1'>text<b y='2'/></a>");
    const auto copy = data->clone("c");
    EXPECT_EQ(copy->toString(), R"(<c x="1"><b y="2"/></c>)");
    copy->attrAdd("b.y", 3);
    EXPECT_EQ(data->attrInt("b.y"), 2);
}

TEST(ZQData, OnlyAnElementNamedErrorHasACode) {
    EXPECT_EQ(zqDataFromString("<error code='5'/>")->error(), 5);
    EXPECT_EQ(zqDataFromString("<error code='5' id='7'/>")->error(), 7);
    EXPECT_FALSE(zqDataFromString("<answer code='5'/>")->isError());
}

struct Waiting : ZQObject {
    void on(ZQEvent& e) {
        error = e.m_error;
        data = e.m_data.share<ZQData>();
    }
    std::int64_t error = -1;
    ZQDataPtr data;
};

TEST(ZQData, ReportsAMissingWebResource) {
    Waiting waiting;
    EXPECT_FALSE(zqData()->fromWebResource("xml/none.xml", zqCallback(&waiting, &Waiting::on)));
    EXPECT_EQ(waiting.error, 1);
    EXPECT_TRUE(waiting.data);
}

TEST(ZQData, IsReadFromAWebAddress) {
    House house;
    TinyServer server([](TinyServer::Peer& peer) {
        if (const std::string request = peer.request(); !request.empty())
            peer.out += request.starts_with("GET /good") ? "HTTP/1.1 200 OK\r\nContent-Length: 10\r\n\r\n<a b='1'/>"
                                                         : "HTTP/1.1 200 OK\r\nContent-Length: 3\r\n\r\n<a>";
    });
    Waiting waiting;
    auto* runner = engine::Object::make("runner")->add<engine::LayoutElement>();
    for (const auto& [path, error] : {std::pair("/good", 0), std::pair("/bad", 1)}) {
        const auto data = zqData();
        data->m_cb = zqCallback(&waiting, &Waiting::on);
        waiting.error = -1;
        runner->run(data->WaitForRequest(server.url("http", path)));
        EXPECT_TRUE(server.until([&] {
            house.frame();
            return waiting.error >= 0;
        }));
        EXPECT_EQ(waiting.error, error);
        EXPECT_EQ(data->attrInt("b"), error ? 0 : 1);
    }
}

}  // namespace
