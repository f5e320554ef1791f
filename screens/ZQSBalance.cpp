#include "screens/ZQSBalance.h"

#include "app/ZQApplication.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"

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

void ZQSBalance::OnZQSceneCreate() {
    setCaption(localizable("enter.titleBalance"));
    write({{WebViewLabel, "balance.view"}, {CommentLabel, "balance.help"}, {TopUpButtonLabel, "balance.topup_now"}});
}

void ZQSBalanceStatus::OnZQSceneCreate() {
    setCaption(localizable("enter.titleBalanceStatus"));
    write({{WebViewLabel, "balance.status"}, {CommentLabel, "balance.help"}, {TopUpButtonLabel, "balance.buy_now"}});
}

void ZQSHello::OnZQSceneCreate() {
    setCaption(localizable("enter.titleHello"));
    write({{HeaderLabel, "enter.titleHello"},
           {WebViewLabel, "hello.view_" + ZQApplication::app()->targetName()},
           {CommentLabel, "hello.help"},
           {TopUpButtonLabel, "hello.topup_now"}});
}

void ZQSBalance::onTopUpButtonPress() {
    removeFromNavigator();
    m_navigator->gotoScene("ZQSBank");
}
