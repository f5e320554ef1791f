#pragma once
#include <set>

#include "engine/Template.h"
#include "screens/ZQVNavBarLobby.h"
#include "social/profiles/PlayerPage.h"
#include "ui/Waiting.h"
#include "ui/ZQVImage.h"

class ZQVPager;
namespace ZQ::Models {
class ZQMUserPhoto;
}

/// A photo with its title.
class ZQVAlbumPhoto : public ZQVSimpleImage {
public:
    void setLabel(const std::string& text);

    engine::WeakRef<engine::Text> m_label;
};

/// A photo of an album. Its picture is fetched when it is first shown.
class ZQVUserPhotoCell : public ZQVAlbumPhoto {
public:
    void show();

    std::shared_ptr<ZQ::Models::ZQMUserPhoto> m_photo;
};

/// A player's album, a photo a page. The own player adds photos and throws some away.
class ZQVUserPhoto : public PlayerPage {
public:
    void setUser(std::shared_ptr<ZQMUser> user, ZQVLayout* layout) override;
    /// Called when the player has turned to this page.
    void onCenterPhoto(std::int32_t page);
    // Add a photo: add() from the gallery, take() from the camera.
    void add();
    void take();
    void save();
    void del();

    engine::WeakRef<engine::Object> UserPhotoCellPlace;
    engine::WeakRef<ZQVPager> m_pager;
    /// The photo's number. Without this label it stands in the scene's caption.
    engine::WeakRef<engine::Text> m_counter;
    engine::WeakRef<engine::Text> m_empty;
    /// Buttons to the photos before and after this one, for players without a touch screen.
    engine::WeakRef<engine::Object> m_prev, m_next;
    /// m_own holds what only the album's owner sees. m_del is the button that throws a photo away.
    engine::WeakRef<engine::Object> m_own, m_del;
    engine::Template<ZQVUserPhotoCell> cellPrefab;

protected:
    /// Requests the photo in view again if its download has failed.
    void engineEnabled() override {
        if (!m_PhotoPlaces.empty()) onCenterPhoto(m_currentSelected);
    }

private:
    using Photo = std::shared_ptr<ZQ::Models::ZQMUserPhoto>;

    void pick(void (*from)());
    void update();
    void tellDelete();
    void ready();
    /// Shows the photo's number, and nothing as long as the size of the album isn't known.
    void count(bool known);
    void onPhotoList(ZQEvent& e);
    void onAlbum(ZQEvent& e) { update(); }
    void onPhotoInfo(ZQEvent& e);
    void onImagePicked(ZQEvent& e);
    void onImageNotPicked(ZQEvent& e);
    void forgetPick();
    void onPhotoAdded(ZQEvent& e) { m_adding.end(); }
    void onPhotoDel(ZQEvent& e);

    std::shared_ptr<ZQMUser> m_user;
    engine::WeakRef<ZQVLayout> m_layout;
    std::vector<engine::WeakRef<ZQVUserPhotoCell>> m_PhotoPlaces;
    std::int32_t m_currentSelected = 0;
    /// The events of details that have not come yet.
    std::set<std::string> awaited_;
    std::map<std::string, Photo> deleted_;  // by the addresses that delete them: some answer late
    Waiting m_waiting{*this}, m_adding{*this}, m_changing{*this};
};

/// The album over the whole screen; its bar adds and deletes, and has a menu with all that its owner can do.
class ZQSUserPhoto : public PlayerPageScene {
public:
    void OnZQSceneCreate() override;
    void onNavbarOption1ButtonPress() override;
    void onNavbar(ZQEvent& e);

private:
    /// The album; null while another scene covers it.
    ZQVUserPhoto* album() const;
    void onNavigation(ZQEvent& e);
};

class ZQVNavBarAlbum : public ZQVNavBarLobby {
public:
    void hideOptionButton() override { showOwn(false); }
    void showOptionButton() override { showOwn(true); }
    void onAddButtonPress() { sendCommand("albumAdd"); }
    void onDelButtonPress() { sendCommand("albumDel"); }
    void onDownloadButtonPress() { sendCommand("albumDownload"); }
    void onLeftButtonPress() { sendCommand("albumLeft"); }
    void onRightButtonPress() { sendCommand("albumRight"); }

    engine::WeakRef<engine::Button> addButton, delButton;
    /// Always disabled: photos can't be saved yet.
    engine::WeakRef<engine::Button> downloadButton;

private:
    void showOwn(bool own);
    void sendCommand(const char* command);
};
