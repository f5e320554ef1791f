/*
 * Lets the player open boxes and take or decline the free games that each character offers. Each
 * offer rebuilds the history from the turn, then opens the boxes for a pick or shows the current
 * character and, later, the dialog. The box on the screen and the character in it are separate
 * numbers: selectBox() remembers the box but sends the character. made() handles only the turn
 * that ends the game, and gameEnd() passes the last character to finish().
 */
#include "slots/bonus/ZQVSlotBonusFreespinQuest.h"

#include "core/ZQCommon.h"
#include "engine/Animator.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Bonus {

using FreespinQuest = ZQVSlotBonusFreespinQuest;

static const auto declaration = engine::Class<FreespinQuest>("ZQ::Slot::Bonus::ZQVSlotBonusFreespinQuest")
                                    .base<SideGame>()
                                    .field("m_boxes", &FreespinQuest::m_boxes)
                                    .field("m_continue_btns", &FreespinQuest::m_continue_btns)
                                    .field("m_boxesContent", &FreespinQuest::m_boxesContent)
                                    .field("m_boxesSay", &FreespinQuest::m_boxesSay)
                                    .field("m_boxesSayOutline", &FreespinQuest::m_boxesSayOutline)
                                    .field("m_continue", &FreespinQuest::m_continue)
                                    .field("m_continueBg", &FreespinQuest::m_continueBg)
                                    .field("m_roundText", &FreespinQuest::m_roundText)
                                    .field("m_selectText", &FreespinQuest::m_selectText)
                                    .field("m_collectTopText", &FreespinQuest::m_collectTopText)
                                    .field("m_collectBottText", &FreespinQuest::m_collectBottText)
                                    .field("m_DeclineText", &FreespinQuest::m_DeclineText)
                                    .optional("m_bgBonus", &FreespinQuest::m_bgBonus)
                                    .field("m_contentEmpty", &FreespinQuest::m_contentEmpty)
                                    .field("m_attempts", &FreespinQuest::m_attempts)
                                    .operation("selectBox", &FreespinQuest::selectBox)
                                    .operation("onCollect", &FreespinQuest::onCollect)
                                    .operation("onDecline", &FreespinQuest::onDecline);

FreespinQuest::ZQVSlotBonusFreespinQuest() {
    m_id = Slots::ZQMSlotModel::BONUS_FREESPIN_QUEST;
}

void FreespinQuest::prepare() {
    highlight_.buttons = m_boxes;
    highlight_.buttons.insert(highlight_.buttons.end(), m_continue_btns.begin(), m_continue_btns.end());
    highlight_.reset(true);
    flashTime_ = 0.5f;
    engine::setActive(m_bgBonus, false);
}

// The colour is reset only when the boxes are opened for a pick; locking leaves it as it is.
void FreespinQuest::boxesEnable(bool on) {
    for (const auto& box : m_boxes) {
        box->enable(on);
        if (on && box->m_image) box->m_image->setColor({});
    }
}

void FreespinQuest::dialog(bool on) {
    m_continue->setActive(on);
    m_continueBg->setActive(on);
    for (const auto& button : m_continue_btns) {
        // Buttons are activated before they are enabled, as a hidden button wouldn't change its
        // look. Closing the dialog also disables them.
        button->setActive(on);
        button->enable(on);
    }
}

void FreespinQuest::writeAttempt(std::size_t attempt) {
    m_roundText->setText(localizable("slots.bonus_attempt") + " " + std::to_string(attempt) + " " +
                         localizable("slots.from") + " " + std::to_string(m_attempts));
}

