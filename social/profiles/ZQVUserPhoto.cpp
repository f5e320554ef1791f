/*
 * Shows a player's album as a row of cells, each as wide as a page, and lets its owner add and
 * delete photos. setUser() asks for the album; update() rebuilds the cells from the list and
 * requests the details of each photo, and once the last of these is answered, ready() shows the
 * photo in view. m_currentSelected is the index that paging, the counter and deletion share, and
 * update() keeps it valid when the list changes. The scene passes commands from its bar and its
 * menu to the album, but only while it is in view.
 */
#include "social/profiles/ZQVUserPhoto.h"

#include "app/ZQApplication.h"
#include "core/ZQData.h"
#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Layout.h"
#include "engine/Parts.h"
#include "models/ZQMUser.h"
#include "models/ZQMUserPhoto.h"
#include "models/ZQStorage.h"
#include "services/ZQGameCenter.h"
#include "services/ZQHttpData.h"
#include "services/ZQMedia.h"
#include "session/ZQSession.h"
#include "social/profiles/ProfileSaver.h"
#include "ui/Errors.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVModalManager.h"
#include "ui/ZQVPager.h"
#include "ui/ZQVPickerBase.h"

static const auto photo =
    engine::Class<ZQVAlbumPhoto>("ZQVAlbumPhoto").base<ZQVSimpleImage>().optional("m_label", &ZQVAlbumPhoto::m_label);
static const auto photoCell = engine::Class<ZQVUserPhotoCell>("ZQVUserPhotoCell").base<ZQVAlbumPhoto>();
// The code checks m_counter and m_del before use, so a template may lack them. m_del can also be
// set from outside: ZQSUserPhoto::OnZQSceneCreate() points it at the button in the bar.
static const auto album = engine::Class<ZQVUserPhoto>("ZQVUserPhoto")
                              .base<PlayerPage>()
                              .field("UserPhotoCellPlace", &ZQVUserPhoto::UserPhotoCellPlace)
                              .field("m_pager", &ZQVUserPhoto::m_pager)
                              .optional("m_counter", &ZQVUserPhoto::m_counter)
                              .inSomeTemplate("m_empty", &ZQVUserPhoto::m_empty)
                              .inSomeTemplate("m_prev", &ZQVUserPhoto::m_prev)
                              .inSomeTemplate("m_next", &ZQVUserPhoto::m_next)
                              .optional("m_own", &ZQVUserPhoto::m_own)
                              .optional("m_del", &ZQVUserPhoto::m_del)
                              .field("cellPrefab", &ZQVUserPhoto::cellPrefab)
                              .operation("onCenterPhoto", &ZQVUserPhoto::onCenterPhoto)
                              .operation("add", &ZQVUserPhoto::add)
                              .operation("take", &ZQVUserPhoto::take)
                              .operation("save", &ZQVUserPhoto::save)
                              .operation("del", &ZQVUserPhoto::del);
static const auto photoScene = engine::Class<ZQSUserPhoto>("ZQSUserPhoto").base<PlayerPageScene>();
static const auto bar = engine::Class<ZQVNavBarAlbum>("ZQVNavBarAlbum")
                            .base<ZQVNavBarLobby>()
                            .field("addButton", &ZQVNavBarAlbum::addButton)
                            .field("delButton", &ZQVNavBarAlbum::delButton)
                            .operation("onAddButtonPress", &ZQVNavBarAlbum::onAddButtonPress)
                            .optional("downloadButton", &ZQVNavBarAlbum::downloadButton)
                            .operation("onDelButtonPress", &ZQVNavBarAlbum::onDelButtonPress)
                            .operation("onDownloadButtonPress", &ZQVNavBarAlbum::onDownloadButtonPress)
                            .operation("onLeftButtonPress", &ZQVNavBarAlbum::onLeftButtonPress)
                            .operation("onRightButtonPress", &ZQVNavBarAlbum::onRightButtonPress);

void ZQVAlbumPhoto::setLabel(const std::string& text) {
    engine::setText(m_label, text);
}

// Needs the title and address from the photo's details. onCenterPhoto() calls it for one page at a
// time, so opening an album of 20 photos doesn't start 20 downloads.
void ZQVUserPhotoCell::show() {
    setLabel(m_photo->m_title());
    DownloadImageFromHttp(m_photo->m_url());
}

void ZQVUserPhoto::setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) {
    m_user = std::move(user);
    m_layout = layout;
    engine::setActive(m_own, m_user->isMe());
    eventSign(m_user->eventPhotoList(), &ZQVUserPhoto::onPhotoList);
    eventSign(m_user->eventAlbumName(), &ZQVUserPhoto::onAlbum);
    eventSign(ProfileSaver::eventPhoto, &ZQVUserPhoto::onPhotoAdded);
    count(false);
    engine::setText(m_empty, "");
    // With a layout the wait covers the loading. Without one the page writes its loading text into
    // m_empty, and onCenterPhoto() replaces it later.
    if (layout) return m_waiting.begin([this] { m_user->queryAlbum(); }, layout);
    showLoadingText(m_empty);
    m_user->queryAlbum();
}

