#pragma once
#include "core/Names.h"
#include "social/chat/ChatTabs.h"

/// The player's contacts beside what a scene shows, where the screen has room for both.
class ZQVProfileRightPanel : public ChatTabs {
public:
    void onAwake() override;
    /// Opens the conversation with this player; null: as ZQVContacts::contactOpen() chooses.
    void open(const std::shared_ptr<ZQMUser>& user);
    void close();

protected:
    /// Keeps its share of a large window's width.
    void engineUpdate() override;

private:
    float usualWidth_ = 0;  // that of its template
};
