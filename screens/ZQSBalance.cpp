/*
 * Shows the scenes about the player's chips, which share their labels and the button to the bank.
 * The base scene takes an optional table from its context, names the sum needed for it, and checks
 * the balance repeatedly until it can leave. The other two replace OnZQSceneCreate() without
 * calling the base's, so they have other texts and don't check the balance.
 */
#include "screens/ZQSBalance.h"

#include "app/ZQApplication.h"
#include "core/FilledText.h"
#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "models/ZQMTable.h"
#include "screens/ZQSCategory.h"
#include "session/ZQSession.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalManager.h"

static const auto balanceScene = engine::Class<ZQSBalance>("ZQSBalance")
                                     .base<ZQVSceneBase>()
                                     .field("TopUpButton", &ZQSBalance::TopUpButton)
                                     .field("TopUpButtonLabel", &ZQSBalance::TopUpButtonLabel)
                                     .field("WebViewLabel", &ZQSBalance::WebViewLabel)
                                     .field("CommentLabel", &ZQSBalance::CommentLabel)
                                     .operation("onTopUpButtonPress", &ZQSBalance::onTopUpButtonPress);
static const auto statusScene = engine::Class<ZQSBalanceStatus>("ZQSBalanceStatus").base<ZQSBalance>();
static const auto helloScene =
    engine::Class<ZQSHello>("ZQSHello").base<ZQSBalance>().field("HeaderLabel", &ZQSHello::HeaderLabel);

/// The sum that the player needs for this table, or for any if it is null; in hundredths of a chip.
static std::int64_t needed(const ZQMTable* table) {
    return table ? table->m_bet : ZQSCategory::fare;
}

void ZQSBalance::OnZQSceneCreate() {
    const auto table = context().share<ZQMTable>();
    setCaption(localizable(table ? "enter.titleBalanceTable" : "enter.titleBalance"));
    setTexts({{CommentLabel, "balance.help"}, {TopUpButtonLabel, "balance.topup_now"}});
    // Sums are kept in hundredths and shown in whole chips: a bet of 5000 appears as 50.
    WebViewLabel->setText(filledText(table ? "balance.view_table" : "balance.view",
                                     {{"#chips#", ZQCommon::moneyFormatted(needed(table.get()) / 100)}}));
    // The balance is polled ten times a second. A call that finds enough chips but may not leave
    // yet is simply followed by the next one.
    callRepeatedly(&ZQSBalance::leaveWithEnough, 0.1f, 0.1f);
}

/// Leaves once the player has enough chips, but not while a question is open over this scene: leaving would close that,
/// too.
void ZQSBalance::leaveWithEnough() {
    const auto table = context().share<ZQMTable>();
    // A balance equal to the sum is enough.
    if (ZQApplication::app()->session()->balance() < needed(table.get())) return;
    // Under another scene, this one is taken out silently, so that the player isn't moved. In
    // view, it goes back, but waits for a running animation to end.
    if (!isInView())
        removeFromNavigator();
    else if (m_navigator->noAnimPlaying() && !ZQVModalManager::manager()->modalCount())
        m_navigator->sceneBack(false);
}

// This scene stays open however many chips the player has, because leaveWithEnough() isn't
// scheduled here.
void ZQSBalanceStatus::OnZQSceneCreate() {
    setCaption(localizable("enter.titleBalanceStatus"));
    setTexts({{WebViewLabel, "balance.status"}, {CommentLabel, "balance.help"}, {TopUpButtonLabel, "balance.buy_now"}});
}

void ZQSHello::OnZQSceneCreate() {
    setCaption(localizable("enter.titleHello"));
    setTexts({{HeaderLabel, "enter.titleHello"},
              {WebViewLabel, "hello.view_" + ZQApplication::app()->targetName()},
              {CommentLabel, "hello.help"},
              {TopUpButtonLabel, "hello.topup_now"}});
}

void ZQSBalance::onTopUpButtonPress() {
    // Removing the scene comes first, so that the bank is not placed above it. The derived scenes
    // inherit this button.
    removeFromNavigator();
    m_navigator->gotoScene("ZQSBank");
}
