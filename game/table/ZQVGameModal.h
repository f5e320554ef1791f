#pragma once
#include "ui/ZQVModal.h"

namespace ZQ::Game::Common {
class ZQVGame;
}

namespace ZQ::Game::Common::Modal {

/// Base of every modal over a table. Its table makes it and says when it appears and when it goes by itself; a hidden
/// one has ended. Whoever hides it before it appeared ends it, too, without a hook.
class ZQVGameModal : public ZQVModal {
public:
    void onAwake() override;
    void onCreate() override;
    void onRetire() override;
    void onHardBackButtonPress() override;

    /// At once, until it is hidden.
    void showModal();
    /// Seconds from now, for so many seconds.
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
    /// Its time ran out.
    virtual void onTimer() {}
    /// For games that keep a time of their own; they call it themselves.
    virtual void onTimer(float period) {}
    /// While it is counted down: milliseconds since it appeared, and of its whole time.
    virtual void onTimer(std::int64_t time, std::int64_t period) {}

    engine::WeakRef<engine::Text> timerLabel, timerLabel2;
    bool m_shows = false;
    // Milliseconds of the client's clock; 0 for none.
    std::int64_t m_time = 0, m_timeShow = 0, m_timeHide = 0;
    engine::WeakRef<ZQVGame> m_owner;

private:
    void onTick(ZQEvent& e);
    void schedule(float delay, float period, bool ends);

    engine::Value data_;
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameModal;
