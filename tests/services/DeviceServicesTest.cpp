/*
 * Runs the client's device services (logins, push messages, the game service, pictures, cameras,
 * templates per device) against scripted replacements for the platform. The Device fixture opens a
 * client on a pretended phone; a test then installs a replacement through the engine, calls the
 * service and reads the outcome from events or public fields. Listener turns events into short
 * text, so their order and error codes can be compared as one string. Where work is left to a
 * later frame, house.run must come between the call and the check.
 */
#include <fstream>

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQEventManager.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Platform.h"
#include "engine/Template.h"
#include "screens/ZQVNavigator.h"
#include "services/ZQGameCenter.h"
#include "services/ZQMedia.h"
#include "services/ZQPush.h"
#include "services/ZQSocial.h"
#include "services/ZQSpecific.h"
#include "services/ZQVCameraPhone.h"
#include "services/ZQVPrefabStorage.h"
#include "services/ZQWebBridge.h"
#include "social/profiles/ZQVModalCamera.h"
#include "tests/support/House.h"
#include "tests/support/Services.h"
#include "tests/support/TinyServer.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVScrollCell.h"

namespace {

using ZQ::Common::Media::ZQVCameraPhone;

// Writes each event as the last part of its name followed by its error code, so a failed login
// whose name ends in "/fb" with error 1 becomes "fb1 ". The event names are given by the test, and
// the log shows them in the order of arrival.
struct Listener : ZQObject {
    explicit Listener(std::initializer_list<const char*> events) {
        for (const char* event : events) eventSign(event, &Listener::onEvent);
    }
    void onEvent(ZQEvent& e) {
        // For a name without a slash, rfind gives npos, and adding 1 wraps to 0, so the whole name
        // is logged.
        log += fmt::format("{}{} ", e.m_name.substr(e.m_name.rfind('/') + 1), e.m_error);
        // An event without a texture leaves the last picture in place; taken is not cleared by
        // take().
        if (auto picture = e.m_data.share<engine::Texture>()) taken = picture;
    }
    // Empties the log while returning it, so each expectation sees only the events since the one
    // before.
    std::string take() { return std::exchange(log, {}); }
    std::string log;
    engine::TexturePtr taken;
};

/// The client on a phone, open.
struct Device : testing::Test {
    // The member house is constructed before this body runs. The device kind is set before the
    // Canvas is cloned, because the clone starts the client and it should find a phone from its
    // first moment.
    Device() {
        engine::deviceInfo().kind = engine::DeviceInfo::Kind::Phone;
        engine::deviceInfo().dpi = 400;
        engine::templates::find("Canvas")->clone();
        EXPECT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }, 30));
    }
    ZQApplication& app() { return *ZQApplication::app(); }
    House house;
};

/// 4 x 2 pixels whose red values count from 0, rows from the top.
engine::Bitmap counted() {
    // 4 x 2 pixels of four bytes make 32, filled with 255. The loop then writes only byte 0 of
    // each pixel, giving a top row of 0 1 2 3 and a bottom row of 4 5 6 7.
    engine::Bitmap picture{4, 2, std::vector<std::uint8_t>(32, 255)};
    for (int i = 0; i < 8; ++i) picture.pixels[static_cast<std::size_t>(i) * 4] = static_cast<std::uint8_t>(i);
    return picture;
}

// Joins the red values without a separator, which is unambiguous only while they have one digit,
// as those of counted() do.
std::string reds(const engine::Bitmap& picture) {
    std::string text;
    for (std::size_t i = 0; i < picture.pixels.size(); i += 4) text += std::to_string(picture.pixels[i]);
    return text;
}

