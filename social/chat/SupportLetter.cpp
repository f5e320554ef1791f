/*
 * Sends a letter in two steps: first the log, then the text together with the id that the log got.
 * send() works on copies, so the form may change its fields meanwhile, and a filled `sent_` marks
 * the letter as on its way. A failure of either step and the final success all lead to end(),
 * which allows the next sending and raises the event.
 */
#include "social/chat/SupportLetter.h"

#include <map>

#include "app/ZQApplication.h"
#include "core/ZQEvent.h"
#include "models/ZQMUser.h"
#include "services/ZQTracker.h"
#include "session/ZQSession.h"
#include "social/chat/ZQVBugReport.h"
#include "ui/ZQNavigatorBase.h"

SupportLetter& SupportLetter::own() {
    // Never freed, and a map doesn't move its entries, so callbacks can hold on to a letter until
    // the program ends.
    static auto& all = *new std::map<std::int32_t, SupportLetter>;
    return all[ZQApplication::app()->session()->id()];
}

void SupportLetter::send(const std::shared_ptr<ZQMUser>& about) {
    if (sending() || m_text.empty()) return;
    sent_ = m_text;
    email_ = m_email;
    about_ = about;
    ZQApplication::app()->tracker()->sendLogToSupport("all", zqCallback(this, &SupportLetter::onSentLog));
}

void SupportLetter::onSentLog(ZQEvent& e) {
    if (e.isError()) return end(e, "log");
    log_ = e.m_data.as<std::string>("");
    logMsg("log sent ok, guid is " + log_);
    sendText();
}

/// Sends the letter if its writer is logged on. Otherwise it waits until they are.
void SupportLetter::sendText() {
    // Comes first, so that a letter that has to wait again has one handler, and one that goes out
    // has none.
    eventUnsign(ZQSession::eventOpen, &SupportLetter::onSessionOpen);
    if (this != &own()) {
        eventSign(ZQSession::eventOpen, &SupportLetter::onSessionOpen);
        return;
    }
    auto* tracker = ZQApplication::app()->tracker();
    if (about_)
        tracker->sendComplaintToSupport(email_, log_, sent_, about_->m_id(),
                                        zqCallback(this, &SupportLetter::onSentComplaint));
    else
        tracker->sendProblemToSupport(email_, log_, sent_, zqCallback(this, &SupportLetter::onSentProblem));
}

void SupportLetter::end(ZQEvent& e, const char* what) {
    // Cleared before the event is raised, so that sending() is false for its listeners.
    const std::string sent = std::exchange(sent_, {});
    if (e.isError()) {
        logMsg(fmt::format("{} sent error, error is {}", what, e.m_error));
    } else {
        logMsg(fmt::format("{} sent ok, guid is {}", what, e.m_data.as<std::string>("")));
        // If "Hello" was sent and the text is now "Hello\n\nMore", "More" stays. If nothing was
        // added, the search finds nothing and all is erased. A text whose beginning was changed
        // stays whole.
        if (m_text.starts_with(sent)) m_text.erase(0, m_text.find_first_not_of(" \n", sent.size()));
    }
    eventSend(eventSent(), this, e.m_error);
    if (e.isError() && this == &own()) reportError(e.m_error);
}

/// Whether the scene on top has the form, where the player waits for the result.
bool SupportLetter::isAwaited() const {
    const auto* scene = ZQNavigatorBase::navigator()->LastSceneInStack();
    return scene && scene->find<ZQVBugReport>();
}
