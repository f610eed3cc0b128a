/*
 * Answers as a queue in which no order waits: nobody is busy, there are no plans, and issue and
 * issue_job return false. Adding, clearing and ticking change neither the world nor the queue.
 */
#include "sim/order_queue.h"

#include "sim/world.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"
// To be built: until then nothing happens here.
void OrderQueue::tick(World &w) {}
bool OrderQueue::busy(const World &w, int32_t slot) const { return {}; }
bool OrderQueue::citizen_busy(const World &w, int32_t slot) const { return {}; }
OrderQueue::Entry OrderQueue::entry_for(const World &w, int32_t slot, const Command &command) const { return {}; }
void OrderQueue::add(World &w, int32_t slot, Entry entry) {}
bool OrderQueue::issue(World &w, int32_t slot, const Entry &entry) { return {}; }
bool OrderQueue::issue_job(World &w, int32_t slot, const Entry &entry) { return {}; }
// Hands back a copy of the command's whole list, in its order, so that no unit is taken out for
// the job.
std::vector<Ref> OrderQueue::split_job(World &w, const Command &command, const Entry &entry) { return command.unit_refs(); }
void OrderQueue::direct(World &w, int32_t slot) {}
void OrderQueue::clear(int32_t slot) {}
bool OrderQueue::has_waiting(const World &w, int32_t slot) const { return {}; }
bool OrderQueue::only_resume(const World &w, int32_t slot) const { return {}; }
std::vector<OrderQueue::Plan> OrderQueue::plans(const World &w) const { return {}; }
