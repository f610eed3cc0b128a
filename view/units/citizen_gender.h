#pragma once
#include <cstdint>
#include <string_view>

// Half of the workers are women. Body, voice and portrait ask here, so that a worker looks and sounds like one person.
namespace Gender {
struct WomanBody {
    std::string_view unit, role;
};
inline constexpr WomanBody WOMAN_BODY[] = {
    {"forager", "citizen_woman"},     {"farmer", "farmer_woman"}, {"labourer", "labourer_woman"}, {"peasant", "peasant_woman"},
    {"settler", "settler_woman"},     {"worker", "worker_woman"}, {"mechanic", "mechanic_woman"}, {"technician", "technician_woman"},
    {"gatherer", "gatherer_woman"},   {"engineer", "engineer_woman"}};

// The body of this unit's women, "" where there are none.
constexpr std::string_view woman_role(std::string_view unit) {
    for (const WomanBody &body : WOMAN_BODY)
        if (body.unit == unit) return body.role;
    return "";
}

// Of two neighbouring slots with the same generation exactly one is a woman: a village is never all of one kind.
constexpr bool is_woman(int32_t slot, int32_t generation) {
    if (slot < 0) return false;
    constexpr uint64_t LOW = 0xffffffff;
    uint64_t h = (uint64_t(slot >> 1) * 2654435761u + uint64_t(int64_t(generation)) * 2246822519u + 374761393u) & LOW;
    for (int round = 0; round < 2; ++round) h = (h ^ h >> 16) * 73244475u & LOW;
    return (uint64_t(slot) + (h ^ h >> 16)) % 2 == 1;
}

constexpr bool shows_woman(std::string_view unit, int32_t slot, int32_t generation) {
    return !woman_role(unit).empty() && is_woman(slot, generation);
}
}  // namespace Gender
