/*
 * Lets the player open boxes and shows what the server says is in them. selectBox only sends the
 * choice; offered then rebuilds the board, the sum and the openings left from the table it gets,
 * so none of them is carried over from the turn before. made adds just the sounds, and an "exit"
 * offer leads by timer to gameEnd.
 */
#include "slots/bonus/ZQVSlotBonusTreasure.h"

#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/Parts.h"
#include "game/table/ZQGameButton.h"
#include "slots/ZQMSlotModel.h"

namespace ZQ::Slot::Bonus {

using Treasure = ZQVSlotBonusTreasure;

static const auto declaration = engine::Class<Treasure>("ZQ::Slot::Bonus::ZQVSlotBonusTreasure")
                                    .base<SideGame>()
                                    .field("m_boxes", &Treasure::m_boxes)
                                    .field("m_boxesContent", &Treasure::m_boxesContent)
                                    .field("m_contentSprite", &Treasure::m_contentSprite)
                                    .field("m_headText", &Treasure::m_headText)
                                    .field("m_roundText", &Treasure::m_roundText)
                                    .field("m_winText", &Treasure::m_winText)
                                    .field("m_winPopup", &Treasure::m_winPopup)
                                    .optional("m_bdBonus", &Treasure::m_bdBonus)
                                    .operation("selectBox", &Treasure::selectBox);

Treasure::ZQVSlotBonusTreasure() {
    m_id = Slots::ZQMSlotModel::BONUS_TYPE_TREASURE;
}

void Treasure::prepare() {
    highlight_.buttons = m_boxes;
    engine::setActive(m_bdBonus, false);
    for (const auto& box : m_boxes) box->enable(false);
    highlight_.reset(true);
    flashTime_ = 0.5f;
}

void Treasure::begin() {
    engine::setActive(m_winPopup, false);
    m_win = m_rounds = 0;
    engine::setActive(m_bdBonus, true);
    show();
    m_headText->setText(own("bonus_boxes_head"));
    sounds().playBonusLoop(0.5f);
    // The contents start with the first image, that of an empty box, until offered sets the right
    // one.
    for (const auto& content : m_boxesContent)
        if (content && !m_contentSprite.empty()) content->setSprite(m_contentSprite.front());
    for (const auto& box : m_boxes) {
        box->setActive(true);
        box->enable(false);
    }
}

// The colour goes back to the default whether the boxes are switched on or off.
void Treasure::boxEnable(bool e) {
    for (const auto& box : m_boxes) {
        box->enable(e);
        if (box->m_image) box->m_image->setColor({});
    }
}

void Treasure::offered(const ZQData& turn) {
    if (m_actions != "open" && m_actions != "exit") return;
    // The order matters: the values are the codes in the table, and kind - 1 picks the image in
    // m_contentSprite.
    enum Kind { Closed, Empty, Prize, Openings };
    const auto table = pairs(turn.attrStr("table"));
    m_win = 0;
    m_rounds = m_attempts;
    for (std::int64_t i = 1; i <= std::ssize(table); ++i) {
        const std::int32_t kind = table[static_cast<std::size_t>(i - 1)][0],
                           value = table[static_cast<std::size_t>(i - 1)][1];
        auto* box = at(m_boxes, i);
        if (kind == Closed || !box) continue;
        // An open box costs one opening, and an Openings box adds its value: with 3 attempts and
        // the table (2, 50), (3, 2), (0, 0) m_rounds goes 3, 2, 1, 3 and m_win is 50.
        --m_rounds;
        if (kind == Prize) m_win += value;
        if (kind == Openings) m_rounds += value;
        engine::Image* content = at(m_boxesContent, i);
        if (content && kind >= Empty && kind <= Openings && kind <= std::ssize(m_contentSprite))
            content->setSprite(m_contentSprite[static_cast<std::size_t>(kind - 1)]);
        box->setActive(false);
    }
    m_winText->setText(std::to_string(m_win));
    m_roundText->setText(std::to_string(m_rounds));
    boxEnable(m_actions == "open");
    if (m_actions != "exit") return;
    // The window with the win comes after 1.5 seconds and so has 2 seconds before gameEnd. Without
    // a win there is only the wait.
    if (m_win > 0) callLater(&Treasure::winPopUpEnable, 1.5f);
    callLater(&Treasure::gameEnd, 3.5f);
}

void Treasure::selectBox(std::int32_t pos) {
    chosen(m_boxes);
    send("open", {{"coord", std::to_string(pos)}});
}

void Treasure::made(const ZQData& turn) {
    const bool wins = turn.attrInt("win") > 0, opens = turn.attrInt("addopen") > 0;
    if (wins) sounds().playBonusWin(0, false);
    if (opens) sounds().playBonusAttempt(false);
    // The test for "open" keeps a closing "exit" turn from sounding like an empty box.
    if (turn.attrStr("action") == "open" && !wins && !opens) sounds().playBonusAttemptLose(false);
}

void Treasure::winPopUpEnable() {
    showWin(m_winPopup->object(), m_win);
    sounds().playBonusEnd(true);
}

void Treasure::gameEnd() {
    send("exit");
    finish();
}

void Treasure::ended() {
    sounds().stopBonusLoop();
    engine::setActive(m_bdBonus, false);
}

}  // namespace ZQ::Slot::Bonus
