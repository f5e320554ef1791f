#include "tests/support/Services.h"

namespace {

using namespace engine;

struct Customer : Tracked {
    void onReady() { log += "ready "; }
    void onFailed(Store::Trouble trouble) { log += fmt::format("failed{} ", static_cast<int>(trouble)); }
    void onPurchased(const std::string& id, const std::string& receipt) { log += id + "/" + receipt + " "; }
    void onAnswered(bool in) { log += in ? "in " : "out "; }
    void onPicked(const std::optional<std::string>& file) { log += file.value_or("none") + " "; }
    void listen() {
        Store::get().ready.connect(this, &Customer::onReady);
        Store::get().failed.connect(this, &Customer::onFailed);
        Store::get().purchased.connect(this, &Customer::onPurchased);
        Facebook::get().answered.connect(this, &Customer::onAnswered);
        Gallery::get().picked.connect(this, &Customer::onPicked);
    }
    void use() {
        Store::get().start({"chips"});
        Store::get().buy("chips");
        Facebook::get().login({});
        Gallery::get().pick("", "image/png");
    }
    std::string log;
};

TEST(ServicesTest, TheDesktopSaysWhatItDoesNotHaveUntilAnotherIsInstalled) {
    Customer customer;
    customer.listen();
    customer.use();
    EXPECT_EQ(customer.log, "failed0 out none ");
    EXPECT_TRUE(Camera::get().names().empty());
    EXPECT_FALSE(Video::get().open("clip"));

    Store::install(std::make_unique<ScriptedStore>(std::vector{Store::Product{"chips", "", "", "EUR"}}));
    Facebook::install(std::make_unique<ScriptedNetwork<Facebook>>(SocialNetwork::Token{"t", "7"}));
    Gallery::install(std::make_unique<ScriptedGallery>("a.png"));
    customer.log.clear();
    customer.listen();
    customer.use();
    EXPECT_EQ(customer.log, "ready chips/receipt of chips in a.png ");
    EXPECT_FALSE(Vk::get().available());

    Camera::install(std::make_unique<ScriptedCamera>(std::vector<std::string>{"front"}, Bitmap{}));
    EXPECT_TRUE(Camera::get().open("front", 256, 256, 12));
    Camera::install(nullptr);
    EXPECT_FALSE(Camera::get().open("front", 256, 256, 12));
}

}  // namespace
