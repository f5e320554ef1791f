/*
 * Fills the pay table's texts with the money that each kind of match is worth at the model's
 * present price.
 */
#include "match3/ZQVMatch3PayTable.h"

#include "engine/Class.h"
#include "engine/Text.h"
#include "match3/Match3Model.h"
#include "match3/Match3Window.h"

namespace ZQ::Match3 {

static const auto declaration = engine::Class<ZQVMatch3PayTable>("ZQ::Match3::ZQVMatch3PayTable")
                                    .base<ZQVObject>()
                                    .field("m_combs", &ZQVMatch3PayTable::m_combs);

void ZQVMatch3PayTable::initScores(const Match3Window& window) {
    const Match3Model& model = *window.model();
    // Text i shows SCORES[i + 1]: the score at index 0 has no text here, and SCORES needs at least
    // one entry more than m_combs.
    for (std::size_t i = 0; i < m_combs.size(); ++i)
        if (m_combs[i]) m_combs[i]->setText(window.moneyPlain(model.m_price * model.rules().SCORES[i + 1]));
}

}  // namespace ZQ::Match3
