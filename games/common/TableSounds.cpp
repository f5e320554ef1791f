/*
 * Stores the player's sound switch in a file, fades the sound source out, and keeps the toggle in
 * step with the stored value. The file is the link between the two classes: TableSounds writes "1"
 * or "0", and TableSoundSwitch reads it on creation and at each switch event.
 */
#include "games/common/TableSounds.h"

#include "core/ZQEvent.h"
#include "engine/Class.h"
#include "engine/Toggle.h"
#include "services/ZQFile.h"
#include "ui/ISounds.h"

static const auto declaration = engine::Class<TableSoundSwitch>("TableSoundSwitch").base<ZQVObject>();

void TableSounds::switchOn(bool on) {
    m_isOn = on;
    ZQFileString kept;
    kept.contentStringSet(on ? "1" : "0");
    kept.save(file_);
}

void TableSounds::soundStop(float timeDecrease) {
    if (timeDecrease == 0) return m_audioSource->stop();
    m_timeDecrease = timeDecrease;
    callRepeatedly(&TableSounds::soundStopping, 0, 0.04f);
}

void TableSounds::soundStopping() {
    // A value of 1 gives the factor 0.95 and 0.5 gives 0.9. It must be below 1.5, where the factor
    // reaches 1 and the volume would no longer fall.
    m_audioSource->setVolume(m_audioSource->volume * ((m_timeDecrease - 1) * 0.1f + 0.95f));
    if (m_audioSource->volume >= 0.15f) return;
    m_audioSource->stop();
    cancelCalls(&TableSounds::soundStopping);
}

void TableSoundSwitch::onCreate() {
    ZQEvent entered;
    onSwitch(entered);
    eventSign(ISounds::eventSwitch, &TableSoundSwitch::onSwitch);
}

void TableSoundSwitch::onSwitch(ZQEvent&) {
    ZQFileString kept;
    // If nothing can be loaded, the toggle isn't touched.
    if (kept.load(object().findAbove<TableSounds>()->file())) get<engine::Toggle>()->setOn(kept.contentString() == "1");
}
