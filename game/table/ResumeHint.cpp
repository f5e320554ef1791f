/*
 * Shows a note about a waiting game above the scenes and decides on each update whether it may
 * stay. showFor creates it and remembers the scene in view, and write fills in the text.
 * engineUpdate then ends it after a logout or a change to an unsuitable scene, and otherwise fits
 * it to that scene.
 */
#include "game/table/ResumeHint.h"

#include "app/ZQApplication.h"
#include "app/ZQVRoot.h"
#include "core/FilledText.h"
#include "engine/Class.h"
#include "engine/Text.h"
#include "screens/ZQSCategory.h"
#include "screens/ZQSFatal.h"
#include "session/ZQSession.h"
#include "social/chat/MessageToast.h"
#include "ui/ScaledFill.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVLayout.h"
#include "ui/ZQVSceneBase.h"

static const auto declaration = engine::Class<ResumeHint>("ResumeHint")
                                    .base<ZQVObject>()
                                    .field("m_body", &ResumeHint::m_body)
                                    .field("m_text", &ResumeHint::m_text)
                                    .operation("end", &ResumeHint::end);

static ZQVSceneBase* sceneInView() {
    auto* navigator = ZQNavigatorBase::navigator();
    return navigator ? navigator->LastSceneInStack() : nullptr;
}

void ResumeHint::showFor(const std::string& handle) {
    static const engine::Template<ResumeHint> sheet("ResumeHint");
    // The text depends on the balance, which is unknown after a logout.
    if (!ZQApplication::app()->session()->isLogon()) return;
    const auto* root = ZQVRoot::current();
    auto* note = root ? sheet->instantiate<ResumeHint>(root->MainWindow) : nullptr;
    if (!note) return;
    note->m_handle = handle;
    // Must be set before the first update, which would otherwise end the note over any scene but a
    // ZQSCategory.
    note->m_over = sceneInView();
    note->write();
}

void ResumeHint::write() {
    // Remembered so that engineUpdate writes the text again only when this changes.
    m_isFare = ZQSCategory::isFare();
    m_text->setText(filledText(
        m_isFare ? "game.waits" : "game.waits_for_chips",
        {{"#name#", localizable("games." + m_handle)}, {"#chips#", std::to_string(ZQSCategory::fare / 100)}}));
}

void ResumeHint::engineUpdate() {
    auto* scene = sceneInView();
    if (auto* sentOut = dynamic_cast<ZQSFatal*>(scene)) {
        // The text is handed over before the note ends, so the message lives on in that scene.
        sentOut->tellWhatWaits(m_text->text());
        return end();
    }
    const bool stays = scene == m_over || dynamic_cast<ZQSCategory*>(scene);
    if (!stays || !ZQApplication::app()->session()->isLogon()) return end();
    // A ZQSCategory replaces the scene that the note began over, so going back to the earlier one
    // ends it.
    m_over = scene;
    fillScaled(transform(), scene->m_layout->transform().scale().x);
    if (m_isFare != ZQSCategory::isFare()) write();
    // Only the body is switched off, so the note can bring it back once no toast covers it.
    m_body->setActive(!MessageToast::covers(m_body->transform()));
}

void ResumeHint::engineResized() {
    const bool isTall = transform().height() > transform().width();
    // On a tall screen the offsets become (24, -252) and (-24, -148), otherwise (312, -132) and
    // (-312, -12). A square counts as wide.
    const float beside = isTall ? 24 : 312, above = isTall ? 148 : 12, height = isTall ? 104 : 120;
    m_body->transform().setOffsets({beside, -above - height}, {-beside, -above});
}
