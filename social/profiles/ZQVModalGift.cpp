/*
 * Handles the two answers to a gift or an award that is being shown. Keeping it just hides the
 * dialog; throwing a gift away sends the deletion first and then hides it. The award dialog
 * inherits everything but the refusal, which it leaves to the cell.
 */
#include "social/profiles/ZQVModalGift.h"

#include "engine/Class.h"
#include "engine/Text.h"
#include "models/Keepsake.h"
#include "social/profiles/KeepsakeCell.h"
#include "ui/ZQVModalManager.h"

static const auto giftModal = engine::Class<ZQVModalGift>("ZQVModalGift")
                                  .base<ZQVModal>()
                                  .inSomeTemplate("cell", &ZQVModalGift::cell)
                                  .field("titleLabel", &ZQVModalGift::titleLabel)
                                  .field("yesButtonLabel", &ZQVModalGift::yesButtonLabel)
                                  .field("noButtonLabel", &ZQVModalGift::noButtonLabel)
                                  .operation("onYesPress", &ZQVModalGift::onYesPress)
                                  .operation("onNoPress", &ZQVModalGift::onNoPress);
static const auto awardModal = engine::Class<ZQVModalAward>("ZQVModalAward").base<ZQVModalGift>();

// The fourth text, the description, is accepted but not shown.
void ZQVModalGift::setLabes(const std::string& title, const std::string& yes, const std::string& no,
                            const std::string&) {
    titleLabel->setText(title);
    yesButtonLabel->setText(yes);
    noButtonLabel->setText(no);
}

void ZQVModalGift::onYesPress() {
    ZQVModalManager::manager()->modalHide(this);
}

/// Throws the gift away without waiting for the answer: there is no list here that it would change.
void ZQVModalGift::onNoPress() {
    if (const auto owned = cell ? cell->getItem().share<ZQ::Models::OwnedKeepsake>() : nullptr) owned->queryDelete();
    onYesPress();
}

// The dialog is hidden before the cell asks its question, so the two aren't open together. The
// weak reference is tested after the hiding, right before its use.
void ZQVModalAward::onNoPress() {
    onYesPress();
    if (cell) cell->askDelete();
}
