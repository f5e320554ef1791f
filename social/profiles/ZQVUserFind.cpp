/*
 * Searches for players by the criteria of a form and lists those found as rows. Dropdowns or modal
 * pickers, depending on the template, set the gender, country and place ids, which start at 0.
 * onFindTouch() empties the results, signs for the event that belongs to the current criteria and
 * starts the request. onUserFind() then shows the answer, or searches again if the form no longer
 * matches it. search_ holds the event name that links the two.
 */
#include "social/profiles/ZQVUserFind.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Parts.h"
#include "engine/TextInput.h"
#include "models/ZQMFindUser.h"
#include "models/ZQMUser.h"
#include "models/ZQStorage.h"
#include "services/ZQVSpriteStorage.h"
#include "social/profiles/ZQVUser.h"
#include "ui/ZQVDropdown.h"
#include "ui/ZQVFlag.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVSinglePicker.h"

static const auto form = engine::Class<ZQVUserFind>("ZQVUserFind")
                             .base<ZQVObject>()
                             .field("Nick", &ZQVUserFind::Nick)
                             .inSomeTemplate("genderLabel", &ZQVUserFind::genderLabel)
                             .inSomeTemplate("countryLabel", &ZQVUserFind::countryLabel)
                             .inSomeTemplate("locCountryLabel", &ZQVUserFind::locCountryLabel)
                             .inSomeTemplate("countryFlag", &ZQVUserFind::countryFlag)
                             .inSomeTemplate("locCountryFlag", &ZQVUserFind::locCountryFlag)
                             .optional("genderDropdown", &ZQVUserFind::genderDropdown)
                             .optional("countryDropdown", &ZQVUserFind::countryDropdown)
                             .optional("locCountryDropdown", &ZQVUserFind::locCountryDropdown)
                             .field("ResultsPlace", &ZQVUserFind::ResultsPlace)
                             .inSomeTemplate("TitleResults", &ZQVUserFind::TitleResults)
                             .inSomeTemplate("picture", &ZQVUserFind::picture)
                             .field("UserCellHolderPrefab", &ZQVUserFind::UserCellHolderPrefab)
                             .field("UserCellPrefab", &ZQVUserFind::UserCellPrefab)
                             .operation("onGenderTouch", &ZQVUserFind::onGenderTouch)
                             .operation("onCountryTouch", &ZQVUserFind::onCountryTouch)
                             .operation("onLocCountryTouch", &ZQVUserFind::onLocCountryTouch)
                             .operation("onGenderChange2", &ZQVUserFind::onGenderChange2)
                             .operation("onCountryChange2", &ZQVUserFind::onCountryChange2)
                             .operation("onLocCountryChange2", &ZQVUserFind::onLocCountryChange2)
                             .operation("onOnlineChange", &ZQVUserFind::onOnlineChange)
                             .operation("onFindTouch", &ZQVUserFind::onFindTouch);
static const auto findScene = engine::Class<ZQSUserFind>("ZQSUserFind").base<ZQVSceneBase>();

static void offer(ZQVDropdown* list, const ZQCommon::Names& names, const std::string& any,
                  const std::function<engine::SpritePtr(std::int32_t)>& picture) {
    if (!list) return;
    list->clearCells();
    // The entry with id "0" is listed under the caller's text for no restriction, so the two
    // country lists can share their names and still word that choice differently.
    for (const auto& [id, name] : names)
        list->addCellWithPicture(id == "0" ? any : name, picture(ZQCommon::stringToInt(id)));
    list->setValue(0);
    list->showValue();
}

void ZQVUserFind::onAwake() {
    offer(genderDropdown, ZQCommon::gendersWithUnknown(), ZQCommon::genderWithUnknownById("0"), [](std::int32_t id) {
        return ZQ::Modules::Prefab::ZQVSpriteStorage::getSprite("gender", fmt::format("g{}", id));
    });
    offer(countryDropdown, ZQCommon::countries(), localizable("userfind.anyCountry"), ZQVFlag::sprite);
    offer(locCountryDropdown, ZQCommon::countries(), localizable("userfind.anyPlace"), ZQVFlag::sprite);
    // Ids, labels and flags are set directly and not through the lists, so the form starts from 0
    // in templates with dropdowns and in those with pickers.
    onGenderChange(ZQCommon::genderWithUnknownById("0"), "0");
    onCountryChange(localizable("userfind.anyCountry"), "0");
    onLocCountryChange(localizable("userfind.anyPlace"), "0");
}

void ZQVUserFind::engineEnabled() {
    Nick->awaitText();
}

void ZQVUserFind::onGenderTouch() {
    auto* picker = ZQVModalManager::genderWithUnknownPickerShow();
    // The picker handles ids as strings while the form keeps numbers, so the id is converted here
    // and back again in onGenderChange().
    picker->selectedItem(std::to_string(m_genderId));
    picker->onSelectItem.connect(this, &ZQVUserFind::onGenderChange);
}