void ZQVUserPhoto::onPhotoList(ZQEvent& e) {
    if (e.isOk()) return update();
    fail(m_waiting, m_empty, e.m_error);
}

/// Fills the album anew: it may have been changed here or elsewhere. The photo in view stays in view, unless the player
/// waits for a new one.
void ZQVUserPhoto::update() {
    const auto page = static_cast<std::size_t>(m_currentSelected);
    // Held by a shared pointer, since the cell that refers to it is destroyed below, before the
    // photo is looked up in the new list.
    const Photo seen = page < m_PhotoPlaces.size() ? m_PhotoPlaces[page]->m_photo : nullptr;
    // Details still under way belong to the old cells. Their late answers must not count towards
    // the new set.
    for (const auto& event : awaited_) eventUnsign(event, &ZQVUserPhoto::onPhotoInfo);
    awaited_.clear();
    for (const auto& place : m_PhotoPlaces)
        if (place) place->object().destroyNow();
    m_PhotoPlaces.clear();
    const auto photos = m_user->m_photoList();
    const auto found = std::find(photos.begin(), photos.end(), seen);
    if (m_adding.isWait())
        m_currentSelected = 0;
    else if (found != photos.end())
        m_currentSelected = static_cast<std::int32_t>(found - photos.begin());
    // If the last of five photos is deleted, it isn't found and the index stays 4; the new list of
    // four limits it to 3. For an empty list the upper bound is 0 rather than -1, since std::clamp
    // needs bounds in order.
    m_currentSelected = std::clamp(m_currentSelected, 0, std::max(static_cast<std::int32_t>(photos.size()) - 1, 0));
    // The row is placed by hand below, so a movement still under way has to end first. The pager
    // counts its pages downwards: index 3 is page -3, and with pages 600 wide the row stands at x
    // = -1800.
    m_pager->stop();
    m_pager->prevPage = -m_currentSelected;
    auto& there = UserPhotoCellPlace->transform();
    there.setAnchoredPosition(
        {static_cast<float>(-m_currentSelected) * m_pager->pageWidth(), there.anchoredPosition().y});
    for (const auto& photo : photos) {
        auto* place = cellPrefab->instantiate<ZQVUserPhotoCell>(UserPhotoCellPlace);
        place->m_photo = photo;
        m_PhotoPlaces.emplace_back(place);
        awaited_.insert(photo->eventInfoName());
        eventSign(photo->eventInfoName(), &ZQVUserPhoto::onPhotoInfo);
    }
    // A loop of its own: if an answer came at once while the cells were still being made, awaited_
    // could run empty early and ready() would start with half an album.
    for (const auto& photo : photos) ZQApplication::app()->storage()->userPhotoInfo(photo->m_id());
    // No photo means no details to wait for, so nothing else would end the wait.
    if (photos.empty()) return ready();
    tellDelete();  // before their details have come, too
}

/// Tells the delete button which photo a press is for.
void ZQVUserPhoto::tellDelete() {
    // Needs at least one cell and a valid index. update() has left by now if the list is empty,
    // and onCenterPhoto() checks the page first.
    const auto& photo = m_PhotoPlaces[static_cast<std::size_t>(m_currentSelected)]->m_photo;
    if (m_del) m_del->setContentId(static_cast<std::uint64_t>(photo->m_id()));
}

// Each event is used once. An error counts as an answer too, so that one refused photo doesn't
// hold up the whole album.
void ZQVUserPhoto::onPhotoInfo(ZQEvent& e) {
    if (e.isError()) reportRefusal(*this);
    eventUnsign(e.m_name, &ZQVUserPhoto::onPhotoInfo);
    // erase() returns 0 for an event that is no longer awaited, so a repeated answer doesn't call
    // ready() again.
    if (awaited_.erase(e.m_name) && awaited_.empty()) ready();
}

void ZQVUserPhoto::ready() {
    m_waiting.end();
    // The index hasn't changed, but only now are the details there that the cell needs to show its
    // title and picture.
    onCenterPhoto(m_currentSelected);
}

void ZQVUserPhoto::onCenterPhoto(std::int32_t page) {
    // Pages count from 0. One past the end leaves the index alone, as does any page of an empty
    // album, but the counter and the text for an empty album are still brought up to date.
    if (page < std::ssize(m_PhotoPlaces)) {
        m_currentSelected = page;
        if (auto* photo = m_PhotoPlaces[static_cast<std::size_t>(page)].get()) {
            photo->show();
            tellDelete();
        }
    }
    count(true);
    engine::setText(m_empty, m_PhotoPlaces.empty() ? localizable("album.empty") : "");
}

