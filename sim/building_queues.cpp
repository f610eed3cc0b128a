/*
 * Holds no entries: enqueue() answers with an empty string_view, length() with 0, and cancel() and
 * tick() change nothing, whatever building they are given.
 */
#include "sim/building_queues.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
std::string_view BuildingQueues::enqueue(World &w, int32_t building, QueueKind kind, int32_t type, double seconds, const Price &price, int32_t population) { return {}; }
void BuildingQueues::cancel(World &w, int32_t building, int32_t index, bool refund, bool notify) {}
void BuildingQueues::tick(World &w) {}
int32_t BuildingQueues::length(const World &w, int32_t building) const { return {}; }
