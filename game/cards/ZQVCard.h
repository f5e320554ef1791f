#pragma once
#include "engine/Template.h"
#include "game/cards/ZQMCard.h"
#include "game/table/PieceView.h"

namespace engine {
class Image;
}

namespace ZQ::Game::Common::Card {

class ZQVCardCollection;

/// A card on the table: its back, or the face of its model's number.
class ZQVCard : public PieceView {
public:
    using Prefab = engine::Template<ZQVCard>;

    /// Creates a card at the table, face down.
    static ZQVCard* card(const Prefab& prefab, ZQVGame& game);
    static ZQVCard* card(const Prefab& prefab, ZQVGame& game, const ZQMCardPtr& model);

    void onStart() override;
    /// Whether the card shows its back.
    bool disclosed() const { return m_disclosed; }
    void disclosed(bool back);
    // Show and hide frames around the card, one at a time.
    void highlighted(bool on) { frame(m_highlighted, on, Shine); }
    void highlightedY(bool on) { frame(m_highlightedY, on, ShineY); }
    void highlightedW(bool on) { frame(m_highlightedW, on, ShineW); }
    void shadowed(bool on);
    /// Shows the face of the card with that number; 0 shows the back.
    void setCard(std::int32_t index);
    // Other names for the figures' sprites, in place of "a", "k", "q" and "j".
    void setAcePrefix(const std::string& name) { figures_[3] = name; }
    void setKingPrefix(const std::string& name) { figures_[2] = name; }
    void setQueenPrefix(const std::string& name) { figures_[1] = name; }
    void setJackPrefix(const std::string& name) { figures_[0] = name; }
    /// Turns the marks in the corners upside down.
    void setInverted(bool inverted);
    /// Show only a frame, for a free place.
    void setYellow();
    void setWhite();
    /// Moves the card from one pile's view to another's. Both may be null.
    void move(ZQVCardCollection* from, ZQVCardCollection* to, std::int32_t position, float delay);
    std::shared_ptr<ZQMActiveObject> piece() const override { return m_model; }
    std::shared_ptr<ZQMGameObject> pile() const override;
    void unlink() override;

    engine::WeakRef<engine::Image> Shine, ShineY, ShineW, Shade, Center, Name1, Name2, Name1Inverted, Name2Inverted,
        Suit1, Suit2, Suit1Inverted, Suit2Inverted, Art, ArtColor, Disable;
    engine::WeakRef<engine::Object> MainView;
    bool inverted = false;
    bool m_highlighted = false, m_highlightedY = false, m_highlightedW = false, m_shadowed = false, m_disclosed = false;
    ZQMCardPtr m_model;
    /// "joker" draws the black sixes as jokers.
    static inline std::string g_prefix;

private:
    void frame(bool& state, bool on, engine::Image* shown);
    void showMarks(bool face);
    void onlyFrame();

    std::string figures_[4] = {"j", "q", "k", "a"};
};

}  // namespace ZQ::Game::Common::Card

using ZQ::Game::Common::Card::ZQVCard;
