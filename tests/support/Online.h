#pragma once
#include <initializer_list>
#include <vector>

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "engine/Template.h"
#include "screens/ZQVNavigator.h"
#include "session/ZQSession.h"
#include "tests/support/House.h"

/// Writes down what it hears: event names with their errors.
class EventRecorder : public ZQObject {
public:
    void listen(const std::string& event) { eventSign(event, &EventRecorder::hear); }
    void hear(ZQEvent& e) {
        heard.push_back(fmt::format("{}={}", e.m_name, e.m_error));
        last = e.m_data;
    }
    std::vector<std::string> take() { return std::exchange(heard, {}); }

    std::vector<std::string> heard;
    engine::Value last;
};

/// A client that has started, without a server.
struct Client : testing::Test {
    void SetUp() override {
        engine::templates::find("Canvas")->clone();
        ASSERT_TRUE(house.until([] { return ZQApplication::app() && ZQApplication::app()->isOpen(); }));
    }
    static ZQSession& session() { return *ZQApplication::app()->session(); }

    House house;
    EventRecorder recorder;
};

/// A client whose player is logged on, and its server.
struct Player : Client {
    void SetUp() override {
        house.server();
        ASSERT_NO_FATAL_FAILURE(Client::SetUp());
        // The player registers at the entrance. This fails while the client still asks the server who was here last.
        ASSERT_TRUE(house.until([] {
            return ZQApplication::app()->navigator()->sceneCount() > 1 &&
                   session().registrationVelmaro("anna", "secret", "Anna");
        }));
        ASSERT_TRUE(house.until([] { return session().isValid(); }));
    }
};
