#include "core/ZQLocalizator.h"

#include "core/ZQCallback.h"
#include "core/ZQData.h"
#include "core/ZQError.h"
#include "core/ZQEvent.h"
#include "engine/Platform.h"
#include "engine/Text.h"

namespace ZQ::Common {

ZQLocalizator::ZQLocalizator() {
    if (!s_localizator) s_localizator = this;
    m_language = m_languageSystem = m_languageDefault = languageSystem();
    engine::Text::localize = [](const std::string& key) { return text(key); };
}

ZQLocalizator::~ZQLocalizator() {
    if (s_localizator == this) s_localizator = nullptr;
}

std::string ZQLocalizator::languageSystem() {
    if (s_localizator && !s_localizator->m_languageSystem.empty()) return s_localizator->m_languageSystem;
    const std::string& device = engine::deviceInfo().language;
    return device == "ru" || device == "be" || device == "uk" ? "ru" : "en";
}

std::string ZQLocalizator::language() {
    return s_localizator && !s_localizator->m_language.empty() ? s_localizator->m_language : languageDefault();
}

std::string ZQLocalizator::languageDefault() {
    return s_localizator ? s_localizator->m_languageDefault : languageSystem();
}

void ZQLocalizator::languageDefault(ZQName languageDefault) {
    if (!s_localizator) return;
    s_localizator->m_languageDefault =
        languageDefault && languageDefault->size() == 2 ? std::string(*languageDefault) : languageSystem();
}

std::string ZQLocalizator::text(std::string_view name, std::string_view empty) {
    return s_localizator ? s_localizator->localize(name, empty) : std::string(empty);
}

std::string ZQLocalizator::localize(std::string_view name, std::string_view empty) const {
    if (!m_data) return std::string(empty);
    return m_data->attr(fmt::format("{}.{}", language(), name)).value_or(std::string(empty));
}

bool ZQLocalizator::onCreate() {
    if (!ZQObject::onCreate() || s_localizator != this) return false;
    m_data = nullptr;
    return true;
}

void ZQLocalizator::onDestroy() {
    if (s_localizator == this) s_localizator = nullptr;
    m_data = nullptr;
    ZQObject::onDestroy();
}

bool ZQLocalizator::finish(std::int64_t error) {
    if (error)
        logErr("init failed");
    else
        logMsg("init ok");
    eventSend(eventInit, {}, error);
    return error == 0;
}

bool ZQLocalizator::init() {
    logMsg("init try...");
    eventSend(eventInitTry);
    if (m_dlc) {
        logMsg("fromWebResource...");
        // onInit() reports the result, also a failure.
        return zqData()->fromWebResource("xml/localizator/languages.xml", zqCallback(this, &ZQLocalizator::onInit));
    }
    logMsg("fromResource...");
    auto data = zqDataFromResource("xml/localizator/languages");
    if (!data) return finish(ZQError::errorUnknown);
    finish(loadData(std::move(data)) ? ZQError::errorNone : ZQError::errorLocalizator);
    return true;
}

void ZQLocalizator::onInit(ZQEvent& e) {
    if (e.isError())
        finish(e.m_error);
    else
        finish(loadData(e.m_data.share<ZQData>()) ? ZQError::errorNone : ZQError::errorLocalizator);
}

bool ZQLocalizator::loadData(std::shared_ptr<ZQData> data) {
    if (!data || !data->isNode(m_languageDefault)) return false;
    m_data = std::move(data);
    m_language = m_languageDefault;
    logMsg("data loaded");
    return true;
}

static void addMissing(ZQData& to, const ZQData& from) {
    for (const auto& [key, text] : from.m_attrs)
        if (!to.isAttr(key)) to.attrAdd(key, text);
    for (const auto& child : from.m_nodes) {
        if (!to.isNode(child->name())) to.nodeAdd(child->name());
        addMissing(*to.node(child->name()), *child);
    }
}

void ZQLocalizator::addData(const std::shared_ptr<ZQData>& data) {
    if (m_data && data) addMissing(*m_data, *data);
}

}  // namespace ZQ::Common
