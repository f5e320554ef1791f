#pragma once
#include <optional>

#include "core/Names.h"
#include "core/ZQMObject.h"
#include "models/OrderedMap.h"

namespace ZQ::Models {

/// The rules of a table: as the server names them, and as players read them. Players see captions and values in the
/// table's information, and a few words in lists of tables.
class ZQMConvention : public ZQMObject {
public:
    /// Localised captions and their values.
    using Rows = OrderedMap<std::string>;

    ZQMConvention() = default;
    explicit ZQMConvention(ZQMTable* table);
    explicit ZQMConvention(const ZQDataPtr& convention);

    /// Reads the options from the element's attributes. The element itself is kept, so that it can be sent on.
    void m_xml(const ZQDataPtr& convention);
    const ZQDataPtr& m_xml() const { return xml_; }
    /// Reads "name=value:name=value". If a name occurs twice, the last value counts.
    void fromString(std::string_view convention);
    void clean();
    bool isCleaned() const { return m_data.empty(); }

    bool dataExist(std::string_view name) const { return m_data.contains(name); }
    // Read an option. If there is none, they return false, and set the value to zero or an empty text.
    bool dataBool(std::string_view name, bool& value) const;
    bool dataInt(std::string_view name, std::int32_t& value) const;
    bool dataStr(std::string_view name, std::string& value) const;

    /// The tier and the rules of the table that this belongs to; not set without a table.
    std::optional<Rows> toDictionary(std::string_view handle) const;
    // The rules of each family of games.
    void buraFilter(Rows& rows) const;
    void dominoFilter(Rows& rows) const;
    void debertzFilter(Rows& rows) const;
    void devatkaFilter(Rows& rows) const;
    void durakFilter(Rows& rows) const;
    void jokerFilter(Rows& rows) const;
    void nardidFilter(Rows& rows) const;
    void nardikFilter(Rows& rows) const;
    void pokersFilter(Rows& rows) const;
    void prefFilter(Rows& rows) const;
    void rouletteFilter(Rows& rows) const;
    void blackjackFilter(Rows& rows) const;
    void tysachaFilter(Rows& rows) const;
    void shahmatiFilter(Rows& rows) const;
    void shashkiFilter(Rows& rows) const;
    void poddavkiFilter(Rows& rows) const;
    void ugolkiFilter(Rows& rows) const;
    void poolFilter(Rows& rows) const;
    void snookerFilter(Rows& rows) const;

    /// A table's custom field ("31,2") in a few words for lists of tables.
    std::string expandCustomFieldTableList(std::string_view custom) const;
    /// The same as up to two lines for the large view of a table.
    std::vector<std::string> expandCustomFieldBigTable(std::string_view custom) const;

    engine::WeakRef<ZQMTable> m_table;
    OrderedMap<std::string> m_data;

private:
    struct Row;
    void add(Rows& rows, std::string_view section, std::initializer_list<Row> list) const;
    // Rules that several games have in common.
    void nardiFilter(Rows& rows) const;
    void boardFilter(Rows& rows, std::string_view section) const;
    void sidesFilter(Rows& rows, std::string_view section) const;
    void stakesFilter(Rows& rows, std::string_view section) const;
    std::string statusRow() const;
    /// The score that bura is played to.
    std::string maxScore(std::string_view first) const;

    ZQDataPtr xml_;
};

}  // namespace ZQ::Models

using ZQ::Models::ZQMConvention;
