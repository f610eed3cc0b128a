/*
 * Measures how long the steps of a prepared town take, and records hashes and observations by
 * which direct and sliced runs can be compared. A round goes through the list of jobs, and each
 * run builds its own town, steps it whole or in slices, and returns one row of results. Counting
 * and profiling jobs hang observers on the world before the first step; timed jobs go without
 * them.
 */
#include "sim/setup/town_bench.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <numeric>

#include "engine/core/check.h"
#include "engine/core/contains.h"
#include "sim/setup/town_scenario.h"

namespace {

constexpr int64_t SLICE_WORK = 4000;  // as in a match
constexpr int32_t CHECKPOINTS[] = {1, 10, 100, 300, 600, 900, 1200};
constexpr double SLOW_MS = 12.0;

Value::Dict routes(const TownScenario &town) {
    const World &w = town.world;
    int64_t pending = 0, workers = 0;
    // Queued paths are summed over dead slots too, whereas a worker counts only while alive.
    for (int32_t slot = 0; slot < w.slot_count(); ++slot) {
        pending += w.single_paths.queued[slot];
        workers += w.alive[slot] && w.economy.source_kind[slot] != SourceKind::NONE;
    }
    // Sorted, so that the rows do not depend on the order in which the container yields its
    // fields.
    std::vector<int64_t> keys;
    for (const auto &field : w.fields) keys.push_back(field.key);
    std::sort(keys.begin(), keys.end());
    Value::List fields;
    for (const int64_t key : keys) {
        const PathField &field = *w.fields.find(key);
        fields.push_back(Value::Dict{{"key", key},
                                     {"complete", field.complete},
                                     {"cursor", field.cursor},
                                     {"queued_cells", int64_t(field.queue.size())},
                                     {"rebuilding", w.group_fields.building.find(key) != nullptr}});
    }
    return {{"army_slots_displaced_including_later_dead", town.soldiers_on_the_way()},
            {"native_queries_total", *w.single_paths.queries_total},
            {"native_pending_slots", pending},
            {"active_workers", workers},
            {"group_fields", std::move(fields)}};
}

// What one run writes down.
struct Records {
    Value::Dict hashes, observations, routes;
    void add(const TownScenario &town) {
        const std::string step = std::to_string(town.world.step_index);
        hashes[step] = town.world.state_hash();
        observations[step] = town.observe();
        // The leading :: is needed, as the member routes hides the function of that name.
        routes[step] = ::routes(town);
    }
};

double sum_of(const Value &numbers) {
    double sum = 0.0;
    for (const Value::Entry &entry : numbers.dict()) sum += entry.value.number();
    return sum;
}

}  // namespace

std::vector<TownBench::Job> TownBench::jobs() {
    std::vector<Job> jobs{{"count-direct", Mode::COUNT, false}, {"count-sliced", Mode::COUNT, true}, {"profile-direct", Mode::PROFILE, false}};
    // Direct and sliced runs alternate, A1, B1, A2, B2, A3, B3, so a slow drift of the machine
    // falls on both kinds.
    for (const char *number : {"1", "2", "3"}) {
        jobs.push_back({std::string("A") + number, Mode::TIMED, false});
        jobs.push_back({std::string("B") + number, Mode::TIMED, true});
    }
    return jobs;
}

// Sorts its own copy: run still needs step_times in step order afterwards, to leave out the first
// ten. No samples give an empty dictionary, without even a mean_ms.
Value::Dict TownBench::stats(std::vector<double> values) {
    if (values.empty()) return {};
    std::sort(values.begin(), values.end());
    const double count = double(values.size());
    // Nearest rank without interpolation: of 30 samples p95 is the 29th smallest (28.5 rounded up)
    // and p99 the 30th. With one sample or more the rank is at least 1, so the index cannot fall
    // below 0.
    const auto at = [&](double share) { return values[size_t(std::ceil(count * share)) - 1]; };
    const int64_t slow = std::count_if(values.begin(), values.end(), [](double ms) { return ms > SLOW_MS; });
    return {{"samples", int64_t(values.size())},
            {"mean_ms", std::accumulate(values.begin(), values.end(), 0.0) / count},
            {"p95_ms", at(0.95)},
            {"p99_ms", at(0.99)},
            {"max_ms", values.back()},
            {"over12_count", slow},
            {"over12_max_ms", slow > 0 ? values.back() : 0.0}};
}