void FreespinQuest::begin() {
    // A current box of 0 means that none has been opened in this session, and offered() relies on
    // that when a game is resumed.
    m_boxCurrent = m_contentCurrent = m_freespinCurrent = 0;
    m_girlsFree = {1, 2, 3, 4};
    m_historyPos.clear();
    m_historyFreespins.clear();
    engine::setActive(m_bgBonus, true);
    show();
    sounds().playBonusLoop(0.4f);
    for (const auto& objects : {m_boxesSay, m_boxesSayOutline})
        for (const auto& object : objects) engine::setActive(object, false);
    // animCell() and first() hide the boxes they open, so a new game has to bring them back.
    for (const auto& box : m_boxes) box->setActive(true);
    boxesEnable(false);
    for (const auto& content : m_boxesContent) engine::setActive(content, false);
    m_roundText->setText("");
    m_selectText->setText("");
    const std::string prefix = "slots.slots_gusar.freespinq_";
    m_DeclineText->setText(localizable(prefix + "decline"));
    m_collectTopText->setText(localizable(prefix + "collect_top"));
    m_collectBottText->setText(localizable(prefix + "collect_bott"));
    dialog(false);
}

// The lists are emptied first because the turn carries the whole history; adding to them would
// count past attempts twice.
void FreespinQuest::offered(const ZQData& turn) {
    m_historyPos.clear();
    m_historyFreespins.clear();
    for (const auto& attempt : pairs(turn.attrStr("history"))) {
        m_historyPos.push_back(attempt[0]);
        m_historyFreespins.push_back(attempt[1]);
    }
    if (!m_historyPos.empty()) {
        // The last pair is the latest offer. With the pairs 2, 10 and 4, 15, character 4 offers 15
        // free games.
        m_contentCurrent = m_historyPos.back();
        m_freespinCurrent = m_historyFreespins.back();
        // The history names characters, not boxes. After a return the box is unknown, so the
        // character is shown in the box with its own number.
        if (m_boxCurrent == 0) m_boxCurrent = m_contentCurrent;
    }
    if (offers("select")) {
        boxesEnable(true);
        dialog(false);
        m_selectText->setText(localizable("slots.slots_gusar.freespinq_select"));
        // The coming attempt isn't in the history yet, hence the added one: after one past pair
        // this writes attempt 2.
        writeAttempt(m_historyPos.size() + 1);
    }
    if (offers("collect")) {
        animCell();
        // Here the open offer is already the last pair, so the size itself is the attempt. The
        // lower limit of 1 covers an empty history.
        writeAttempt(std::max<std::size_t>(1, m_historyPos.size()));
        // Three seconds let the character appear and, after one second, its bubble from
        // animScore(), before the dialog covers them.
        callLater(&FreespinQuest::continueDialogEnable, 3);
    }
}

// Restores the attempts that were declined before the player left, using the lists filled by
// offered(). If an offer is still open, its pair is left out because animCell() shows it: with
// three pairs, only the first two are restored here.
void FreespinQuest::first(const ZQData&) {
    std::size_t past = m_historyPos.size();
    if (past > 0 && offers("collect")) --past;
    for (std::size_t i = 0; i < past; ++i) {
        const std::int32_t who = m_historyPos[i];
        if (auto* box = at(m_boxes, who)) box->setActive(false);
        if (engine::Image* content = at(m_boxesContent, who)) {
            content->object().setActive(true);
            if (auto* anim = content->get<engine::Animator>()) anim->play("anim" + std::to_string(who));
        }
        // A character who has been seen must not be drawn again by selectBox().
        std::erase(m_girlsFree, who);
        say(who, "give", m_historyFreespins[i], false);
    }
}

// The bubble's first text holds the phrase and its second the number; a bubble with fewer texts
// shows what it can. The outline is lit only for the offer that is open now.
void FreespinQuest::say(std::int32_t box, const std::string& phrase, std::int32_t freespins, bool bright) {
    if (engine::Object* bubble = at(m_boxesSay, box)) {
        const auto texts = bubble->findAll<engine::Text>();
        if (!texts.empty()) texts[0]->setText(localizable("slots.slots_gusar.freespinq_" + phrase));
        if (texts.size() > 1) texts[1]->setText(std::to_string(freespins));
        bubble->setActive(true);
    }
    engine::setActive(at(m_boxesSayOutline, box), bright);
}

