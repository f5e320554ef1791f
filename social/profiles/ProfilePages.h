#pragma once
#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVModal.h"
#include "ui/ZQVSceneBase.h"

class PlayerPage;
class ZQVBaseProfile;
class ZQVProfileRightPanel;

/// Six pages about a player. ZQVBaseProfile has three of them; the others are made when they are first opened.
class ProfilePages : public ZQVObject {
public:
    /// Shows this player in place of the one before.
    void start(std::shared_ptr<ZQMUser> user);
    /// Called when the pages come into view.
    void open();
    void profileTabPress();
    void statTabPress();
    void historyTabPress();
    /// Whether the player has written something that would be lost with the pages.
    bool isWritten() const;
    void giftTabPress() { showThings(giftPlace, giftPrefab, giftSelection); }
    void awardTabPress() { showThings(awardPlace, awardPrefab, awardSelection); }
    void photoTabPress() { showThings(photoPlace, photoPrefab, photoSelection); }

    engine::WeakRef<engine::Object> profilePlace, giftPlace, awardPlace, photoPlace;
    engine::WeakRef<engine::Object> profileSelection, giftSelection, awardSelection, photoSelection, statSelection,
        historySelection;
    engine::Template<ZQVBaseProfile> profilePrefab;
    engine::Template<PlayerPage> giftPrefab, awardPrefab, photoPrefab;

private:
    void show(const engine::Object* place, const engine::Object* selection);
    void showThings(engine::Object* place, const engine::Template<PlayerPage>& prefab, const engine::Object* selection);

    std::shared_ptr<ZQMUser> m_user;
    engine::WeakRef<ZQVBaseProfile> m_content;
};

/// A player's pages as a scene.
class ZQSUserInfo : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override;
    void OnZQSceneOpen() override;
    void onScreen(float width, float height) override { showContacts(); }

    engine::WeakRef<ProfilePages> m_pages;
    /// The contacts beside the pages, on pads.
    engine::WeakRef<ZQVProfileRightPanel> m_contacts;

protected:
    void begin(const std::shared_ptr<ZQMUser>& user);

private:
    void showContacts();
    void onContact(ZQEvent&) { showContacts(); }
    void onUser(ZQEvent& e);
};

/// The own player's pages. The bars' buttons for the profile do nothing here.
class ZQSProfile : public ZQSUserInfo {
public:
    void OnZQSceneCreate() override;
    void onNavbarProfileButtonPress() override {}
    void onToolbarProfileButtonPress() override {}
};

/// A player's pages over a table or a list. The caller that shows the modal then calls startProfile().
class ZQVModalUserInfo : public ZQVModal {
public:
    void startProfile(ZQMUser& user);
    void onClosePress();
    void onBesidePress();
    void onHardBackButtonPress() override { onClosePress(); }

    engine::WeakRef<ProfilePages> m_pages;
    engine::WeakRef<engine::Text> m_title;

protected:
    virtual std::string title(const ZQMUser& user) const;

private:
    void onUser(ZQEvent& e);
};

class ZQVModalProfile : public ZQVModalUserInfo {
protected:
    std::string title(const ZQMUser& user) const override;
};
