#pragma once
#include "engine/Image.h"
#include "engine/Text.h"
#include "ui/ZQVObject.h"

namespace ZQ::Slot::Slots {

class ZQMSlotModel;

/// Base of all pay tables. It fills a column of counts and a column of pays for each symbol. These are the numbers of
/// the machine's description, whatever the bet.
class PayColumns : public ZQVObject {
public:
    enum class Order { Ascending, Descending };
    friend constexpr const char* names(Order) { return "ascending descending"; }
    void onCreate() override;

    using Texts = std::vector<engine::WeakRef<engine::Text>>;
    Texts m_txtCounts, m_txtPays;
    std::shared_ptr<ZQMSlotModel> m_model;

protected:
    /// Takes the model from the context. False if there is none.
    bool takeModel();
    /// Writes the counts and pays of all symbols. Those of symbol 3 go to m_txtCounts[3] and m_txtPays[3] or, if
    /// `shifted`, m_txtPays[2].
    void writePays(Order order, bool shifted);
    /// Writes the machine's own text for `key`, else the one for all machines.
    void write(engine::Text* text, const std::string& key) const;
};

/// Shows the machine's own image of a symbol, anywhere in a template.
class SymbolImage : public engine::Component {
public:
    std::int32_t symbol = 1;

protected:
    void engineStart() override;
};

}  // namespace ZQ::Slot::Slots