// The third of five photos gives "3/5" after the title, with both arrows; at the fifth, 4 + 1 < 5
// fails and the next arrow goes. An empty album gives "0/0" and hides both arrows and the delete
// button.
void ZQVUserPhoto::count(bool known) {
    const std::size_t all = m_PhotoPlaces.size();
    engine::setActive(m_del, all > 0);
    engine::setActive(m_prev, m_currentSelected > 0 && all > 1);
    engine::setActive(m_next, static_cast<std::size_t>(m_currentSelected) + 1 < all);
    const std::string text =
        known ? fmt::format("{}{}/{}", localizable("album.titleAlbum"), all ? m_currentSelected + 1 : 0, all) : "";
    // The counter label comes first, then the scene's caption. With neither, the number is shown
    // nowhere.
    if (m_counter)
        m_counter->setText(text);
    else if (m_layout)
        m_layout->setCaption(text);
}

void ZQVUserPhoto::add() {
    pick([] { ZQMedia::uploadPhoto(); });
}
void ZQVUserPhoto::take() {
    pick([] { ZQMedia::takePhoto(); });
}

/// Only closes the menu: photos can't be saved yet.
void ZQVUserPhoto::save() {
    ZQVModalManager::manager()->modalHideAll();
}

// The common way of add() and take(), which differ only in the call that opens the source. That
// call comes last, when both outcomes already have a handler.
void ZQVUserPhoto::pick(void (*from)()) {
    if (!m_user || !m_user->isMe()) return;
    // Goes before the signatures: a close event sent after them would make onImageNotPicked() drop
    // them, and the new photo would reach nobody.
    ZQMedia::Close();
    eventSign(ZQMedia::eventCameraTake, &ZQVUserPhoto::onImagePicked);
    eventSign(ZQMedia::eventCameraClose, &ZQVUserPhoto::onImageNotPicked);
    ZQApplication::app()->gameCenter()->skip();
    from();
}

// A pick ends in one of the two events, so both are dropped together. Otherwise this page would
// also react to pictures picked for some other purpose.
void ZQVUserPhoto::forgetPick() {
    eventUnsign(ZQMedia::eventCameraTake, &ZQVUserPhoto::onImagePicked);
    eventUnsign(ZQMedia::eventCameraClose, &ZQVUserPhoto::onImageNotPicked);
}

void ZQVUserPhoto::onImageNotPicked(ZQEvent& e) {
    logMsg("onImageNotPicked", "green");
    forgetPick();
    // Closing without an error means that the player changed their mind, which needs no message.
    if (e.isError()) showError(ZQMedia::textOf(e.m_error));
}

void ZQVUserPhoto::onImagePicked(ZQEvent& e) {
    logMsg("onImagePicked", "green");
    forgetPick();
    const auto picture = e.m_data.share<engine::Texture>();
    if (!picture || !ProfileSaver::one().addPhoto(picture)) return;
    // There is no request to start, as ProfileSaver already has the picture. While this wait is
    // on, update() turns to the first page; onPhotoAdded() ends it.
    m_adding.begin(nullptr);
    m_adding.allowTimeout();
}

void ZQVUserPhoto::del() {
    // One deletion at a time, and none from an empty album, where the index below would point at
    // nothing.
    if (!m_user || !m_user->isMe() || m_changing.isWait() || m_PhotoPlaces.empty()) return;
    const Photo photo = m_PhotoPlaces[static_cast<std::size_t>(m_currentSelected)]->m_photo;
    auto* session = ZQApplication::app()->session();
    const auto address = session->photoUrlDel(std::to_string(photo->m_id()));
    if (!address) return;
    // The answer carries only its address, and the player may have turned the page by then. This
    // entry leads back to the photo that was meant, and keeps it alive until then.
    deleted_[*address] = photo;
    m_changing.beginOnce(
        [=, this] { session->httpSend(*address, ZQDataPtr(), zqCallback(this, &ZQVUserPhoto::onPhotoDel)); },
        [this] {
            // Loads the list again instead of deleting a second time.
            m_user->m_update[ZQMUser::dataPhotoList] = 0;  // the server knows whether it is gone
            m_user->queryAlbum();
        });
    m_changing.allowTimeout();
}

void ZQVUserPhoto::onPhotoDel(ZQEvent& e) {
    auto& exchange = *e.m_data.as<ZQHttpData>();
    // A request that went through can still carry an "error" node. Either kind of failure leaves
    // the photo in the album; an answer without data counts as success.
    const auto answer = exchange.responseData();
    if (e.isError() || (answer && answer->isName("error"))) return m_changing.fail();
    m_changing.end();
    m_user->photoDel(deleted_[exchange.url()]);  // its deletion may be asked for twice
}

