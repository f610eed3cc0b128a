#pragma once
#include <cstdint>

class CitizenTasks;
class World;

// A citizen who has reached the building that he moves into leaves the map; people inside are only a number.
namespace EntryJobs {
void consume(World &w, CitizenTasks &tasks, int32_t slot);
}