void ZQVUserFind::onCountryTouch() {
    auto* picker =
        ZQVModalManager::countryPickerShow(localizable("userfind.anyCountry"), ZQMUser::zqMe()->m_countryGeo());
    picker->selectedItem(std::to_string(m_countryId));
    picker->onSelectItem.connect(this, &ZQVUserFind::onCountryChange);
}

void ZQVUserFind::onLocCountryTouch() {
    auto* picker =
        ZQVModalManager::countryPickerShow(localizable("userfind.anyPlace"), ZQMUser::zqMe()->m_countryGeo());
    picker->selectedItem(std::to_string(m_glonasId));
    picker->onSelectItem.connect(this, &ZQVUserFind::onLocCountryChange);
}

void ZQVUserFind::onGenderChange(const std::string& name, const std::string& id) {
    m_genderId = ZQCommon::stringToInt(id);
    engine::setText(genderLabel, name);
}

void ZQVUserFind::onCountryChange(const std::string& name, const std::string& id) {
    m_countryId = ZQCommon::stringToInt(id);
    // For id 0 the given name is replaced by the form's own wording: "0" becomes 0, which selects
    // the text of userfind.anyCountry. Other ids show the name as it came.
    engine::setText(countryLabel, m_countryId ? name : localizable("userfind.anyCountry"));
    if (countryFlag) countryFlag->setFlag(m_countryId);
}

void ZQVUserFind::onLocCountryChange(const std::string& name, const std::string& id) {
    m_glonasId = ZQCommon::stringToInt(id);
    engine::setText(locCountryLabel, m_glonasId ? name : localizable("userfind.anyPlace"));
    if (locCountryFlag) locCountryFlag->setFlag(m_glonasId);
}

void ZQVUserFind::onCountryChange2(std::int32_t option) {
    // A dropdown reports the position of the option, not a country id. The translation holds
    // because offer() adds the countries in the order in which ZQCommon lists them.
    m_countryId = ZQCommon::countryAt(option);
}
void ZQVUserFind::onLocCountryChange2(std::int32_t option) {
    m_glonasId = ZQCommon::countryAt(option);
}

/// The event with the answer to what the form asks for now.
std::string ZQVUserFind::wanted() const {
    // Equal criteria have to give equal names, since onUserFind() compares this with search_ to
    // notice a changed form.
    return ZQMFindUser::zqFind(Nick->text(), m_genderId, m_online, m_countryId, m_glonasId)->eventFindUser();
}

void ZQVUserFind::onFindTouch() {
    // Dropped even when the same search is repeated, so that one handler is signed at a time.
    // search_ is empty only before the first search.
    if (!search_.empty()) eventUnsign(search_, &ZQVUserFind::onUserFind);
    showUsers({});
    engine::setText(TitleResults, "");
    const std::string nick = Nick->text();
    search_ = wanted();
    // Signed before the request starts, so that an answer raised at once is not lost.
    eventSign(search_, &ZQVUserFind::onUserFind);
    // The action keeps its own copy of the nick and does not depend on locals of this function,
    // while the ids and m_online are read from the form when it runs.
    m_waiting.begin(
        [=, this] { ZQApplication::app()->storage()->findUser(nick, m_genderId, m_online, m_countryId, m_glonasId); });
}

void ZQVUserFind::onUserFind(ZQEvent& e) {
    // The subscription stays after an error, so a repeated request for this search can still
    // deliver its answer. The list is already empty from onFindTouch().
    if (e.isError()) return m_waiting.fail(e.m_error);
    // The player has changed the form meanwhile, and Return was blocked as touches are.
    if (wanted() != search_) return onFindTouch();
    // Comes after the check for a changed form: a search that starts over calls begin() again
    // without ending the wait in between.
    m_waiting.end();
    const auto* found = e.m_data.as<ZQMFindUser>();
    // An answer without usable data is treated like an empty one, and the title says that nobody
    // was found.
    const auto users = found ? found->m_users() : ZQMFindUser::Users();
    engine::setText(TitleResults, localizable(users.empty() ? "userfind.nobody" : "userfind.titleResult"));
    showUsers(users);
}

void ZQVUserFind::showUsers(const std::vector<std::shared_ptr<ZQMUser>>& users) {
    // The picture stands in for the rows, also while a search runs, as onFindTouch() passes an
    // empty list. The old rows are destroyed at once and not later, because the loop below ends
    // only when the place has no children left.
    engine::setActive(picture, users.empty());
    while (!ResultsPlace->children().empty()) ResultsPlace->children().back()->destroyNow();
    // At most mostRows players are shown. The prefabs take turns: with two of them, rows 0, 1 and
    // 2 use prefabs 0, 1 and 0. Without any prefab no row is made, which also keeps the remainder
    // from dividing by zero.
    for (std::size_t i = 0; i < std::min(users.size(), mostRows) && !UserCellPrefab.empty(); ++i)
        ZQVScrollCellHolder::add(*UserCellHolderPrefab, UserCellPrefab[i % UserCellPrefab.size()].get(), *ResultsPlace,
                                 users[i]);
}
