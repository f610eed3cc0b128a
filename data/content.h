#pragma once
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/members.h"
#include "engine/core/ordered_map.h"
#include "engine/core/value.h"

// The rules of the game: ages, units, buildings and technologies as tables, and the documents beside them. Read once,
// never changed afterwards, and shared by whoever asks: the world, the rivals, the interface.
//
// A kind of unit or building is known everywhere by its row number. Rules read the columns, which are looked up once
// by name when a module is made; rows are for texts and lists:
//
//     const std::vector<float> &speed = content.units().column("speed");    // metres a second, with the match's pace
//     const std::string &name = content.units().text(kind, "name");
//     const double fee = content.source["economy"]["market"]["fee"].number();
class Content {
public:
    // One document that is a list of rows.
    class Table {
    public:
        int32_t count() const { return int32_t(ids.size()); }
        int32_t index_of(std::string_view id) const { return index.get(std::string(id), -1); }
        // One number a row, under a path such as "hit_points" or "cost.wood"; 0 for a row without it. All zeros when no
        // row has it.
        const std::vector<float> &column(std::string_view path) const;
        // The fallback is for a path that no row has and for a row number outside: a row that merely lacks what others
        // have answers 0.
        double number(std::string_view path, int32_t row, double fallback = 0.0) const;
        // As written in the document: nothing scaled. Null outside the table.
        const Value &row(int32_t row) const;
        const Value &row(std::string_view id) const { return row(index_of(id)); }
        const std::string &text(int32_t row, std::string_view key) const { return this->row(row)[key].text(); }

        // The order of all four is part of what two peers compare.
        std::vector<std::string> ids;
        OrderedMap<std::string, int32_t> index;
        OrderedMap<std::string, std::vector<float>> numbers;
        Value::List rows;

        MEMBERS(ids, index, numbers, rows, zeros)

    private:
        friend class Content;
        Memo<std::vector<float>> zeros;
    };

    // The seven documents, in the order in which they are read; the first four are tables.
    static constexpr const char *TABLES[] = {"ages",     "units",   "buildings", "technologies",
                                             "counters", "economy", "upgrades"};

    // What ships with the game. A document that is missing or broken stops the program.
    Content() : Content(Value::Dict()) {}
    // The same from documents in memory, by name; none at all means the shipped ones.
    explicit Content(Value::Dict documents);

    // What ships with the game, read on first use and then shared.
    static const std::shared_ptr<const Content> &shipped();

    const Table &ages() const { return table("ages"); }
    const Table &units() const { return table("units"); }
    const Table &buildings() const { return table("buildings"); }
    const Table &technologies() const { return table("technologies"); }
    const Table &table(std::string_view name) const;  // an empty one for a document that is no table

    int32_t index_of(std::string_view table, std::string_view id) const { return this->table(table).index_of(id); }
    double number(std::string_view table, std::string_view column, int32_t index, double fallback = 0.0) const {
        return this->table(table).number(column, index, fallback);
    }
    Value row(std::string_view table, int32_t index) const { return peek(table, index); }
    const Value &peek(std::string_view table, int32_t index) const;  // the row itself, uncopied

    // What two peers compare before they play together: equal for equal tables, 24 hexadecimal digits.
    std::string identity() const;

    Value source;  // the documents as read, by name
    OrderedMap<std::string, Table> tables;
    Value pace;    // "movement" and "soldier_train_time", which scale two columns of the units

private:
    Table compiled(std::string_view name, const Value::List &rows) const;
};

// The same rules with more kinds of unit behind the others, for matches with wild animals. The very same object when it
// knows the first of them already.
std::shared_ptr<const Content> with_units(const std::shared_ptr<const Content> &content, const Value::List &rows);
