#include "social/chat/ZQVBugReport.h"

#include "app/ZQApplication.h"
#include "core/Utf16.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Input.h"
#include "engine/Text.h"
#include "engine/TextInput.h"
#include "models/ZQMUser.h"
#include "services/ZQTracker.h"
#include "ui/Errors.h"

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
                             .operation("send", &ZQVBugReport::send)
                             .operation("close", &ZQVBugReport::close);
static const auto scene = engine::Class<ZQSBugReport>("ZQSBugReport").base<ZQVSceneBase>();

void ZQVBugReport::onStart() {
    m_before->setActive(true);
    m_after->setActive(false);
    showSubject();
    m_footer->setText(localizable("bugreport.footer", "Error"));
    m_descriptionText->setText(localizable("bugreport.description", "Error"));
    m_emailText->setText(localizable("bugreport.email", "Error"));
    m_sendText->setText(localizable("bugreport.send", "Error"));
    m_exitText->setText(localizable("bugreport.exit", "Error"));
    m_description->setText(g_description);
    allowSend();
}

void ZQVBugReport::engineUpdate() {
    if (engine::input().wentDown(engine::Key::Tab) && m_description->editing()) m_email->select();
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
    m_send->setInteractable(!sending_ && utf16::length(g_description) >= shortest);
}

void ZQVBugReport::onEdit() {
    g_description = m_description->text();
    allowSend();
}

void ZQVBugReport::send() {
    sending_ = true;
    allowSend();
    ZQApplication::app()->tracker()->sendLogToSupport("all", zqCallback(this, &ZQVBugReport::onSentLog));
}

void ZQVBugReport::onSentLog(ZQEvent& e) {
    if (e.isError()) return onSent(e, "log");
    const std::string guid = e.m_data.as<std::string>("");
    logMsg("log sent ok, guid is " + guid);
    auto* tracker = ZQApplication::app()->tracker();
    if (m_complaintUser)
        tracker->sendComplaintToSupport(m_email->text(), guid, m_description->text(), m_complaintUser->m_id(),
                                        zqCallback(this, &ZQVBugReport::onSentComplaint));
    else
        tracker->sendProblemToSupport(m_email->text(), guid, m_description->text(),
                                      zqCallback(this, &ZQVBugReport::onSentProblem));
}

void ZQVBugReport::onSent(ZQEvent& e, const char* what) {
    sending_ = false;
    allowSend();
    m_before->setActive(false);
    m_after->setActive(true);
    if (e.isOk()) {
        logMsg(fmt::format("{} sent ok, guid is {}", what, e.m_data.as<std::string>("")));
        m_complaintUser = nullptr;
        g_description.clear();
        return;
    }
    logMsg(fmt::format("{} sent error, error is {}", what, e.m_error));
    m_footer->setText(localizable("bugreport.fail", "Error"));
    m_exitText->setText(localizable("bugreport.repeat", "Error"));
    showError(e.m_error);
}

void ZQSBugReport::OnZQSceneCreate() {
    setCaption(localizable("contact.tabReportFull"));
}
