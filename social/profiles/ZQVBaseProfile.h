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

/// Who a player is: data, statistics and history, each on a page. Its holder sets the user, creates it, and opens it
/// whenever it comes into view.
class ZQVBaseProfile : public ZQVObject {
public:
    virtual void open() { showCounts(); }
    void profileTabPress();
    void statTabPress();
    void historyTabPress();

    // To somebody's things: in a modal to its other pages, else to scenes of their own.
    void onGiftTouch();
    void onAwardTouch();
    void onAlbumTouch();

    std::shared_ptr<ZQMUser> m_user;
    engine::WeakRef<engine::Object> profileTab, statTab, historyTab;
    engine::WeakRef<ZQVAvatar> m_avatar;
    /// Where the player is. A template with two has the other for that, and the first for the country that he named.
    engine::WeakRef<ZQVFlag> m_flag, m_localFlag;
    engine::WeakRef<ZQVProject> m_project;
    engine::WeakRef<engine::Image> statusImage, genderIcon;
    engine::WeakRef<ZQVProgerss> LevelLabelProgress;
    engine::WeakRef<engine::Text> nickLabel, statusLabel, ratingLabel, registerDateLabel;
    /// The level in parts.
    engine::WeakRef<engine::Text> LevelLabelCurrent, LevelLabelNext, LevelLabelDesc;
    /// The day alone: the template says what it is.
    bool registerDateShort = false;
    /// How many there are.
    engine::WeakRef<engine::Text> albumButtonLabel, giftButtonLabel, awardButtonLabel;
    /// The same, and of what.
    engine::WeakRef<engine::Text> giftButtonLabelExt, awardButtonLabelExt;

protected:
    /// The layout of the scene it stands in; none in a modal.
    ZQVLayout* layout() const;
    /// Tells it once, and does not leave the player before a profile without data.
    void fail(std::int64_t error);
    void showMarks();
    void showAvatar();
    static engine::SpritePtr genderSprite(std::int32_t id);
    /// As players like to have it: without the signs that games add.
    std::string nick() const;
    /// "May 7 1990", or that it isn't given; what is no date stays as it is.
    static std::string birthday(const std::string& date);
    static bool isDay(std::string_view date);
    // What every profile begins with, and what it asks for beside its main data.
    void listen();
    void ask();

    /// For the data without which there is nothing to show.
    Waiting m_waiting{*this};

private:
    bool told_ = false;
    /// Of the modal it stands in; none in a scene.
    ProfilePages* pages() const;
    void showCounts();
    void onUserShort(ZQEvent& e);
    void onKeepsakes(ZQEvent&) { showCounts(); }
    void onAvatarDownload(ZQEvent& e);
};
