#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/core/members.h"

#include "sim/types.h"

class CitizenTasks;

// Builders and repairers: the order of foundations laid together, places to stand at them, and what the work of a step
// adds. The second builder adds a third of the first one's speed, and so does every further one.
class BuildJobs {
public:
    std::vector<int32_t> next;  // per building: the next foundation laid with it, -1 none

    void resize(const World &w);
    void chain(const World &w, std::span<const int32_t> buildings);
    // The foundation that its builders go on to when this one is finished or gone, -1 none: along the wall to its end, then
    // whatever was passed over.
    int32_t after(const World &w, int32_t building) const;
    int32_t workpoint(World &w, CitizenTasks &tasks, int32_t slot, int32_t building);
    void hold(World &w, CitizenTasks &tasks, int32_t slot);
    void tick(World &w, const CitizenTasks &tasks);
    std::string fault(const World &w) const;

    MEMBERS(next, progress, published, workers)

private:
    bool count_workers(const World &w, const CitizenTasks &tasks, Task task);

    // The building's own progress is a float; this is the exact one behind it, taken over from there whenever somebody
    // else changed it.
    std::vector<double> progress;
    std::vector<float> published;
    Memo<std::vector<int32_t>> workers;  // per building, of one kind, in this step
};
