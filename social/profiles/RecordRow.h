#pragma once
#include <vector>

#include "core/Names.h"
#include "engine/Template.h"
#include "ui/ZQVObject.h"

class ZQVUser;
namespace engine {
class Image;
class Text;
}  // namespace engine

/// A row in one of a profile's tables. Odd rows lie on a light ground.
class RecordRow : public ZQVObject {
public:
    engine::WeakRef<engine::Image> m_ground, m_game;
    engine::WeakRef<engine::Text> m_place, m_name;
    engine::WeakRef<ZQVUser> m_user;

protected:
    void setRow(std::int32_t row);
    /// Shows the game's picture and name. Returns false for a game without a picture.
    bool setGame(std::int32_t gameId);
    void setPlayer(ZQMUser* user);
};

/// Fills a table anew. Its rows count from 1 and take the templates in turn; without templates there are none.
class RecordRows {
public:
    explicit RecordRows(engine::Object& place) : place_(place) {
        while (!place.children().empty()) place.children().back()->destroyNow();
    }
    template <class Row>
    Row* add(const std::vector<engine::Template<Row>>& templates) {
        if (templates.empty()) return nullptr;
        auto* row =
            templates[static_cast<std::size_t>(++count_) % templates.size()]->template instantiate<Row>(&place_);
        row->object().setActive(true);
        return row;
    }
    std::int32_t count() const { return count_; }

private:
    engine::Object& place_;
    std::int32_t count_ = 0;
};
