#pragma once
#include <vector>

#include "core/Names.h"
#include "engine/Template.h"
#include "ui/Waiting.h"
#include "ui/ZQVSceneBase.h"
#include "ui/ZQVScrollCell.h"

class ZQVDropdown;
class ZQVFlag;
class ZQVSinglePicker;
class ZQVUserCell;
namespace engine {
class Text;
class TextInput;
}  // namespace engine

/// Finds players by nick, gender, country, the country they are in, and whether they are online.
class ZQVUserFind : public ZQVObject {
public:
    void onAwake() override;
    void onGenderTouch();
    void onCountryTouch();
    void onLocCountryTouch();
    void onGenderChange(const std::string& name, const std::string& id);
    void onCountryChange(const std::string& name, const std::string& id);
    void onLocCountryChange(const std::string& name, const std::string& id);
    // For templates with drop-downs, which pass the position of the chosen option.
    void onGenderChange2(std::int32_t id) { m_genderId = id; }
    void onCountryChange2(std::int32_t option);
    void onLocCountryChange2(std::int32_t option);
    void onOnlineChange(bool online) { m_online = online; }
    void onFindTouch();

    engine::WeakRef<engine::TextInput> Nick;
    engine::WeakRef<engine::Text> genderLabel, countryLabel, locCountryLabel;
    engine::WeakRef<ZQVFlag> countryFlag, locCountryFlag;
    engine::WeakRef<ZQVDropdown> genderDropdown, countryDropdown, locCountryDropdown;
    engine::WeakRef<engine::Object> ResultsPlace, picture;
    /// The title above the players that were found; it also says that there are none.
    engine::WeakRef<engine::Text> TitleResults;
    engine::Template<ZQVScrollCellHolder> UserCellHolderPrefab;
    std::vector<engine::Template<ZQVUserCell>> UserCellPrefab;
    /// Ids; 0 for any.
    std::int32_t m_genderId = 0, m_countryId = 0, m_glonasId = 0;
    bool m_online = false;

protected:
    void engineEnabled() override;

private:
    static constexpr std::size_t mostRows = 50;
    std::string wanted() const;
    void onUserFind(ZQEvent& e);
    void showUsers(const std::vector<std::shared_ptr<ZQMUser>>& users);

    std::string search_;
    Waiting m_waiting{*this};
};

class ZQSUserFind : public ZQVSceneBase {
public:
    void OnZQSceneCreate() override { setCaption(localizable("userfind.titleUserFind")); }
};
