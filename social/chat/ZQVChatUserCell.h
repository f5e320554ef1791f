#pragma once
#include "social/profiles/ZQVUser.h"

/// Somebody in the list beside a conversation.
class ZQVChatUserCell : public ZQVUserCell {};

/// Its place in the list, which shrinks when the player goes.
class ZQVChatUserCellHolder : public ZQVScrollCellHolder {
public:
    void onSetItem(const engine::Value& item) override;
    void DestroyAnimated();

    ZQVUser::OnUserButtonShortPressDelegate onShortCellTouch, onLongCellTouch;
    /// The game whose rating is shown.
    std::int32_t m_gameId = 0;

protected:
    void engineEnabled() override;

private:
    engine::Routine shrink();
    bool going_ = false;
};
