#pragma once
#include "core/Names.h"
#include "engine/Sprite.h"
#include "ui/Waiting.h"
#include "ui/ZQVObject.h"

class ProfilePages;
class ZQVAvatar;
class ZQVFlag;
class ZQVProgerss;
class ZQVProject;
namespace engine {
class Image;
class Text;
}  // namespace engine

/// A player's data, statistics and history, each on a page. The holder sets m_user, calls create(), and calls open()
/// whenever the profile comes into view.
class ZQVBaseProfile : public ZQVObject {
public:
    virtual void open() { showCounts(); }
    void profileTabPress();
    void statTabPress();
    void historyTabPress();

    // Open the player's gifts, awards and photos: in a modal as its other pages, else as scenes of their own.
    void onGiftTouch();
    void onAwardTouch();
    void onAlbumTouch();

    std::shared_ptr<ZQMUser> m_user;
    engine::WeakRef<engine::Object> profileTab, statTab, historyTab;
    engine::WeakRef<ZQVAvatar> m_avatar;
    /// m_flag shows the country where the player is. In a template with both, m_localFlag does that, and m_flag shows
    /// the country that the player has named.
    engine::WeakRef<ZQVFlag> m_flag, m_localFlag;
    engine::WeakRef<ZQVProject> m_project;
    engine::WeakRef<engine::Image> statusImage, genderIcon;
    engine::WeakRef<ZQVProgerss> LevelLabelProgress;
    engine::WeakRef<engine::Text> nickLabel, statusLabel, ratingLabel, registerDateLabel;
    /// The level in parts: the current one, the next one, and their caption.
    engine::WeakRef<engine::Text> LevelLabelCurrent, LevelLabelNext, LevelLabelDesc;
    /// Whether registerDateLabel shows only the day, because the template has a caption for it.
    bool registerDateShort = false;
    /// The numbers of photos, gifts and awards.
    engine::WeakRef<engine::Text> albumButtonLabel, giftButtonLabel, awardButtonLabel;
    /// The same numbers, with their captions.
    engine::WeakRef<engine::Text> giftButtonLabelExt, awardButtonLabelExt;

protected:
    /// The layout of the scene that holds the profile; null in a modal.
    ZQVLayout* layout() const;
    /// Shows the error once. If the profile has no data yet, going back will skip its scene.
    void fail(std::int64_t error);
    void showMarks();
    void showAvatar();
    static engine::SpritePtr genderSprite(std::int32_t id);
    /// The nick without the signs that games add.
    std::string nick() const;
    /// "May 7 1990", or that it isn't given; what is no date stays as it is.
    static std::string birthday(const std::string& date);
    static bool isDay(std::string_view date);
    // listen() subscribes to what a profile shows; ask() requests what it needs beside its main data.
    void listen();
    void ask();

    /// For the data without which there is nothing to show.
    Waiting m_waiting{*this};

private:
    bool told_ = false;
    /// The pages of the modal that holds the profile; null in a scene.
    ProfilePages* pages() const;
    void showCounts();
    void onUserShort(ZQEvent& e);
    void onKeepsakes(ZQEvent&) { showCounts(); }
    void onAvatarDownload(ZQEvent& e);
};