// Tokens are given lifetimes on both sides of the two-minute limit: 1000 seconds for Facebook and
// 100 for Vk. No time passes between a login and take(), so the answers must arrive inside the
// call.
TEST_F(Device, SignsInAtNetworksAndForgetsOldTokens) {
    using Facebook = ScriptedNetwork<engine::Facebook>;
    using Vk = ScriptedNetwork<engine::Vk>;
    // The client's clock counts milliseconds from the year 1. Dividing by 1000 and subtracting the
    // seconds up to 1970 gives Unix time, the scale used for the tokens' expiry.
    const std::int64_t now = ZQCommon::nowUtc() / 1000 - 62'135'596'800;
    ZQSocial& social = *app().social();
    Listener listener{ZQSocial::eventSocialAuthFB, ZQSocial::eventSocialAuthVK};

    app().m_projectName = "unknown";
    social.authFB();
    social.authVK();
    EXPECT_EQ(listener.take(), "fb1 vk1 ");
    app().m_projectName = "slots";
    auto facebook = std::make_unique<Facebook>(ZQSocial::Token{"f", "1", now + 1000});
    auto vk = std::make_unique<Vk>(ZQSocial::Token{"v", "2", now + 100});
    // Moving the unique_ptr below hands over ownership but does not move the object, so this
    // reference still reaches the installed network.
    auto& network = *vk;
    engine::Facebook::install(std::move(facebook));
    engine::Vk::install(std::move(vk));
    social.initSocial();
    social.authFB();
    social.authVK();
    EXPECT_EQ(listener.take(), "fb0 vk0 ");
    // Token "f" of one network and id "2" of the other, joined to check both at once.
    EXPECT_EQ(social.tokenFB() + social.idVK(), "f2");

    // A token that holds for less than two minutes causes one new login, whatever token that gives.
    social.authVK();
    EXPECT_EQ(listener.take(), "vk0 ");
    // One login from the first authVK and one from the second, as 100 seconds are fewer than 120.
    EXPECT_EQ(network.logins, 2);
    // Ages the stored token behind the client's back. authFB then has to fetch the network's
    // token, which is still good for 1000 seconds.
    ZQSocial::FBToken->expires = now - 1;
    social.authFB();
    EXPECT_TRUE(social.isAuthFB()) << "an old token is not a success";
    // With neither a held token nor one to hand out, the login fails, and the earlier Vk token
    // must not keep the player signed in.
    network.held.reset();
    network.pass.reset();
    social.authVK();
    EXPECT_EQ(listener.take(), "fb0 vk1 ");
    EXPECT_FALSE(social.isAuthVK());
}

// The replacement answers from inside the calls and refuses each topic, so signPush has to cope
// with a failed subscription and with callbacks that come before it returns.
TEST_F(Device, PushMessagesBringTheTokenAndNoHarm) {
    struct Push : engine::PushMessaging {
        void check() override { checked(0, ""); }
        void subscribe(const std::string& topic) override { subscribed({Outcome::Failed, {{"", topic}}}); }
    };
    engine::PushMessaging::install(std::make_unique<Push>());
    ZQPush::signPush();
    EXPECT_EQ(ZQPush::m_token, "");
    // The platform may hand out a new token at any time; the later one replaces the earlier.
    engine::PushMessaging::get().tokenReceived("a");
    engine::PushMessaging::get().tokenReceived("b");
    engine::PushMessaging::get().messageReceived({"title", {}, "link", "", {{"key", "value"}}});
    EXPECT_EQ(ZQPush::m_token, "b");
    // The token must not appear in the log in brackets.
    EXPECT_EQ(ZQCommon::logHistory().find("[b]"), std::string::npos);
}

