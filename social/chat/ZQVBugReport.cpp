/*
 * Lets the player write to support and shows the outcome. The text and the address live in the
 * player's SupportLetter, not in the view: edits go straight into it, onStart() reads them back,
 * and send() adds the player complained about. The answer comes as an event to onSent(), which
 * swaps the form for the result; close() runs onStart() again to swap back.
 */
#include "social/chat/ZQVBugReport.h"

#include "core/Utf16.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"

static const auto view = engine::Class<ZQVBugReport>("ZQVBugReport")
                             .base<ZQVObject>()
                             .field("m_header", &ZQVBugReport::m_header)
                             .field("m_footer", &ZQVBugReport::m_footer)
                             .field("m_descriptionText", &ZQVBugReport::m_descriptionText)
                             .field("m_emailText", &ZQVBugReport::m_emailText)
                             .field("m_sendText", &ZQVBugReport::m_sendText)
                             .field("m_exitText", &ZQVBugReport::m_exitText)
                             .field("m_description", &ZQVBugReport::m_description)
                             .field("m_email", &ZQVBugReport::m_email)
                             .field("m_send", &ZQVBugReport::m_send)
                             .field("m_before", &ZQVBugReport::m_before)
                             .field("m_after", &ZQVBugReport::m_after)
                             .field("m_reportIcon", &ZQVBugReport::m_reportIcon)
                             .field("m_complaintIcon", &ZQVBugReport::m_complaintIcon)
                             .operation("onEdit", &ZQVBugReport::onEdit)
                             .operation("onEmailEdit", &ZQVBugReport::onEmailEdit)
                             .operation("send", &ZQVBugReport::send)
                             .operation("close", &ZQVBugReport::close);
static const auto scene = engine::Class<ZQSBugReport>("ZQSBugReport").base<ZQVSceneBase>();

// Also runs on each return from the result, so it must set anew whatever onSent() changes, the
// footer and exit texts included.
void ZQVBugReport::onStart() {
    letter_ = &SupportLetter::own();
    m_before->setActive(true);
    m_after->setActive(false);
    showSubject();
    m_footer->setText(localizable("bugreport.footer", "Error"));
    m_descriptionText->setText(localizable("bugreport.description", "Error"));
    m_emailText->setText(localizable("bugreport.email", "Error"));
    m_sendText->setText(localizable("bugreport.send", "Error"));
    m_exitText->setText(localizable("bugreport.exit", "Error"));
    m_description->setText(g_description());
    m_email->setText(letter_->m_email);
    eventSign(letter_->eventSent(), &ZQVBugReport::onSent);
    allowSend();
    m_description->awaitText();
}

void ZQVBugReport::engineUpdate() {
    const engine::Input& input = engine::input();
    // Tab leads from the description to the address; from elsewhere it does nothing here.
    if (input.wentDown(engine::Key::Tab) && input.focused() == &m_description->object()) m_email->select();
}

void ZQVBugReport::showSubject() {
    m_header->setText(m_complaintUser ? localizable("bugreport.complaint1", "Error") + m_complaintUser->m_nick() +
                                            localizable("bugreport.complaint2", "Error")
                                      : localizable("bugreport.header", "Error"));
    m_reportIcon->setActive(!m_complaintUser);
    m_complaintIcon->setActive(m_complaintUser != nullptr);
}

void ZQVBugReport::complaint(const std::shared_ptr<ZQMUser>& user) {
    m_complaintUser = user;
    showSubject();
}

void ZQVBugReport::allowSend() {
    constexpr std::size_t shortest = 6;
    // The length is counted in UTF-16 units, not bytes: "Hello" has 5 and keeps the button off,
    // "Hello!" has 6 and is enough. While a letter is under way the button stays off whatever the
    // length, so that it isn't sent twice.
    m_send->setInteractable(!letter_->sending() && utf16::length(letter_->m_text) >= shortest);
}

void ZQVBugReport::onEdit() {
    letter_->m_text = m_description->text();
    allowSend();
}

void ZQVBugReport::onEmailEdit() {
    // The address doesn't count for allowSend(), so it may stay empty.
    letter_->m_email = m_email->text();
}

void ZQVBugReport::send() {
    letter_->send(m_complaintUser);
    allowSend();
}

void ZQVBugReport::onSent(ZQEvent& e) {
    allowSend();
    m_before->setActive(false);
    m_after->setActive(true);
    if (e.isOk()) {
        // A complaint that was sent is over, so the next letter is an ordinary report. After a
        // failure the player is kept, and a repeat still goes out as a complaint.
        m_complaintUser = nullptr;
        return;
    }
    m_footer->setText(localizable("bugreport.fail", "Error"));
    m_exitText->setText(localizable("bugreport.repeat", "Error"));
}

void ZQSBugReport::OnZQSceneCreate() {
    setCaption(localizable("contact.tabReportFull"));
}
