/*
 * Registers the picker lines with the fields that their templates fill, and copies a string line's
 * m_label into its text once the line is created.
 */
#include "ui/ZQVPickerLine.h"

#include "engine/Class.h"
#include "engine/ScrollView.h"
#include "engine/Text.h"

static const auto lineBase = engine::Class<ZQVPickerLineBase>("ZQVPickerLineBase")
                                 .base<ZQVObject>()
                                 .inSomeTemplate("m_scroll", &ZQVPickerLineBase::m_scroll)
                                 .field("m_width", &ZQVPickerLineBase::m_width);
static const auto line = engine::Class<ZQVPickerLineString>("ZQVPickerLineString")
                             .base<ZQVPickerLineBase>()
                             .field("m_label", &ZQVPickerLineString::m_label)
                             .field("m_value", &ZQVPickerLineString::m_value)
                             .inSomeTemplate("LabelText", &ZQVPickerLineString::LabelText);

void ZQVPickerLineString::onCreate() {
    // A copy made at this one moment: assigning m_label afterwards doesn't change the shown text
    // by itself.
    if (LabelText) LabelText->setText(m_label);
}