Value::Dict TownBench::run(const Job &job, int32_t steps, StepProfile::Clock microseconds, int64_t seed) {
    ASSERT(steps > 0, "something to measure");
    constexpr const char *MODES[] = {"count", "profile", "timed"};
    const auto since = [&](int64_t began) { return double(microseconds() - began) / 1000.0; };
    // Serves twice: setup_ms is the time since here, and the loop below then sets it anew for
    // every step.
    int64_t began = microseconds();
    const auto town = std::make_unique<TownScenario>(seed);
    Value::Dict row{{"name", job.name},
                    {"scope", "native CPU-only full current World, fixed .1s, no warmup; from first orders"},
                    {"steps_requested", steps},
                    {"mode", MODES[size_t(job.mode)]},
                    {"sliced", job.sliced},
                    {"slice_budget_usec", SLICE_WORK},
                    {"setup_ms", since(began)},
                    {"provenance", town->provenance},
                    {"pending", Value::List{"CPU-only web binding20/35ms and slice8ms/over12 gate", "native/web hash",
                                            "desktop drawing CPU/FPS", "joint opening gate"}}};
    // A blocked row ends here, without hash, step_times or observations, so a reader has to look
    // at status first.
    if (!town->provenance["setup_ok"].boolean()) {
        row["status"] = "BLOCKED_SETUP";
        row["steps_completed"] = 0;
        row["timing_verdict"] = "NOT RUN: exact legal fixture unavailable; partial world never timed";
        return row;
    }

    World &w = town->world;
    const bool observed = job.mode != Mode::TIMED;
    // Only a profiling job hands its clock to the observers. A counting job attaches them with a
    // null clock, and a timed job attaches none, so its step times carry no cost of observing.
    const StepProfile::Clock clock = job.mode == Mode::PROFILE ? microseconds : nullptr;
    StepProfile profile(clock);
    FogProfile fog(clock);
    if (observed) {
        w.set_profile(&profile);
        w.fog.phase_profile.value = &fog;
    }
    Records records;
    // The state before the first step is recorded too, so a difference between two runs that was
    // there from the start can be told from one that arose while stepping.
    records.add(*town);
    std::vector<double> step_times, slice_times;
    int64_t most_fields = int64_t(w.fields.size()), most_queries = 0;
    for (int32_t step = 1; step <= steps; ++step) {
        began = microseconds();
        if (job.sliced) {
            w.begin_step();
            // At least one slice is run for each step, and as many more as it takes until
            // run_slice reports the step complete.
            for (bool complete = false; !complete;) {
                const int64_t slice = microseconds();
                complete = w.run_slice(SLICE_WORK);
                slice_times.push_back(since(slice));
            }
        } else {
            w.step();
        }
        // Taken before completed and the records, which keeps their cost out of the step time. For
        // a sliced job it covers begin_step, all the slices and the bookkeeping between them.
        step_times.push_back(since(began));
        town->completed();
        most_fields = std::max(most_fields, int64_t(w.fields.size()));
        most_queries = std::max(most_queries, int64_t(w.single_paths.queries_step));
        // With 50 steps this records steps 1, 10 and 50. The last step is recorded whether or not
        // it is a checkpoint.
        if (step == steps || contains(CHECKPOINTS, step)) records.add(*town);
    }

    row["status"] = observed ? "DIAGNOSTIC" : "MEASURED";
    row["steps_completed"] = steps;
    row["hash"] = w.state_hash();
    row["checkpoint_hashes"] = std::move(records.hashes);
    row["observations"] = std::move(records.observations);
    row["route_observations"] = std::move(records.routes);
    row["orders"] = town->orders();
    row["step_times"] = stats(step_times);
    // With ten steps or fewer the range is empty, and so is the dictionary; 1200 steps leave 1190
    // samples.
    row["post_tenth_step_times"] = stats({step_times.begin() + std::min(steps, 10), step_times.end()});
    row["maximum_live_fields"] = most_fields;
    row["maximum_native_queries_per_step"] = most_queries;
    row["slice_times"] = stats(slice_times);
    // Asked of the world itself and not derived from the job's mode, so the row tells what was
    // really attached during the steps.
    row["binding_observers_null"] = !w.profile() && !w.fog.phase_profile.value;
    row["timing_verdict"] = "No single-run verdict; round runner requires alternating minimum of three run means. "
                            "Native slice only diagnostic, binding gate WEB.";
    if (!observed) return row;
    row["work_counts"] = profile.counters.counts();
    row["phase_mean_ms"] = profile.means(steps);
    row["step2_counters"] = profile.report(steps);
    row["fog_parts"] = fog.export_data(steps);
    // Both step_times and phase_mean_ms must be in the row by now. A step mean of 5.0 ms with
    // phases adding up to 4.2 ms leaves 0.8 ms.
    row["phase_unlabelled_residual_mean_ms"] = row["step_times"]["mean_ms"].number() - sum_of(row["phase_mean_ms"]);
    row["attribution_note"] = "Current boundary progression/building queue work may be unlabelled; economy includes mixed boundary/task "
                              "work. Residual includes observer/caller overhead; no hot-path label edits.";
    return row;
}

Value::List TownBench::round(StepProfile::Clock microseconds, int32_t steps) {
    Value::List rows;
    for (const Job &job : jobs()) rows.push_back(run(job, steps, microseconds));
    return rows;
}
