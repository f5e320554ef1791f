/*
 * Takes the password for a table and hands that table to whoever opened the modal. Each edit
 * writes the encoded text into m_table, so the password is in place before onJoinPress passes the
 * table on. Joining and cancelling both call their listener, if there is one, and then close.
 */
#include "screens/ZQVModalTablePassword.h"

#include "core/ZQCommon.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/TextInput.h"
#include "models/ZQMTable.h"
#include "ui/Labels.h"
#include "ui/ZQVModalManager.h"

static const auto declaration = engine::Class<ZQVModalTablePassword>("ZQVModalTablePassword")
                                    .base<ZQVModal>()
                                    .field("titleLabel", &ZQVModalTablePassword::titleLabel)
                                    .field("PasswordInputField", &ZQVModalTablePassword::PasswordInputField)
                                    .field("PasswordPlaceHolder", &ZQVModalTablePassword::PasswordPlaceHolder)
                                    .field("joinButton", &ZQVModalTablePassword::joinButton)
                                    .field("cancelButton", &ZQVModalTablePassword::cancelButton)
                                    .field("joinButtonLabel", &ZQVModalTablePassword::joinButtonLabel)
                                    .field("cancelButtonLabel", &ZQVModalTablePassword::cancelButtonLabel)
                                    .operation("onJoinPress", &ZQVModalTablePassword::onJoinPress)
                                    .operation("onCancelPress", &ZQVModalTablePassword::onCancelPress)
                                    .operation("onPasswordEditChange", &ZQVModalTablePassword::onPasswordEditChange)
                                    .operation("onPasswordEditEnd", &ZQVModalTablePassword::onPasswordEditEnd);

void ZQVModalTablePassword::onAwake() {
    // Starts empty, whatever text the template holds.
    PasswordInputField->setText("");
    setTexts({{titleLabel, "quick.Password_title"},
              {PasswordPlaceHolder, "quick.Password_enter"},
              {joinButtonLabel, "quick.Password_join"},
              {cancelButtonLabel, "quick.Password_cancel"}});
}

// Corrects the join button's text from onAwake, now that the table can be asked: someone who only
// wants to watch gets another word. Without a table the first text stays.
void ZQVModalTablePassword::onStart() {
    if (m_table) setTexts({{joinButtonLabel, m_table->m_wantToWatch ? "quick.Password_watch" : "quick.Password_join"}});
}

/// The input reports its first text before there is a table.
void ZQVModalTablePassword::onPasswordEditChange() {
    // The field keeps the plain text and the table gets the encoded one: "a&b" is stored as
    // "a%26b".
    if (m_table) m_table->m_password = ZQCommon::urlEncode(PasswordInputField->text());
}

/// The return key joins, once there is something to join with.
void ZQVModalTablePassword::onPasswordEditEnd() {
    // Stores the final text first, so that the join can't go out with an older one.
    onPasswordEditChange();
    if (!PasswordInputField->text().empty()) onJoinPress();
}

void ZQVModalTablePassword::onJoinPress() {
    // Copies: the opener may close this modal.
    const auto listener = onJoinPressDelegate;
    const auto table = m_table;
    // The listener gets a null pointer if no table was set.
    if (listener) listener(table);
    close();
}

void ZQVModalTablePassword::onCancelPress() {
    // Copied as in onJoinPress, so that the function outlives the member if it closes the modal.
    if (const auto listener = onCancelPressDeledate) listener();
    close();
}

// Names the type and reads no member, as a listener may have closed the modal already. Without a
// manager it does nothing.
void ZQVModalTablePassword::close() {
    if (auto* manager = ZQVModalManager::manager()) manager->modalHide<ZQVModalTablePassword>(true);
}
