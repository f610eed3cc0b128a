/*
 * Turns the source documents into tables that can be read by row or by column of numbers. The
 * constructor takes the documents or reads them, completes the pace factors, and compiles a table
 * from each named document that is a list. Speeds and training times are scaled on the way into
 * the columns, while the rows keep what was written. Lookups of unknown tables, paths or rows
 * mostly answer with empty or zero values; peek() asserts instead.
 */
#include "data/content.h"

#include "data/documents.h"
#include "engine/core/check.h"
#include "engine/core/state.h"

namespace {

// Calls `each(path, number)` for every number of a row, in the order in which they stand: "speed", "cost.wood".
template <class Each> void walk_numbers(const Value::Dict &row, const std::string &prefix, Each &&each) {
    for (const Value::Entry &entry : row) {
        if (entry.value.is_number()) each(prefix + entry.key, entry.value.number());
        else if (entry.value.is<Value::Dict>()) walk_numbers(entry.value.dict(), prefix + entry.key + ".", each);
    }
}

}  // namespace

// An unknown path gives zeros, one for each row, so a caller can index the result like a real
// column.
const std::vector<float> &Content::Table::column(std::string_view path) const {
    const std::vector<float> *found = numbers.find(std::string(path));
    return found ? *found : *zeros;
}

// The fallback is for a path that no row has, or a row out of range. If another row has the path
// and this one doesn't, the answer is 0, not the fallback.
double Content::Table::number(std::string_view path, int32_t row, double fallback) const {
    const std::vector<float> *found = numbers.find(std::string(path));
    return found && row >= 0 && row < count() ? double((*found)[size_t(row)]) : fallback;
}

const Value &Content::Table::row(int32_t row) const {
    static const Value NOTHING;
    return row >= 0 && row < count() ? rows[size_t(row)] : NOTHING;
}

Content::Content(Value::Dict documents) : source(std::move(documents)) {
    if (source.dict().empty())
        for (const char *name : TABLES)
            (*source.as<Value::Dict>())[name] = read_document("data/source/" + std::string(name) + ".json");

    pace = source["economy"]["pace"].dict();
    Value::Dict &factors = *pace.as<Value::Dict>();
    // The factors must be complete before the tables are compiled below, because compiled() reads
    // both of them.
    if (!factors.contains("movement")) factors["movement"] = 0.65;
    if (!factors.contains("soldier_train_time")) factors["soldier_train_time"] = 1.2;

    for (const char *name : TABLES)
        if (const Value::List *rows = source[name].as<Value::List>()) tables[name] = compiled(name, *rows);
}

// Takes two passes. The first checks the ids and makes a column of zeros for each path found in
// any row; the second fills in the numbers, so a row without a path keeps its 0.
Content::Table Content::compiled(std::string_view name, const Value::List &rows) const {
    Table table;
    table.rows = rows;
    *table.zeros = std::vector<float>(rows.size());
    for (const Value &row : rows) {
        const std::string &id = row["id"].text();
        if (id.empty() || table.index.contains(id))
            stop("Missing/duplicate content id: \"" + id + "\" in row " + std::to_string(table.count()) + " of " +
                 std::string(name));
        table.index[id] = table.count();
        table.ids.push_back(id);
        walk_numbers(row.dict(), "", [&](const std::string &path, double) {
            if (!table.numbers.contains(path)) table.numbers[path] = *table.zeros;
        });
    }

    const double movement = pace["movement"].number();
    const double soldier_train_time = pace["soldier_train_time"].number();
    for (size_t i = 0; i < rows.size(); ++i) {
        const bool unit = name == "units";
        const bool citizen = rows[i]["role"].text() == "citizen";
        walk_numbers(rows[i].dict(), "", [&](const std::string &path, double number) {
            // With factors of 0.65 and 1.2 a speed of 10 becomes 6.5 and a training time of 20
            // becomes 24; a citizen's stays 20. Only the columns change, so reading "speed" from
            // the row itself gives the unscaled 10.
            if (unit && path == "speed") number *= movement;
            if (unit && path == "train_time" && !citizen) number *= soldier_train_time;
            table.numbers[path][i] = float(number);
        });
    }
    return table;
}

const std::shared_ptr<const Content> &Content::shipped() {
    // Made on the first call and shared from then on. C++ runs this initialisation once, even if
    // several threads arrive together.
    static const std::shared_ptr<const Content> SHIPPED = std::make_shared<const Content>();
    return SHIPPED;
}

const Content::Table &Content::table(std::string_view name) const {
    static const Table NONE;
    const Table *found = tables.find(std::string(name));
    return found ? *found : NONE;
}

const Value &Content::peek(std::string_view table, int32_t index) const {
    const Table &rows = this->table(table);
    ASSERT(index >= 0 && index < rows.count(), "row " + std::to_string(index) + " of " + std::string(table));
    return rows.row(index);
}

// Built from the compiled tables alone; a document that isn't a list has no table and so doesn't
// enter here.
std::string Content::identity() const { return state_digest(tables).substr(0, 24); }

std::shared_ptr<const Content> with_units(const std::shared_ptr<const Content> &content, const Value::List &rows) {
    // The first id stands for the whole batch: if it is known, the content comes back as it is.
    // Otherwise the rows are appended, and a later one with a known id ends in the duplicate stop
    // of compiled().
    if (rows.empty() || content->units().index_of(rows.front()["id"].text()) >= 0) return content;
    Value::Dict documents = content->source.dict();
    if (!documents["units"].is<Value::List>()) documents["units"] = Value::List();
    Value::List &units = *documents["units"].as<Value::List>();
    units.insert(units.end(), rows.begin(), rows.end());
    // Compiles from the source documents, whose numbers are unscaled, so the pace factors are
    // applied once and not on top of earlier ones.
    return std::make_shared<const Content>(std::move(documents));
}
