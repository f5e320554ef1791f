/*
 * Shows up to ten news items, newest first, and opens one in a modal when its cell is pressed.
 * ZQVNews sorts the application's list and makes a cell for each item it shows; cell and item then
 * point to each other. A press runs the delegate that createItem has set, which opens the modal
 * and calls the cell's update() to fill it. Later calls of update() refresh the cell and its modal
 * together.
 */
#include "screens/ZQVNews.h"

#include <algorithm>
#include <array>

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQEvent.h"
#include "core/ZQLocalizator.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "engine/World.h"
#include "screens/ZQMNews.h"
#include "screens/ZQNews.h"
#include "ui/ZQVModalManager.h"

// The optional parts are written through engine::setText, the others directly, so a prefab has to
// provide those.
static const auto newsCell = engine::Class<ZQVNewsCell>("ZQVNewsCell")
                                 .base<ZQVObject>()
                                 .field("m_name", &ZQVNewsCell::m_name)
                                 .optional("m_content", &ZQVNewsCell::m_content)
                                 .field("m_time", &ZQVNewsCell::m_time)
                                 .operation("onPress", &ZQVNewsCell::onPress);
static const auto news = engine::Class<ZQVNews>("ZQVNews")
                             .base<ZQVObject>()
                             .optional("m_title", &ZQVNews::m_title)
                             .field("m_newsPlace", &ZQVNews::m_newsPlace)
                             .field("m_newsPrefab", &ZQVNews::m_newsPrefab);
static const auto modal = engine::Class<ZQVModalNews>("ZQVModalNews")
                              .base<ZQVModal>()
                              .field("titleLabel", &ZQVModalNews::titleLabel)
                              .field("descrLabel", &ZQVModalNews::descrLabel)
                              .field("okButtonLabel", &ZQVModalNews::okButtonLabel)
                              .field("View", &ZQVModalNews::View)
                              .operation("onOkPress", &ZQVModalNews::onOkPress);

void ZQVNewsCell::setModel(const std::shared_ptr<ZQMNews>& item) {
    m_model = item;
    // The item knows one cell at a time: a second cell for the same item takes the first one's
    // place.
    item->m_cell = this;
    m_name->setText(item->m_name);
    m_time->setText(item->m_time);
    update();
}

void ZQVNewsCell::update() {
    engine::setText(m_content, m_model->m_content);
    // Before the first press there is no modal, and only the cell is filled.
    if (m_open)
        m_open->setLabes(m_model->m_name, m_model->m_content, ZQLocalizator::text("lobby.modalExternalNo", "Close"));
}

void ZQVNewsCell::onPress() {
    if (onCellPressDelegate) onCellPressDelegate(m_model);
}

/// Returns year, month and day for comparisons. A text that is no date counts as older than every date.
static std::array<std::int32_t, 4> dateOf(const ZQMNews& item) {
    const auto parts = ZQCommon::stringToArray(item.m_time, "-");
    const auto number = [&](std::size_t i) { return ZQCommon::stringToInt(parts[i]); };
    // Must come before number() is used, which reads the parts unchecked. "2024-05-17" gives
    // {2024, 5, 17, 0}; a text without a date gives zeros and its id, so among those the higher id
    // comes first.
    if (parts.size() < 3) return {0, 0, 0, item.m_id()};
    return {number(0), number(1), number(2), 0};
}

void ZQVNews::onStart() {
    engine::setText(m_title, localizable("lobby.titleNews", "News"));
    showList();
    if (m_list.empty()) eventSign(ZQNews::eventList, &ZQVNews::onList);  // the player was here before the list
}

void ZQVNews::onList(ZQEvent& e) {
    // The handler serves once; lists that arrive later don't rebuild the cells.
    eventUnsign(e.m_name, &ZQVNews::onList);
    showList();
}

void ZQVNews::showList() {
    // Copied, so that destroying the children can't disturb the loop over them.
    const auto old = m_newsPlace->children();
    for (engine::Object* shown : old) shown->destroyNow();
    m_list = ZQApplication::app()->news()->news();
    // Items of the same day keep the order in which the list had them.
    std::stable_sort(m_list.begin(), m_list.end(),
                     [](const auto& a, const auto& b) { return dateOf(*a) > dateOf(*b); });
    for (std::size_t i = 0; i < std::min<std::size_t>(m_list.size(), 10); ++i) createItem(m_list[i]);
}

void ZQVNews::createItem(const std::shared_ptr<ZQMNews>& item) {
    auto* shown = m_newsPrefab->instantiate<ZQVNewsCell>(m_newsPlace);
    // The modal is stored before update() runs, since update() fills only a modal that it finds in
    // m_open.
    shown->onCellPressDelegate = [shown](const std::shared_ptr<ZQMNews>&) {
        shown->m_open = ZQVModalManager::manager()->modalShow<ZQVModalNews>();
        shown->update();
    };
    shown->setModel(item);
}

/// Makes the modal as high as its text, as far as there is room.
void ZQVModalNews::engineUpdate() {
    const float height = descrLabel->object().transform().height();
    // The comparison avoids setting the same height again on each update.
    if (View->preferred.y != height) View->setPreferred({-1, height});
}

void ZQVModalNews::setLabes(const std::string& title, const std::string& descr, const std::string& ok) {
    titleLabel->setText(title);
    descrLabel->setText(descr);
    okButtonLabel->setText(ok);
    // The text's height is known only after a layout pass, so this must stand between the new
    // texts and engineUpdate.
    engine::world().updateLayouts();
    engineUpdate();  // so that the first frame has the right height, too
}

void ZQVModalNews::onOkPress() {
    m_modalManager->modalHide<ZQVModalNews>(false);
}
