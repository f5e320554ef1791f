/*
 * Takes the password for a table and carries it to the game scene inside the table model. The
 * table comes from the scene's context on creation and is shared, so what is typed here is written
 * straight into it before the navigator moves on. Without a table, typing and entering do nothing,
 * and zombie() puts the scene in that state for good.
 */
#include "screens/ZQSTablePassword.h"

#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/TextInput.h"
#include "models/ZQMTable.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"

static const auto declaration = engine::Class<ZQSTablePassword>("ZQSTablePassword")
                                    .base<ZQVSceneBase>()
                                    .field("PasswordInputField", &ZQSTablePassword::PasswordInputField)
                                    .field("PasswordPlaceHolder", &ZQSTablePassword::PasswordPlaceHolder)
                                    .field("JoinButton", &ZQSTablePassword::JoinButton)
                                    .field("TextLabel", &ZQSTablePassword::TextLabel)
                                    .field("ZombiePicture", &ZQSTablePassword::ZombiePicture)
                                    .field("ZombieLabel", &ZQSTablePassword::ZombieLabel)
                                    .operation("onEnterTouch", &ZQSTablePassword::onEnterTouch)
                                    .operation("onPasswordEditChange", &ZQSTablePassword::onPasswordEditChange)
                                    .operation("onPasswordEditEnd", &ZQSTablePassword::onPasswordEditEnd)
                                    .operation("onTopUpTouch", &ZQSTablePassword::onTopUpTouch);

void ZQSTablePassword::OnZQSceneCreate() {
    setCaption(localizable("enter.titlePassword"));
    PasswordInputField->setText("");
    ZombiePicture->object().setActive(false);
    ZombieLabel->object().setActive(false);
    setTexts({{TextLabel, "tablepassword.enterpassword"}, {PasswordPlaceHolder, "tablepassword.enterpassword"}});
    m_table = context().share<ZQMTable>();
}

// The model receives the encoded form, not the text as typed, so readers of m_password must expect
// that.
void ZQSTablePassword::onPasswordEditChange(std::string pass) {
    if (m_table) m_table->m_password = ZQCommon::urlEncode(pass);
}

// Stores the final text once more before leaving, so the game scene finds it even if no change was
// reported first. An empty password is not held back here.
void ZQSTablePassword::onPasswordEditEnd(std::string pass) {
    onPasswordEditChange(std::move(pass));
    if (m_table) m_navigator->gotoScene("ZQSGame", m_table);
}

void ZQSTablePassword::onEnterTouch() {
    onPasswordEditEnd(PasswordInputField->text());
}

void ZQSTablePassword::onTopUpTouch() {
    m_navigator->gotoScene("ZQSBank");
}

// Dropping the table comes first: from then on late edit events find null and neither store a
// password nor open the game. onTopUpTouch needs no table and goes on working.
void ZQSTablePassword::zombie() {
    m_table = nullptr;
    PasswordInputField->object().setActive(false);
    PasswordInputField->setInteractable(false);
    JoinButton->object().setActive(false);
    TextLabel->object().setActive(false);
    ZombiePicture->object().setActive(true);
    ZombieLabel->object().setActive(true);
    setTexts({{ZombieLabel, "tablepassword.textDestroy"}});
}
