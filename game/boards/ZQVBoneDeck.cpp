/*
 * Shows the bones left in the model as a heap. Whatever happens to the deck ends in setImage,
 * which derives the picture from the model's count alone. Drawn and returning bones wait for
 * m_delay first, so setDelay affects only the calls that come after it.
 */
#include "game/boards/ZQVBoneDeck.h"

#include "engine/Class.h"
#include "game/boards/ZQMBoneDeck.h"
#include "game/boards/ZQVBoneSpriteStorage.h"
#include "game/table/ZQVGame.h"

static const auto declaration =
    engine::Class<ZQVBoneDeck>("ZQ::Game::Common::Bone::ZQVBoneDeck").base<ZQVBoneCollection>();

namespace ZQ::Game::Common::Bone {

namespace {
/// The state and the layer that are shown for at least `bones` bones.
constexpr struct {
    // The thresholds must fall from row to row, because setImage takes the first row that fits.
    // With 5 bones left, 11 and 6 are too many and the row of 4 is taken.
    std::int32_t bones;
    const char *state, *skin;
} heaps[] = {{11, "widow", "Widow"},  {6, "widow5", "Widow5"}, {4, "widow4", "Widow4"}, {3, "widow3", "Widow3"},
             {2, "widow2", "Widow2"}, {1, "widow1", "Widow1"}, {0, "empty", nullptr}};
}  // namespace

ZQVBoneDeck* ZQVBoneDeck::deck(const std::shared_ptr<ZQMBoneDeck>& model, ZQVGame& game, const std::string& name) {
    auto* deck = ZQVBoneSpriteStorage::current()->DeckPrefab.object()->clone()->get<ZQVBoneDeck>();
    deck->attachToTable(spot(game, name), game, model);
    // Needs the model that attachToTable has just stored; without one, setImage does nothing.
    deck->setImage();
    return deck;
}

void ZQVBoneDeck::onStart() {
    ZQVBoneCollection::onStart();
    for (const auto& heap : heaps) {
        stateAdd(heap.state);
        if (!heap.skin) continue;
        skinFind(heap.state, heap.skin);
        skinAdd(heap.state, std::string(heap.state));
    }
    // Chooses the state again now that the states of all rows have been added.
    setImage();
}

void ZQVBoneDeck::setImage() {
    if (!m_model) return;
    const std::int32_t left = m_model->boneCount();
    for (std::size_t i = 0; i < m_boneViews.size(); ++i)
        if (m_boneViews[i]) m_boneViews[i]->object().setActive(static_cast<std::int32_t>(i) < left);
    // Relies on a count that isn't negative: the row for 0 then matches at the latest.
    stateChange(
        std::find_if(std::begin(heaps), std::end(heaps), [&](const auto& heap) { return left >= heap.bones; })->state);
}

void ZQVBoneDeck::onReturnBone(const ZQMBonePtr& bone) {
    if (bone->m_view) bone->m_view->destroy();
    // A hand's restore creates a view only for a bone without one, so the link mustn't stay.
    bone->m_view = nullptr;
    setImage();
}

void ZQVBoneDeck::onDrawBone(const ZQMBonePtr& bone) {
    ZQVBone* view = make(bone);
    // The view exists at once, but the heap shrinks only after the delay. The view may be gone by
    // then, hence the weak reference.
    later(m_delay, [this, drawn = engine::WeakRef<ZQVBone>(view)] {
        if (drawn) drawn->bringToFront();
        setImage();
    });
}

void ZQVBoneDeck::placeBone(IZQVBone* bone, std::int32_t) {
    later(m_delay, [this, placed = engine::WeakRef<ZQVBone>(dynamic_cast<ZQVBone*>(bone))] {
        if (placed) {
            placed->highlightedRed(false);
            placed->highlightedBlue(false);
            placed->highlightedGreen(false);
            swallow(*placed);
        }
        setImage();
    });
}

void ZQVBoneDeck::clean() {
    // Clears the listed views only; the heap's picture has to be matched to the model separately.
    ZQVBoneCollection::clean();
    setImage();
}

void ZQVBoneDeck::destroy() {
    if (m_owner) m_owner->removeChild(this);
}

}  // namespace ZQ::Game::Common::Bone
