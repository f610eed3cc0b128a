#pragma once
#include <array>
#include <cstdint>
#include <string_view>

#include "ai/rival_view.h"

class Content;
class RivalEconomy;
class Value;

// Orders the technology that helps most citizens gather. No subject of its own: the host runs it when it buys.
class Research {
public:
    using Workers = std::array<int32_t, RESOURCES>;
    void decide(RivalEconomy &host, const Value &age_row, const Workers &workers, int32_t farmers);
    // How many it helps; -1 for one that is about anything else than gathering.
    static int32_t worked_by(const Value &technology, const Workers &workers, int32_t farmers);
};
