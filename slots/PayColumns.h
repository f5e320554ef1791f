#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotModel;

/// What all pay tables share: for each symbol a column of counts and one of what they pay, as the machine's description
/// has them, whatever the stake.
class PayColumns : public ZQVObject {
public:
    enum class Order { Ascending, Descending };
    friend constexpr const char* names(Order) { return "ascending descending"; }

    using Texts = std::vector<engine::WeakRef<engine::Text>>;
    Texts m_txtCounts, m_txtPays;
    std::shared_ptr<ZQMSlotModel> m_model;

protected:
    /// False without a machine.
    bool takeModel();
    /// The counts of symbol 3 stand in m_txtCounts[3], its pays in m_txtPays[3] or, `shifted`, in m_txtPays[2].
    void writePays(Order order, bool shifted);
    /// The machine's own words, or those of all machines.
    void write(engine::Text* text, const std::string& key) const;
};

/// The machine's own picture of a symbol, wherever a template needs one.
class SymbolImage : public engine::Component {
public:
    std::int32_t symbol = 1;

protected:
    void engineStart() override;
};

}  // namespace ZQ::Slot::Slots
