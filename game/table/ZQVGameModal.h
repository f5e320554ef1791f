#pragma once
#include "ui/ZQVModal.h"

namespace ZQ::Game::Common {
class ZQVGame;
}

namespace ZQ::Game::Common::Modal {

/// Base of every modal over a table. The table creates it, and sets when it appears and when it closes by itself.
/// Hiding it ends it. If it hasn't appeared yet, hiding it ends it too, but without onHideModal().
class ZQVGameModal : public ZQVModal {
public:
    void onAwake() override;
    void onCreate() override;
    void onRetire() override;
    void onHardBackButtonPress() override;

    /// Shows the modal at once, until it is hidden.
    void showModal();
    /// Show the modal after `delay` seconds, until it is hidden or for `period` seconds.
    void showModal(float delay);
    void showModal(float delay, float period);

    void doShowModal();
    void hideModal();
    void hideModal(float delay);
    void doHideModal();
    bool isShowModal() const { return m_shows; }
    bool isWillShow() const;
    const engine::Value& m_data() const { return data_; }
    void m_data(engine::Value data);

    virtual void onSetData() {}
    virtual void onShowModal() {}
    virtual void onHideModal() {}
    /// Called when its time has run out.
    virtual void onTimer() {}
    /// Games that count a time of their own call this themselves.
    virtual void onTimer(float period) {}
    /// Called during the countdown, with the milliseconds since it appeared and those of its whole time.
    virtual void onTimer(std::int64_t time, std::int64_t period) {}

    engine::WeakRef<engine::Text> timerLabel, timerLabel2;
    bool m_shows = false;
    // In milliseconds of ZQCommon::now(); 0 for none.
    std::int64_t m_time = 0, m_timeShow = 0, m_timeHide = 0;
    engine::WeakRef<ZQVGame> m_owner;

private:
    void onTick(ZQEvent& e);
    void schedule(float delay, float period, bool ends);

    engine::Value data_;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameModal;