// The return value of initGameCenter is not the outcome of the sign-in: the second call returns
// true, yet the three events logged up to there carry error 1.
TEST_F(Device, ThePlayerOfTheGameServiceIsOnlyLookedAt) {
    Listener listener{ZQGameCenter::eventGameCenterAuth};
    ZQGameCenter& center = *app().gameCenter();
    EXPECT_FALSE(center.initGameCenter());
    EXPECT_TRUE(center.isAuthError());
    app().m_platform = "and";
    center.sleep();
    EXPECT_TRUE(center.initGameCenter());
    EXPECT_FALSE(center.initGameCenter());
    EXPECT_EQ(listener.take(), "auth1 auth1 auth1 ");

    // A member function of a local class cannot use the test's automatic variables, hence static.
    // As player() reads it on each call, changing id later swaps the player under the installed
    // service.
    static std::string id;
    id = "p7";
    struct SignedIn : engine::GameService {
        std::optional<Player> player() const override { return Player{id, true, nullptr}; }
    };
    engine::GameService::install(std::make_unique<SignedIn>());
    // Clears the earlier error so that a new attempt can succeed. The set m_skip then costs one
    // attempt: the first call reports error 1, the second signs in with 0.
    center.m_wasError = false;
    center.m_skip = true;
    center.initGameCenter();
    center.initGameCenter();
    EXPECT_EQ(listener.take(), "auth1 auth0 ");
    center.skip();  // as before taking a photo
    app().sleep();
    app().wake();
    EXPECT_EQ(app().gcId(), "p7");
    id = "p8";
    // gcId follows the service without a new sign-in, so an id remembered from p7 would be wrong
    // here.
    EXPECT_EQ(app().gcId(), "p8") << "the phone has passed to somebody else";
}

// Counts accepted connections to tell reuse from a new one. Two requests in a row share the first
// connection; after sleep and wake the third must open another, since a connection from before may
// be dead without the client knowing.
TEST_F(Device, NothingIsAskedOverAConnectionFromBeforeASleep) {
    TinyServer server([](TinyServer::Peer& peer) {
        // Content-Length: 0 tells the client where the answer ends, so the connection can stay
        // open for the next request.
        if (!peer.request().empty()) peer.out += "HTTP/1.1 200 OK\r\nContent-Length: 0\r\n\r\n";
    });
    const auto ask = [&] {
        const auto question = engine::HttpRequest::make("GET", server.url());
        question->send();
        EXPECT_TRUE(server.until([&] { return question->ok(); }));
    };
    ask();
    ask();
    EXPECT_EQ(server.accepted, 1);
    app().sleep();
    app().wake();
    ask();
    EXPECT_EQ(server.accepted, 2);
}

TEST_F(Device, ReportsAPickedPictureOrNone) {
    Listener listener{ZQMedia::eventCameraTake, ZQMedia::eventCameraClose};
    const auto file = (house.data() / "picture.png").string();
    // Installs a picker that answers with the given path, or with none for a cancelled choice. The
    // log is read right after uploadPhoto, so the event must come before it returns, and sleeping
    // must be allowed again by then.
    const auto pick = [&](std::optional<std::string> chosen) {
        engine::PhotoPicker::install(std::make_unique<ScriptedPhotoPicker>(std::move(chosen)));
        ZQMedia::uploadPhoto("", 0);
        EXPECT_FALSE(app().m_sleepDisable);
        return listener.take();
    };
    EXPECT_EQ(pick({}), "close0 ");
    // The temporary stream closes at the end of the statement, so the text is on disk before the
    // picker names the file.
    std::ofstream(file) << "no picture";
    EXPECT_EQ(pick(file), "close1 ");
    // 2048 x 100 pixels of four bytes are 2048 * 400 bytes. The width is halved to 1024 and the
    // height with it, from 100 to 50, so the proportions stay.
    const auto png = engine::Bitmap{2048, 100, std::vector<std::uint8_t>(2048 * 400, 90)}.png();
    std::ofstream(file, std::ios::binary)
        .write(reinterpret_cast<const char*>(png.data()), static_cast<long>(png.size()));
    EXPECT_EQ(pick(file), "take0 ");
    EXPECT_EQ(listener.taken->width(), 1024);
    EXPECT_EQ(listener.taken->height(), 50);
    engine::PhotoPicker::install(nullptr);  // the desktop's own picker, which needs a window
    ZQMedia::uploadPhoto();
    EXPECT_EQ(listener.take(), "close2 ");
}

