/*
 * Follows the player's leads through the server's announcements and shows a toast when one is
 * lost. leads_ keeps a state for each game and kind: an update with place 1 and complete rounds
 * sets isMine, a later one with a worse place clears it and sends the message. The end of a
 * competition or a closed session resets the state, so an outdated lead can't be reported as lost.
 */
#include "tops/LeadWatch.h"

#include "app/ZQConfig.h"
#include "core/FilledText.h"
#include "core/ZQData.h"
#include "core/ZQLocalizator.h"
#include "models/ZQMCompetition.h"
#include "models/ZQMUser.h"
#include "session/ZQSession.h"
#include "social/chat/MessageToast.h"
#include "social/chat/ZQContactMessage.h"
#include "tops/TopLook.h"

bool LeadWatch::onCreate() {
    eventSign("/gamer/competition_update", &LeadWatch::onUpdate);
    eventSign("/gamer/competition_end", &LeadWatch::onEnd);
    eventSign(ZQSession::eventClose, &LeadWatch::onClose);
    return true;
}

void LeadWatch::reset(Lead& lead, std::int32_t id) {
    if (lead.news) lead.news->m_new = 0;
    lead = {id, false, nullptr};
}

void LeadWatch::onUpdate(ZQEvent& e) {
    const auto data = ZQMCompetition::announced(e);
    if (!data) return;
    const std::int32_t game = data->attrInt("game");
    ZQMCompetition competition(ZQConfig::handle(game), 1);
    const std::string name = competition.update(data);
    if (name != "win" && name != "rate") return;
    const auto now = competition.side(name);
    Lead& lead = leads_[{game, name}];
    if (lead.id != now.id) reset(lead, now.id);
    // Leading again also withdraws the message about the former loss, which reset() does through
    // m_new.
    if (now.selfPlace == 1 && now.selfProcent > 99) {
        reset(lead, now.id);
        lead.isMine = true;
    }
    // Before the beginning nothing is lost yet: the player hears of it then, unless they lead again.
    const bool gathers = !now.progress.empty() && now.procent <= 99;
    // Place 0 is no loss and leaves isMine set. Clearing it below prevents repeats: falling from 1
    // to 2 tells the player, from 2 to 3 doesn't. front() needs a chart that isn't empty.
    if (!lead.isMine || now.selfPlace <= 1 || gathers || now.topChart.empty()) return;
    lead.isMine = false;
    const std::string kind = ZQLocalizator::text(name == "win" ? "competition.titleTop" : "competition.titleProgress");
    lead.news = ZQContactMessage::message(
        "", ZQContactMessage::typeOvertaken, "", now.topChart.front()->m_user, nullptr,
        filledText("competition.named", {{"#game#", TopLook::title(ZQConfig::handle(game))}, {"#kind#", kind}}), "");
    MessageToast::showMessage(lead.news);
}

void LeadWatch::onEnd(ZQEvent& e) {
    const auto data = ZQMCompetition::announced(e);
    if (data) reset(leads_[{data->attrInt("game"), data->attr("name").value_or("")}], 0);
}

void LeadWatch::onClose(ZQEvent&) {
    for (auto& [competition, lead] : leads_) reset(lead, 0);
}
