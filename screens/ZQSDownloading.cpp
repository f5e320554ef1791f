/*
 * Registers two download scenes with the engine and draws how far a download is. Both start with
 * an empty percentage and hidden indicators, and their updates then move them on. The base scene
 * polls the asset storage and switches from the loading bar to the unpacking sign, while the web
 * scene reads m_progress at intervals and leaves for ZQSFatal when it holds an empty string.
 */
#include "screens/ZQSDownloading.h"

#include "app/ZQApplication.h"
#include "core/ZQCommon.h"
#include "core/ZQError.h"
#include "engine/Class.h"
#include "services/ZQAssetStorage.h"
#include "ui/Labels.h"
#include "ui/ZQNavigatorBase.h"
#include "ui/ZQVImage.h"

static const auto declaration = engine::Class<ZQSDownloading>("ZQSDownloading")
                                    .base<ZQVSceneBase>()
                                    .field("errorText", &ZQSDownloading::errorText)
                                    .field("percentText", &ZQSDownloading::percentText)
                                    .field("m_progressLoading", &ZQSDownloading::m_progressLoading)
                                    .field("m_progressUnpacking", &ZQSDownloading::m_progressUnpacking);
static const auto web = engine::Class<ZQSDownloadingWeb>("ZQSDownloadingWeb").base<ZQSDownloading>();

void ZQSDownloading::OnZQSceneCreate() {
    hideBackButton();
    setCaption(localizable("enter.titleDownloading"));
    setTexts({{errorText, "enter.downloading"}});
    percentText->setText("");
    m_progressLoading->object().setActive(false);
    m_progressUnpacking->setActive(false);
}

// A percentage of "42" fills the bar to 0.42 and writes "42%".
void ZQSDownloading::showLoading(const std::string& percent) {
    m_progressLoading->object().setActive(true);
    m_progressLoading->setProgress(static_cast<float>(ZQCommon::stringToDouble(percent) / 100));
    m_progressUnpacking->setActive(false);
    percentText->setText(percent + "%");
}

void ZQSDownloading::engineUpdate() {
    const auto& percent = ZQApplication::app()->assets()->progress();
    // The comparison is between strings, so exactly "100" ends the loading state. No value at all
    // leaves only the text cleared.
    if (percent && *percent != "100") return showLoading(*percent);
    percentText->setText("");
    if (!percent) return;
    m_progressLoading->object().setActive(false);
    m_progressUnpacking->setActive(true);
}

void ZQSDownloadingWeb::engineUpdate() {
    constexpr std::int64_t period = 500;
    const std::int64_t now = ZQCommon::now();
    // An m_progress without a value isn't equal to "100", so it passes this test and is dealt with
    // below.
    if (now - lastTime < period || m_progress == "100") return;
    lastTime = now;
    if (!m_progress) {
        percentText->setText("");
    } else if (m_progress->empty()) {
        // A copy of the reference is used because sceneBack leaves this scene, whose own member
        // may not outlast the call.
        const engine::WeakRef<ZQNavigatorBase> navigator = m_navigator;
        navigator->sceneBack(false);
        navigator->gotoScene("ZQSFatal", ZQError::errorTargetShowFailed);
    } else {
        showLoading(*m_progress);
    }
}