// From the 4 x 2 picture the middle square is kept, columns 1 and 2, which reads 1 2 over 5 6. It
// is then turned clockwise by the camera's angle: at 90 degrees the left column, read upwards,
// becomes the top row, giving 5 1 over 6 2, or "5162".
TEST_F(Device, TheCameraTakesUprightSquares) {
    // Builds the view by hand and connects the button and live image itself. The camera is
    // installed first, so the view finds its two devices when it starts.
    const auto view = [](int turned) {
        engine::Camera::install(
            std::make_unique<ScriptedCamera>(std::vector<std::string>{"back", "front"}, counted(), turned));
        auto* camera = engine::Object::make("camera", &engine::world().scene())->add<ZQVCameraPhone>();
        camera->acceptButton = engine::Object::make("accept", &camera->object())->add<engine::Button>();
        camera->cameraImage = engine::Object::make("live", &camera->object())->add<engine::TextureRect>();
        return camera;
    };
    for (const auto& [turned, pixels] : {std::pair{0, "1256"}, {90, "5162"}, {180, "6521"}, {270, "2615"}}) {
        ZQVCameraPhone* camera = view(turned);
        house.run(0.1);
        EXPECT_TRUE(camera->webcamTexture);
        camera->onTakePhotoPress();
        house.run(0.1);
        ASSERT_TRUE(camera->capturedSprite);
        EXPECT_EQ(reds(camera->capturedSprite->texture->bitmap()), pixels) << turned;
        // Removes this view at once, so that it does not run beside the one made in the next
        // round.
        camera->object().destroyNow();
    }
    ZQVCameraPhone* camera = view(0);
    house.run(0.1);
    EXPECT_EQ(camera->currentCameraNumber, 0);
    // With two cameras the number goes from 0 to 1 and wraps back to 0.
    for (const int number : {1, 0}) {
        camera->onChangeCameraPress();
        house.run(0.1);
        EXPECT_EQ(camera->currentCameraNumber, number);
    }
}

TEST_F(Device, APhotoIsTakenOnlyWhileACameraIsThere) {
    auto made = std::make_unique<ScriptedCamera>(std::vector<std::string>{"back", "front"}, counted());
    // Taken before the move and still valid after it, which lets the test plug and unplug devices
    // in the installed camera.
    ScriptedCamera& cameras = *made;
    engine::Camera::install(std::move(made));
    ZQMedia::takePhoto();
    house.run(1);
    auto* view = engine::world().scene().find<ZQVModalCamera>();
    ASSERT_TRUE(view);
    // Lets frames pass so that the view notices changed devices, then checks that exactly one of
    // the two holds: the button can be pressed, or m_nothing is shown.
    const auto ready = [&] {
        house.run(0.1);
        EXPECT_NE(view->takePhotoButton->interactable(), view->m_nothing->active());
        return view->takePhotoButton->interactable();
    };
    EXPECT_TRUE(ready());
    cameras.devices = {"front"};  // the other camera is unplugged
    EXPECT_FALSE(ready());
    // The view does not move to the remaining camera by itself; pressing the change button opens
    // "front".
    view->onChangeCameraPress();
    EXPECT_TRUE(ready());
    EXPECT_EQ(cameras.opened, "front");
    view->onTakePhotoPress();
    house.run(0.1);
    cameras.devices.clear();
    house.run(0.1);
    EXPECT_TRUE(view->capturedImage->object().active()) << "what was taken can still be sent";
    // Going back to the live picture shows that there is still no device, which the captured
    // picture had hidden.
    view->ButtonAgain();
    EXPECT_FALSE(ready());
    cameras.devices = {"back"};
    view->onChangeCameraPress();
    EXPECT_TRUE(ready());
    // The press only requests a picture. The devices vanish before the next frame, so nothing is
    // captured and the view has to report the missing camera.
    view->onTakePhotoPress();
    cameras.devices.clear();
    EXPECT_FALSE(ready()) << "it went before the picture was taken";
}

