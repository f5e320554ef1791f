#pragma once
#include "social/profiles/ZQVUser.h"

/// A user in the list beside a conversation.
class ZQVChatUserCell : public ZQVUserCell {};

/// The user's place in the list, which shrinks when they leave.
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
