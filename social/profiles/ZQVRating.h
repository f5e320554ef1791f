#pragma once
#include <array>

#include "ui/ZQVObject.h"

namespace engine {
class Text;
}

/// How good a player is: up to three silver or three gold marks, or the number of the level where the template has a
/// badge for it.
class ZQVRating : public ZQVObject {
public:
    /// `n` stands for the marks: 0 for none, 1 to 3 for silver ones, 4 to 6 for one to three gold ones. A level of -1
    /// means none.
    virtual void setRating(std::int32_t n, double rate, std::int32_t level);

    engine::WeakRef<engine::Object> m_noRate, m_silverRate1, m_silverRate2, m_silverRate3, m_goldRate1, m_goldRate2,
        m_goldRate3, m_level;
    engine::WeakRef<engine::Text> m_levelLabel;

protected:
    /// The marks by `n`.
    std::array<engine::Object*, 7> marks() const;
};

/// Shows a single mark for `n`, never several, with the rate in it if the mark has a text.
class ZQVRating2 : public ZQVRating {
public:
    void setRating(std::int32_t n, double rate, std::int32_t level) override;
};
