#pragma once
#include <vector>

#include "core/Names.h"
#include "engine/Template.h"
#include "models/ZQMConvention.h"
#include "social/profiles/ZQVUser.h"

class IZQNavbarSegue;
class ZQVButton;
namespace engine {
class Text;
}

/// One caption and its value.
class ZQVTableInfoCell : public ZQVObject {
public:
    void setCaption(const std::string& cap);
    void setValue(const std::string& val);

    engine::WeakRef<engine::Text> Caption, Value;
};

/// One of the people at a table; made when it comes into view, since many may watch.
class ZQVTableUserCell : public ZQVUserCell {
public:
    void setItem(engine::Value item) override;
};

/// A part of what is told about a table, with a caption, rows and perhaps a button: its players, watchers or rules.
class ZQVTableInfoSectionCell : public ZQVObject {
public:
    /// Sets the table that it is about, and the screen that opens it.
    void begin(std::shared_ptr<ZQMTable> table, IZQNavbarSegue* scene, const std::string& caption);
    void setCaption(const std::string& cap);
    void setCaptionAdd(const std::string& cap);
    /// Adds a row for each user, with the rating in this game; a game id of 0 stands for the overall rating.
    void showUsers(const std::vector<std::shared_ptr<ZQMUser>>& users, ZQVObject* row, std::int32_t gameId);
    void showRules(const ZQMConvention::Rows& rules, ZQVObject* row);
    void enableButton(bool enabled);
    void clear();

    void onJoinTouch();
    void onWatchTouch();
    void onTableInfoTouch();

    engine::WeakRef<ZQVButton> Button;
    std::shared_ptr<ZQMTable> m_table;
    engine::WeakRef<IZQNavbarSegue> m_scene;
    engine::WeakRef<engine::Text> Caption, CaptionAdd;
    engine::WeakRef<engine::Object> CellPlace;
    std::int32_t m_gameId = 0;
};