TEST_F(Device, TemplatesAreChosenByTheirMarks) {
    for (const char* name : {"BoardPhone", "BoardPad", "BoardPadLand", "BoardPhoneIos"})
        engine::templates::read(fmt::format("<object name=\"{}\"><ZQVObject/></object>", name), name);
    // The order is meant to mislead: BoardPhoneIos comes before BoardPhone and BoardPadLand before
    // BoardPad. A choice of the first name containing "Phone" or "Pad" would pick the wrong one in
    // portrait.
    const auto* board = engine::templates::read(
        R"(<object name="Board"><ZQSpecific><m_prefabs><item value="template:BoardPhoneIos"/>
           <item value="template:BoardPhone"/><item value="template:BoardPadLand"/><item value="template:BoardPad"/>
           </m_prefabs></ZQSpecific></object>)",
        "Board");
    ASSERT_TRUE(board);
    auto* specific = board->get<ZQSpecific>();
    using Root = ZQVRoot;
    auto* root = Root::current();
    struct Case {
        Root::ZQTType type;
        Root::ZQTOrientation orientation;
        const char* name;
    };
    for (const Case& c : {Case{Root::ZQTTypePhone, Root::ZQTOrientationPortrait, "BoardPhone"},
                          {Root::ZQTTypePad, Root::ZQTOrientationPortrait, "BoardPad"},
                          {Root::ZQTTypePad, Root::ZQTOrientationLandscape, "BoardPadLand"},
                          {Root::ZQTTypePc, Root::ZQTOrientationLandscape, ""}}) {
        // Type and orientation are read when getPrefab is called, so one template serves the four
        // cases.
        root->m_type = c.type;
        root->m_orientation = c.orientation;
        const auto* chosen = specific->getPrefab();
        EXPECT_EQ(chosen ? chosen->name() : "", c.name);
    }
    // The root is still a Pc from the last case, for which no template fits, so nothing is made.
    EXPECT_FALSE(specific->instantiate());
}

TEST_F(Device, ScenesModalsAndRowsMayDependOnTheDevice) {
    // Makes a template that names a choice for phones only, so that on a pad there is nothing to
    // show.
    const auto forPhones = [](const char* name, const char* chosen) {
        engine::templates::read(
            fmt::format(R"(<object name="{}"><ZQDeviceSpecific m_phonePrefab="template:{}"/></object>)", name, chosen),
            name);
        return ZQVPrefabStorage::View(name);
    };
    // Registered under lower-case keys but requested below as "Hall" and "Question", so the lookup
    // has to ignore case.
    ZQVPrefabStorage::m_instance->m_scenes["hall"] = forPhones("Hall", "ZQSNotAvailable");
    ZQVPrefabStorage::m_instance->m_modals["question"] = forPhones("Question", "ZQVModalYesNo");
    const auto row = forPhones("Row", "PickerRow");
    auto* holder = engine::templates::find("Holder")->get<ZQVScrollCellHolder>();
    engine::Object* list = engine::Object::make("list");
    auto* navigator = app().navigator();
    for (const bool phone : {true, false}) {
        ZQVRoot::current()->m_type = phone ? ZQVRoot::ZQTTypePhone : ZQVRoot::ZQTTypePad;
        const auto* layout = navigator->gotoSceneNoAnim("Hall");
        // The layout made from ZQSNotAvailable carries the name of the scene asked for, not that
        // of the chosen template.
        EXPECT_EQ(layout ? layout->object().name() : "", phone ? "Hall" : "");
        EXPECT_EQ(app().modalmanager()->modalShow("Question", {}, false) != nullptr, phone);
        EXPECT_EQ(ZQVScrollCellHolder::add(*holder, row, *list, {})->createCell() != nullptr, phone);
    }
}

// The end of the session alone must leave the client running; only after the page has reported too
// may the application disappear. Frames run after each step, so an end that comes too early would
// be seen.
TEST_F(Device, TheClientEndsWhenBothItsSessionAndItsPageSaySo) {
    auto* bridge = engine::Object::make("bridge", &engine::world().scene())->add<ZQWebBridge>();
    house.run(0.1);
    bridge->shutdownSession();
    house.run(0.1);
    EXPECT_TRUE(ZQApplication::app());
    bridge->shutdownNavigation();
    ZQVRoot::m_touchToStart = true;
    house.run(0.1);
    EXPECT_FALSE(ZQApplication::app());
}

}  // namespace
