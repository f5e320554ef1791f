#pragma once
#include <optional>
#include <string>
#include <vector>

#include "ui/ZQVObject.h"

namespace engine {
class Text;
}

/// A row of two captions.
class ZQVGridCellDouble : public ZQVObject {
public:
    void setCaption(const std::string& cap1, const std::string& cap2);

    engine::WeakRef<engine::Text> Caption1, Caption2;
};

/// A caption and its value.
class ZQVGridCell : public ZQVObject {
public:
    void setCaption(const std::string& cap);
    void setValue(const std::string& val);

    engine::WeakRef<engine::Text> Caption, Value;
};

/// A short list of pairs, such as a table's rules. Its rows alternate between the looks that the template has.
class ZQVGrid : public ZQVObject {
public:
    void clear();
    void addField(const std::string& caption1, const std::optional<std::string>& caption2 = {});
    /// Removes one caption. Those after it form new pairs.
    void removeField(const std::string& key);
    void reload();
    void onAwake() override;

    /// The captions of all rows in order; none before the engine has created the grid.
    std::optional<std::vector<std::string>> m_data;
    engine::WeakRef<engine::Object> m_infoPlace;
    std::vector<engine::WeakRef<ZQVObject>> m_cells;

private:
    void addRow(std::size_t row, const std::string& caption1, const std::string& caption2);
    void removeRows();
};
