#pragma once
#include "ui/ZQVObject.h"

namespace engine {
class ScrollView;
class Text;
}  // namespace engine

/// A line on a picker's template.
class ZQVPickerLineBase : public ZQVObject {
public:
    void onAwake() override { create(); }

    engine::WeakRef<engine::ScrollView> m_scroll;
    std::int32_t m_width = 0;
};

/// Shows a text that its template has.
class ZQVPickerLineString : public ZQVPickerLineBase {
public:
    void onCreate() override;

    std::string m_label, m_value;
    engine::WeakRef<engine::Text> LabelText;
};
