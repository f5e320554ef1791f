#include "social/chat/SupportLetter.h"

#include <map>

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"
#include "ui/Errors.h"

SupportLetter& SupportLetter::own() {
    static auto& all = *new std::map<std::int32_t, SupportLetter>;
    return all[ZQApplication::app()->session()->id()];
}

void SupportLetter::send(const std::string& email, const std::shared_ptr<ZQMUser>& about) {
    if (sending() || m_text.empty()) return;
    sent_ = m_text;
    email_ = email;
    about_ = about;
    ZQApplication::app()->tracker()->sendLogToSupport("all", zqCallback(this, &SupportLetter::onSentLog));
}

void SupportLetter::onSentLog(ZQEvent& e) {
    if (e.isError()) return end(e, "log");
    const std::string guid = e.m_data.as<std::string>("");
    logMsg("log sent ok, guid is " + guid);
    auto* tracker = ZQApplication::app()->tracker();
    if (about_)
        tracker->sendComplaintToSupport(email_, guid, sent_, about_->m_id(),
                                        zqCallback(this, &SupportLetter::onSentComplaint));
    else
        tracker->sendProblemToSupport(email_, guid, sent_, zqCallback(this, &SupportLetter::onSentProblem));
}

void SupportLetter::end(ZQEvent& e, const char* what) {
    const std::string sent = std::exchange(sent_, {});
    if (e.isError()) {
        logMsg(fmt::format("{} sent error, error is {}", what, e.m_error));
    } else {
        logMsg(fmt::format("{} sent ok, guid is {}", what, e.m_data.as<std::string>("")));
        if (m_text.starts_with(sent)) m_text.erase(0, m_text.find_first_not_of(" \n", sent.size()));
    }
    eventSend(eventSent(), this, e.m_error);
    if (e.isError() && this == &own()) showError(e.m_error);
}