void ZQSUserPhoto::OnZQSceneCreate() {
    eventSign(ZQNavigatorBase::eventNavbar, &ZQSUserPhoto::onNavbar);
    eventSign(ZQNavigatorBase::eventNavigation, &ZQSUserPhoto::onNavigation);
    const auto* user = m_context.as<ZQMUser>();
    // A scene opened without a player shows the own album.
    const bool own = !user || user->isMe();
    own ? showOptionButton() : hideOptionButton();
    const auto* bar = own ? m_layout->object().find<ZQVNavBarAlbum>() : nullptr;
    auto* album = dynamic_cast<ZQVUserPhoto*>(m_page.get());
    // Set before the base class goes on with the scene, so that the album has its delete button
    // from the first count() on. Over another's album, bar is null and the button isn't handed
    // over.
    if (bar && album) album->m_del = &bar->delButton->object();
    PlayerPageScene::OnZQSceneCreate();
}

ZQVUserPhoto* ZQSUserPhoto::album() const {
    // Navigation events reach every scene that has signed for them, so a covered album must not
    // act on a press meant for the scene above it.
    return isInView() ? dynamic_cast<ZQVUserPhoto*>(m_page.get()) : nullptr;
}

void ZQSUserPhoto::onNavbar(ZQEvent& e) {
    auto* shown = album();
    if (shown && e.m_data == "albumAdd") shown->add();
    if (shown && e.m_data == "albumDel") shown->del();
}

/// The navigator has no way for the option button.
void ZQSUserPhoto::onNavigation(ZQEvent& e) {
    if (album() && e.m_data == "option1") onNavbarOption1ButtonPress();
}

void ZQSUserPhoto::onNavbarOption1ButtonPress() {
    // Makes the action of one menu button. The scene is held weakly and the album looked up only
    // at the press, since either may be gone or covered by then. The menu is hidden first, even if
    // there is nothing left to act on.
    const auto then = [scene = engine::WeakRef(this)](void (ZQVUserPhoto::*act)()) {
        return [=] {
            ZQVModalManager::manager()->modalHide<ZQVPicker4Buttons>(true);
            auto* shown = scene ? scene->album() : nullptr;
            if (!shown) return;
            (shown->*act)();
            if (act == &ZQVUserPhoto::save) scene->m_navigator->gotoScene("ZQSNotAvailable");
        };
    };
    auto* sheet = ZQVModalManager::Button4PickerShow(then(&ZQVUserPhoto::take), then(&ZQVUserPhoto::add),
                                                     then(&ZQVUserPhoto::del), then(&ZQVUserPhoto::save));
    if (!sheet) return;
    sheet->setButton1Label(localizable("profile.profile_album_take"));
    sheet->setButton2Label(localizable("profile.profile_album_add"));
    sheet->setButton3Label(localizable("profile.profile_album_del"));
    sheet->setButton4Label(localizable("profile.profile_album_save"));
    // Deleting and saving need a photo, so the third and fourth buttons are disabled for an empty
    // album. The own list is the right one, as the option button is offered only over the own
    // album.
    const bool any = !ZQMUser::zqMe()->m_photoList().empty();
    for (const engine::Text* label : {sheet->Button3Label.get(), sheet->Button4Label.get()})
        if (auto* button = label ? label->object().findAbove<engine::Button>() : nullptr) button->setInteractable(any);
}

// Which buttons are shown decides how much room is left for the caption, so both are set here.
void ZQVNavBarAlbum::showOwn(bool own) {
    if (downloadButton) downloadButton->setInteractable(false);
    engine::setActive(optionButton, own);
    engine::setActive(infoButton, !own);
    engine::setActive(addButton, own);
    engine::setActive(delButton, own);

    // The owner's buttons push the caption aside; over others' albums it stays in the middle.
    if (!caption || !backButton || !contactsButtonSimple) return;
    constexpr float gap = 24;
    auto& place = caption->object().transform();
    // For the owner, a delete button that starts at -200 and a back button that ends at 100 give
    // the offsets 124 and -224. Over another's album, a contacts button at -120 gives -144 on the
    // right and its mirror, 144, on the left.
    const float right = (own ? delButton : contactsButtonSimple)->object().transform().offsetMin().x - gap;
    const float left = own ? backButton->object().transform().offsetMax().x + gap : -right;
    place.setOffsets({left, place.offsetMin().y}, {right, place.offsetMax().y});
}

// The text is matched in ZQSUserPhoto::onNavbar(), so both places must spell a command alike.
void ZQVNavBarAlbum::sendCommand(const char* command) {
    eventSend(ZQNavigatorBase::eventNavbar, command);
}
