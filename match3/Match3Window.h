#pragma once
#include <string>

#include "ui/ZQVObject.h"

namespace ZQ::Match3 {

class Match3Model;
class ZQVMatch3Field;
class ZQVMatch3Sounds;

/// The window around a board, as the views in it see it. They are made with it as their context.
class Match3Window : public ZQVObject {
public:
    virtual Match3Model* model() const = 0;
    ZQVMatch3Field* field() const { return m_field; }
    ZQVMatch3Sounds* sounds() const { return m_sounds; }

    /// Whole, with its thousands apart: never more than there is. Nothing for 0 unless it is asked for.
    static std::string points(double value, bool showNull = false);
    /// Whether the player's bet lets him use a booster that he has.
    virtual bool isBoosterOpen(std::int32_t id) const { return true; }
    /// 1.5 and 1200.
    static std::string moneyPlain(double value);
    /// 1.2K and 2.5M.
    virtual std::string moneyShort(double value) const;

    engine::WeakRef<ZQVMatch3Field> m_field;
    engine::WeakRef<ZQVMatch3Sounds> m_sounds;
};

}  // namespace ZQ::Match3
