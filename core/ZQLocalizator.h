#pragma once
#include "core/Names.h"
#include "core/ZQObject.h"

namespace ZQ::Common {

/// Every visible text in the player's language: Russian or English, by the device's language. There is one for the
/// whole process; a second one cannot be created.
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
    /// What has not two letters is replaced by the system's language.
    static void languageDefault(ZQName languageDefault);
    static std::string locale() { return language() + "_" + language(); }
    static bool isLanguage(std::string_view language) { return ZQLocalizator::language() == language; }
    /// The text of a key, or `empty` when there is none.
    static std::string text(std::string_view name, std::string_view empty = {});

    /// Reads the table; eventInit tells how it went.
    bool init();
    void onInit(ZQEvent& e);
    bool loadData(ZQDataPtr data);
    /// Adds the texts of another table whose keys are new.
    void addData(const ZQDataPtr& data);
    std::string localize(std::string_view name, std::string_view empty) const;

    bool onCreate() override;
    void onDestroy() override;

    static inline ZQLocalizator* s_localizator = nullptr;
    ZQDataPtr m_data;
    std::string m_language, m_languageSystem, m_languageDefault;
    /// The table comes as downloadable content.
    bool m_dlc = false;

private:
    bool finish(std::int64_t error);
};

}  // namespace ZQ::Common

using ZQ::Common::ZQLocalizator;
