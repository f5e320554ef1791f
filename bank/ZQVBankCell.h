#pragma once
#include <functional>
#include <vector>

#include "bank/ZQMBuy.h"
#include "ui/ZQVObject.h"

namespace engine {
class Button;
class Image;
class Text;
}  // namespace engine

/// An offer of the bank on its shelf. A press hands it to the shelf.
class ZQVBankCell : public ZQVObject {
public:
    using onCellPress = std::function<void(const std::shared_ptr<ZQMBuy>&)>;

    virtual void setModel(const std::shared_ptr<ZQMBuy>& offer);
    virtual void onPress();
    const std::shared_ptr<ZQMBuy>& model() const { return m_model; }

    engine::WeakRef<engine::Text> m_name, m_amount, m_prefix;
    engine::WeakRef<engine::Image> m_bonus, m_wait;
    /// Whether the template shows a chip beside amounts. Otherwise the text says what they are.
    bool m_usesIconForPts = false;
    onCellPress onCellPressDelegate;
    std::shared_ptr<ZQMBuy> m_model;

protected:
    std::string chips(std::int64_t hundredths, std::string_view pattern) const;
    /// Asks the player; only a "yes" counts as a press.
    void ask(const std::string& title, const std::string& yes, const std::string& text);
    /// Returns the deal in two lines: the gain, and below it the price.
    std::string deal(const std::string& brings, const std::string& price) const;
    /// Shows m_bonus for what can be had, m_wait for what can't yet.
    void showAvailable();
};

/// Chips for money.
class ZQVBankBuyCell : public ZQVBankCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Image> m_low, m_med, m_hi, m_profitImg, m_progressImg, m_progressSticker,
        m_progressSticker2;
    engine::WeakRef<engine::Text> m_price, m_currency, m_profit, m_progress;

protected:
    virtual std::string progressText() const { return m_model->m_progressLabel; }
    virtual bool takesProfitsPlace(const std::string& progress) const;
    virtual const char* smallPattern() const { return "### ##0"; }
};
/// Chips sold without the platform's store. The store would ask the player to confirm the purchase, so here the client
/// asks.
class ZQVBankExternalCell : public ZQVBankBuyCell {
public:
    void onPress() override;

protected:
    std::string progressText() const override;
    bool takesProfitsPlace(const std::string&) const override { return true; }
    const char* smallPattern() const override { return m_model->m_amount < 100'000 ? "##0" : "### ##0"; }
};

/// Chips for money, with more of them for the same price: as many as the offer's "discount" says, or its "bonus".
class ZQVBankBonusCell : public ZQVBankCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Text> m_price, m_currency, m_expire, m_bonusLabel, m_bonusTitle;

protected:
    virtual const char* gift() const { return "bonus"; }
};
class ZQVBankActionCell : public ZQVBankBonusCell {
protected:
    const char* gift() const override { return "discount"; }
};

/// A status for money.
class ZQVBankStatusCell : public ZQVBankCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Image> m_hi;
    engine::WeakRef<engine::Text> m_price, m_currency, m_period;
    /// How long the player still has this status, and the badge around it. Hidden without the status.
    engine::WeakRef<engine::Text> m_left;
    engine::WeakRef<engine::Image> m_leftImg;
    /// Grey while the status can't be had.
    engine::WeakRef<engine::Button> m_buy;

protected:
    virtual std::string price() const;
    virtual const char* picture() const { return "ui_shop_status_"; }
    /// The days of the status, and the chips for each of them.
    std::string brings() const;
};
class ZQVBankExternalStatusCell : public ZQVBankStatusCell {
public:
    void onPress() override;
};
/// A status for chips: the player is asked first.
class ZQVBankExchangeCell : public ZQVBankStatusCell {
public:
    void onDesc();

protected:
    std::string price() const override;
    const char* picture() const override { return "ui_shop_points_to_status_"; }
};

/// Free chips that come back after a while.
class CountdownCell : public ZQVBankCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Image> m_amountIcon;

protected:
    virtual void showState() = 0;
    /// Seconds until the offer is due.
    std::int64_t left() const;
    std::string leftText() const;

private:
    void onTimer(ZQEvent& e);
};
/// Free chips for a player who has few left.
class ZQVBankFreeCell : public CountdownCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Image> m_bonus1, m_wait1;
    engine::WeakRef<engine::Text> m_expire, m_expirePrefix, m_free;

protected:
    void showState() override;
};

/// The steps of a track that the player is on.
class TrackCell : public CountdownCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    std::vector<engine::WeakRef<engine::Image>> m_progressBacks, m_progressSteps, m_progressCurrents;
    std::vector<engine::WeakRef<engine::Text>> m_progressTexts;
};
/// The daily bonus.
class ZQVBankFreeDailyCell : public TrackCell {
protected:
    void showState() override;
};
/// The progress that purchases bring.
class ZQVBankProgressCell : public TrackCell {
public:
    void onDesc();

protected:
    void showState() override;
};

/// Free chips that the player only has to take: once, or for a video, a rating or a post on a social network.
class ZQVBankFreeBonusCell : public ZQVBankCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    engine::WeakRef<engine::Text> m_free;
    engine::WeakRef<engine::Image> m_amountIcon;

protected:
    virtual const char* state() const { return "bank.bankReady"; }
};
class ZQVBankFreeVideoCell : public ZQVBankFreeBonusCell {
protected:
    const char* state() const override { return m_model->m_available ? "bank.bankVideo" : "bank.bankNoVideos"; }
};
/// Free chips for rating the client. Its pictures tell whether there are any.
class ZQVBankRateCell : public ZQVBankFreeBonusCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;
};
class ZQVBankWallCell : public ZQVBankRateCell {
public:
    void setModel(const std::shared_ptr<ZQMBuy>& offer) override;

    /// Shown with the amount.
    engine::WeakRef<engine::Image> m_amountImg;
};
