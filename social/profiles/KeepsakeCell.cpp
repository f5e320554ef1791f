/*
 * Shows one owned gift or award in a row. setItem() takes the item, signs for its details and
 * queries them while a loader stands in. The answer reaches onDataUpdate(), which fills the form
 * or, for an item from an ignored giver, asks the list to leave it out. The gift and award cells
 * supply the words and text keys, and the gift cell also shows the giver. Deletion passes through
 * a question before anything is sent.
 */
#include "social/profiles/KeepsakeCell.h"

#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Button.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "models/Keepsake.h"
#include "models/ZQMUser.h"
#include "social/profiles/KeepsakeIcon.h"
#include "social/profiles/KeepsakeList.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ZQVModalManager.h"

using ZQ::Models::OwnedKeepsake;

static const auto base = engine::Class<KeepsakeCell>("KeepsakeCell")
                             .base<ZQVScrollCell>()
                             .field("nameLabel", &KeepsakeCell::nameLabel)
                             .field("textLabel", &KeepsakeCell::textLabel)
                             .field("dateTitleLabel", &KeepsakeCell::dateTitleLabel)
                             .field("dateLabel", &KeepsakeCell::dateLabel)
                             .field("icon", &KeepsakeCell::icon)
                             .field("loader", &KeepsakeCell::loader)
                             .optional("buttonDelete", &KeepsakeCell::buttonDelete)
                             .operation("askDelete", &KeepsakeCell::askDelete);
static const auto gift =
    engine::Class<ZQVUserGiftCell>("ZQVUserGiftCell").base<KeepsakeCell>().field("user", &ZQVUserGiftCell::user);
static const auto award = engine::Class<ZQVUserAwardCell>("ZQVUserAwardCell").base<KeepsakeCell>();

static bool isIgnored(const OwnedKeepsake& owned) {
    return owned.m_userFrom() && owned.m_userFrom()->m_ignore();
}

void KeepsakeCell::setItem(engine::Value item) {
    // Shared before the move below gives item away.
    auto owned = item.share<OwnedKeepsake>();
    ZQVScrollCell::setItem(std::move(item));
    // A newer object with the same id just takes the old one's place; no second query is sent.
    if (owned && owned_ && owned->m_id() == owned_->m_id()) return void(owned_ = std::move(owned));
    // Otherwise a late answer for the previous item could fill this row.
    if (owned_) eventUnsign(owned_->eventInfoName(), &KeepsakeCell::onDataUpdate);
    owned_ = std::move(owned);
    // With false this doesn't read owned_, which may be null here.
    showForm(false);
    if (!owned_) return;
    eventSign(owned_->eventInfoName(), &KeepsakeCell::onDataUpdate);
    owned_->queryInfo();
}

void KeepsakeCell::onDataUpdate(ZQEvent& e) {
    if (e.isOk()) {
        // One good answer is enough. After an error the cell stays signed, so a later answer can
        // still fill it.
        eventUnsign(owned_->eventInfoName(), &KeepsakeCell::onDataUpdate);
    } else {
        PlayerPage::reportRefusal(*this);
        if (!owned_->entry()) return;  // nothing is known of it yet
    }
    // Only now it is known who gave it: maybe an ignored player.
    auto* list = isIgnored(*owned_) ? dynamic_cast<KeepsakeList*>(m_list.get()) : nullptr;
    // In a holder that isn't a KeepsakeList the row stays, and words() holds back what an ignored
    // giver wrote.
    list ? list->leaveOut() : fillForm();
}

void KeepsakeCell::showForm(bool known) {
    for (const engine::Component* part :
         std::initializer_list<const engine::Component*>{nameLabel, textLabel, dateTitleLabel, dateLabel, icon})
        part->object().setActive(known);
    loader->object().setActive(!known);
    const bool own = known && owned_->m_userTo() && owned_->m_userTo()->isMe();
    engine::setActive(buttonDelete, own);
}

void KeepsakeCell::fillForm() {
    // Must come before the dates are handled, since it switches both date labels on again.
    showForm(true);
    icon->show(owned_->entry());
    nameLabel->setText(owned_->entry() ? owned_->entry()->m_name : "");
    textLabel->setText(words(*owned_));
    dateTitleLabel->setText(localizable(till()));
    dateLabel->setText(owned_->m_ownTill());
    // For an award that stays for ever, the server names a day that its owner won't live to see.
    constexpr int lifetime = 50;
    const auto year = [](const std::string& day) { return ZQCommon::stringToInt(day.substr(0, day.find('-'))); };
    // In 2030, a last day in 2079 is shown, as 49 is less than 50, and one in 2080 is not.
    const bool ends = year(owned_->m_ownTill()) - year(ZQCommon::nowDateTime()) < lifetime;
    for (const auto& label : {dateTitleLabel, dateLabel}) label->object().setActive(ends);
}

void KeepsakeCell::askDelete() {
    auto* question = ZQVModalManager::manager()->modalShow<ZQVModalYesNo>();
    if (!question || !owned_) return;
    question->setLabes(localizable(texts() + ".modalDeleteTitle"), localizable(texts() + ".modalDeleteYes"),
                       localizable(texts() + ".modalDeleteNo"), "");
    // Keeps the list, not the cell: the list may make its rows anew meanwhile.
    const engine::WeakRef<KeepsakeList> list = dynamic_cast<KeepsakeList*>(m_list.get());
    // The list may be gone when the player answers: the captured pointer keeps the item, which
    // then sends its own deletion.
    question->onYesPressDelegate = [list, owned = owned_] { list ? list->throwAway(owned) : owned->queryDelete(); };
}

std::string ZQVUserGiftCell::words(const OwnedKeepsake& owned) const {
    return owned.m_info.empty() || isIgnored(owned) ? localizable("gifts.text_empty") : owned.m_info;
}

void ZQVUserGiftCell::showForm(bool known) {
    KeepsakeCell::showForm(known);
    user->object().setActive(known && owned_->m_userFrom());  // the club's own gifts have no giver
}

void ZQVUserGiftCell::fillForm() {
    KeepsakeCell::fillForm();
    const auto& giver = owned_->m_userFrom();
    user->setUser(giver ? giver->shared_from_this() : nullptr, false);
}

std::string ZQVUserAwardCell::words(const OwnedKeepsake& owned) const {
    if (isIgnored(owned)) return localizable("gifts.text_empty");
    // An item without an entry returns its words even if they are empty, so the next line never
    // reads a null entry. There the description comes first, then the name.
    if (!owned.m_info.empty() || !owned.entry()) return owned.m_info;
    return owned.entry()->m_desc.empty() ? owned.entry()->m_name : owned.entry()->m_desc;
}
