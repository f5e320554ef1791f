#pragma once
#include "game/table/ZQVGameModal.h"

class ZQVGrid;

namespace ZQ::Game::Common::Modal {

/// A question about the table. It closes before an answer takes effect. If the player doesn't answer in time, that
/// counts as a no.
class ZQVGameVote : public ZQVGameModal {
public:
    void onStart() override;
    void onTimer() override { onButtonCancel(); }
    using ZQVGameModal::onTimer;
    virtual void onCloseTouch() {}
    virtual void onButtonOk() {}
    virtual void onButtonCancel() {}
    void onButtonOkTouch() { onButtonOk(); }
    void onButtonCancelTouch();

    void setButtonOkCaption(const std::string& text);
    void setButtonCancelCaption(const std::string& text);
    void setTimerCaption(const std::string& text);
    void setTitleCaption(const std::string& text);
    void setHeaderCaption(const std::string& text);

    engine::WeakRef<engine::Text> buttonOkLabel, buttonCancelLabel, headerLabel, titleLabel;
    std::string m_buttonOkCaption, m_buttonCancelCaption, m_headerCaption, m_titleCaption, m_timerCaption;

protected:
    /// Sets the keys of the question, of the end of the header, and of the button for a no.
    void ask(const char* title, const char* header, const char* cancel, const char* cancelDefault = "Exit");
    /// Closes the modal, then calls the table's operation.
    void answer(void (ZQVGame::*operation)());

private:
    void showCaptions();
    const char* header_ = "";
};

/// Asks whether to begin the game. Without a yes the player leaves the table.
class ZQVGameVoteBegin : public ZQVGameVote {
public:
    void onAwake() override;
    void onStart() override;
    void onButtonOk() override;
    void onButtonCancel() override;

    engine::WeakRef<ZQVGrid> m_grid;
};

/// Asks whether to play the next round. No answer counts as a yes.
class ZQVGameVoteRound : public ZQVGameVote {
public:
    void onAwake() override;
    void onTimer() override { onButtonOk(); }
    using ZQVGameVote::onTimer;
    void onButtonOk() override;
    void onButtonCancel() override;
};

class ZQVGameVoteDraw : public ZQVGameVote {
public:
    void onAwake() override;
    void onButtonOk() override;
    void onButtonCancel() override { hideModal(); }
    void onHardBackButtonPress() override { hideModal(); }
};

class ZQVGameVoteDrawAccept : public ZQVGameVote {
public:
    void onAwake() override;
    void onButtonOk() override;
    void onButtonCancel() override;
};

/// Asks whether to leave a running game.
class ZQVGameVoteExit : public ZQVGameVote {
public:
    void onAwake() override;
    void onButtonOk() override;
    void onButtonCancel() override;
    void onHardBackButtonPress() override { onButtonCancel(); }
};

class ZQVGameVoteSurrender : public ZQVGameVote {
public:
    void onAwake() override;
    void onButtonOk() override;
    void onButtonCancel() override { hideModal(); }
    void onHardBackButtonPress() override { hideModal(); }
};

}  // namespace ZQ::Game::Common::Modal

using ZQ::Game::Common::Modal::ZQVGameVote;
using ZQ::Game::Common::Modal::ZQVGameVoteBegin;
using ZQ::Game::Common::Modal::ZQVGameVoteDraw;
using ZQ::Game::Common::Modal::ZQVGameVoteDrawAccept;
using ZQ::Game::Common::Modal::ZQVGameVoteExit;
using ZQ::Game::Common::Modal::ZQVGameVoteRound;
using ZQ::Game::Common::Modal::ZQVGameVoteSurrender;
