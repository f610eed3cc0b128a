/*
 * Reads JSON documents by path in two ways: read_document stops the program on failure and keeps
 * nothing, while document warns, falls back to an empty dictionary and remembers the result.
 */
#include "data/documents.h"

#include <memory>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/core/ordered_map.h"

Value read_document(const std::string &path) {
    const std::optional<std::string> text = read_resource(path);
    if (!text) stop("Missing content: " + path);
    std::string fault;
    std::optional<Value> parsed = parse_json(*text, &fault);
    if (!parsed) stop("Invalid content: " + path + ": " + fault);
    return std::move(*parsed);
}

const Value &document(const std::string &path) {
    static OrderedMap<std::string, std::unique_ptr<const Value>> known;  // pointers: callers keep what they got
    // A new path starts with a null pointer. It is filled even after a failure, so the warning
    // comes once for each path.
    std::unique_ptr<const Value> &entry = known[path];
    if (!entry) {
        const std::optional<std::string> text = read_resource(path);
        // Remains when the text parses but holds something other than a dictionary.
        std::string fault = "is no dictionary";
        std::optional<Value> parsed = text ? parse_json(*text, &fault) : std::nullopt;
        if (!parsed || !parsed->is<Value::Dict>()) {
            warn(text ? "Invalid content: " + path + ": " + fault : "Missing content: " + path);
            parsed = Value::Dict();
        }
        entry = std::make_unique<const Value>(std::move(*parsed));
    }
    return *entry;
}
