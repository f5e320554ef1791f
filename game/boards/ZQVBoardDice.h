#pragma once
#include "engine/Template.h"
#include "game/table/ZQVGameObject.h"

class ZQVSpriteAnim;
namespace engine {
class Image;
}

namespace ZQ::Game::Common::Board {

/// A die: one of its six faces, or the animation of it rolling. It raises ZQ_EVENT_ROLL_DICE_START when it begins to
/// roll and ZQ_EVENT_ROLL_DICE_STOP when it lies still, both with the die's id.
class ZQVBoardDice : public ZQVGameObject {
public:
    /// Creates the die, which fills `parent`. `position` is kept for the game.
    static ZQVBoardDice* dice(const engine::Template<ZQVBoardDice>& prefab, engine::Object& parent, ZQVObject* owner,
                              engine::Object* position, std::int32_t id);

    void onAwake() override;
    void onStart() override;
    virtual void onDestroy() {}
    /// Shows the face at once.
    void rollTo(std::int32_t number);
    void animationRollTo(std::int32_t number);
    void animationDidFinish(ZQVSpriteAnim& animation);
    void Hide();
    bool isRoll() const;
    void destroy();

    std::int32_t m_id = 0, m_value = 0;
    engine::WeakRef<ZQVSpriteAnim> m_anim;
    engine::WeakRef<engine::Image> m_anim_Image;
    engine::WeakRef<ZQVObject> m_owner;
    engine::WeakRef<engine::Object> m_field;
};

}  // namespace ZQ::Game::Common::Board

using ZQ::Game::Common::Board::ZQVBoardDice;
