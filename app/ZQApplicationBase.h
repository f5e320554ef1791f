#pragma once
#include <memory>

#include "app/ZQApplication.h"
#include "ui/Theme.h"

namespace ZQ::Modules {

/// The application object of every build target. Adds the services that need a session, and passes on the back key.
class ZQApplicationBase : public ZQApplication, public Theme {
public:
    ZQApplicationBase();
    ~ZQApplicationBase() override;

    bool onCreate() override;
    void onDestroy() override;
    bool onStart() override;
    void onStop() override;
    void onUpdate(std::int64_t now) override;
    void onEscape(bool buttonHardBackPress, bool buttonHardBackDoublePress) override;
    void readUser() override;
    void saveUser() override;
    bool option() override;
    void setOption(bool on) override;

    ZQStorage* storage() const override { return m_storage.get(); }
    ZQContact* contact() const override { return m_contact.get(); }
    ZQSession* session() const override { return m_session.get(); }
    ZQBank* bank() const override { return m_bank.get(); }
    ZQNews* news() const override { return m_news.get(); }
    ZQVNavigator* navigator() const override { return m_navigator.get(); }
    ZQVModalManager* modalmanager() const override { return m_modalmanager.get(); }
    virtual void onEvent(const engine::Value& event) {}

    void onSessionOpen(ZQEvent& e);
    void onSessionClose(ZQEvent& e);

protected:
    std::shared_ptr<ZQStorage> m_storage;
    std::shared_ptr<ZQContact> m_contact;
    std::shared_ptr<ZQSession> m_session;
    std::shared_ptr<ZQBank> m_bank;
    std::shared_ptr<ZQNews> m_news;
    std::shared_ptr<ZQVNavigator> m_navigator;
    std::shared_ptr<ZQVModalManager> m_modalmanager;

private:
    /// The id of the player who logged on last in this run of the client.
    std::int32_t last_ = 0;
    /// When the back key was last pressed.
    std::int64_t back_ = 0;
    /// Whether a wait was shown at the first of several quick presses of the back key.
    bool backMetWait_ = false;
};

}  // namespace ZQ::Modules

using ZQ::Modules::ZQApplicationBase;
