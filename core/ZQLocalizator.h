#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Common {

/// All visible texts in the player's language: Russian or English, depending on the device's language. The process has
/// one; creating a second one fails.
class ZQLocalizator : public ZQObject {
public:
    static constexpr const char* eventInitTry = "/event/localizator/init/try";
    static constexpr const char* eventInit = "/event/localizator/init";

    ZQLocalizator();
    ~ZQLocalizator() override;

    static ZQLocalizator* localizator() { return s_localizator; }
    static bool isLoaded() { return s_localizator && s_localizator->m_data; }
    static std::string languageSystem();
    static std::string language();
    static std::string languageDefault();
    /// A value that doesn't have two letters is replaced by the system's language.
    static void languageDefault(ZQName languageDefault);
    static std::string locale() { return language() + "_" + language(); }
    static bool isLanguage(std::string_view language) { return ZQLocalizator::language() == language; }
    /// Returns the text of a key, or `empty` if there is none.
    static std::string text(std::string_view name, std::string_view empty = {});

    /// Reads the table of texts. eventInit reports the result.
    bool init();
    void onInit(ZQEvent& e);
    bool loadData(ZQDataPtr data);
    /// Adds texts of another table. Existing keys keep their texts.
    void addData(const ZQDataPtr& data);
    std::string localize(std::string_view name, std::string_view empty) const;

    bool onCreate() override;
    void onDestroy() override;

    static inline ZQLocalizator* s_localizator = nullptr;
    ZQDataPtr m_data;
    std::string m_language, m_languageSystem, m_languageDefault;
    /// Whether the table is downloaded rather than shipped.
    bool m_dlc = false;

private:
    bool finish(std::int64_t error);
};

}  // namespace ZQ::Common

using ZQ::Common::ZQLocalizator;