void FreespinQuest::selectBox(std::int32_t box) {
    m_boxCurrent = box;
    std::int32_t who = box;
    // On the first attempt, boxes 1 to 3 send their own number. Box 4, or any later attempt, draws
    // from the characters not seen yet. For example, after character 2 the list is 1, 3, 4 and
    // getRnd() is given 2.
    if (box > 3 || !m_historyPos.empty()) {
        for (const std::int32_t seen : m_historyPos) std::erase(m_girlsFree, seen);
        // The last character of the list is chosen only if nobody else is left.
        const auto chosen =
            ZQCommon::getRnd(std::max<std::int32_t>(1, static_cast<std::int32_t>(m_girlsFree.size()) - 1));
        // If no character is left, the box's own number is sent.
        who = m_girlsFree.empty() ? box : m_girlsFree[static_cast<std::size_t>(chosen)];
    }
    std::erase(m_girlsFree, who);
    boxesEnable(false);
    // Bubbles of earlier offers go back to the plain phrase and lose their outline, so that only
    // the new offer will stand out.
    for (const auto& bubble : m_boxesSay)
        if (bubble) engine::setText(bubble->find<engine::Text>(), localizable("slots.slots_gusar.freespinq_give"));
    for (const auto& outline : m_boxesSayOutline) engine::setActive(outline, false);
    m_selectText->setText("");
    send("select", {{"pos", std::to_string(who)}});
}

// While the game goes on, the answer is shown by offered(). Only the last turn is handled here,
// and its opening animation is needed only if the turn was a pick, not a collected offer.
void FreespinQuest::made(const ZQData& turn) {
    if (turn.attrStr("game") != "end") return;
    if (turn.attrStr("action") == "select") {
        m_contentCurrent = turn.attrInt("pos");
        m_freespinCurrent = turn.attrInt("freespin");
        // Zero free games means an empty box, so the position from the turn is replaced by the
        // number of the empty content.
        if (m_freespinCurrent == 0) m_contentCurrent = m_contentEmpty;
        animCell();
    }
    callLater(&FreespinQuest::gameEnd, 2.5f);
}

// The place comes from the box and the animation from the character: character 4 in box 1 plays
// "anim4" on the image of box 1.
void FreespinQuest::animCell() {
    if (auto* box = at(m_boxes, m_boxCurrent)) box->setActive(false);
    if (engine::Image* content = at(m_boxesContent, m_boxCurrent)) {
        content->object().setActive(true);
        if (auto* anim = content->get<engine::Animator>()) anim->play("anim" + std::to_string(m_contentCurrent));
    }
    if (m_contentCurrent == m_contentEmpty) {
        sounds().playBonusLose(false);
        sounds().stopBonusLoop();
        // An empty box makes no offer, so animScore() and its bubble are left out.
        return;
    }
    sounds().playBonusWin(m_contentCurrent, false);
    callLater(&FreespinQuest::animScore, 1);
}

void FreespinQuest::animScore() {
    say(m_boxCurrent, "llgive", m_freespinCurrent, true);
}

void FreespinQuest::continueDialogEnable() {
    dialog(true);
    if (const auto* collect = at(m_continue_btns, 2))
        engine::setText(collect->object().find<engine::Text>(), std::to_string(m_freespinCurrent));
}

void FreespinQuest::onCollect() {
    // The dialog closes before the answer is sent, so its buttons are already disabled while the
    // reply is awaited.
    dialog(false);
    send("collect");
}

void FreespinQuest::onDecline() {
    // The declined offer stays on the screen without its outline, and its box stays open while
    // another is picked.
    say(m_boxCurrent, "give", m_freespinCurrent, false);
    dialog(false);
    send("decline");
}

void FreespinQuest::ended() {
    sounds().stopBonusLoop();
    dialog(false);
    engine::setActive(m_bgBonus, false);
}

}  // namespace ZQ::Slot::Bonus
