#pragma once
#include <string>

#include "ui/ZQVObject.h"

namespace ZQ::Match3 {

class Match3Model;
class ZQVMatch3Field;
class ZQVMatch3Sounds;

/// The window around a board, as the views in it see it. They receive it as their `m_context`.
class Match3Window : public ZQVObject {
public:
    virtual Match3Model* model() const = 0;
    ZQVMatch3Field* field() const { return m_field; }
    ZQVMatch3Sounds* sounds() const { return m_sounds; }

    /// Returns the number rounded down, with separated thousands. Zero gives an empty text, or "0" with `showNull`.
    static std::string points(double value, bool showNull = false);
    /// Whether the player may use this booster here, if they have one.
    virtual bool isBoosterOpen(std::int32_t id) const { return true; }
    /// Returns "1.5" or "1200".
    static std::string moneyPlain(double value);
    /// Returns "1.2K" or "2.5M".
    virtual std::string moneyShort(double value) const;

    engine::WeakRef<ZQVMatch3Field> m_field;
    engine::WeakRef<ZQVMatch3Sounds> m_sounds;
};

}  // namespace ZQ::Match3
