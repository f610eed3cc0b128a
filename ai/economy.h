#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "ai/asked.h"
#include "ai/controller.h"
#include "ai/perception.h"
#include "ai/rival.h"
#include "ai/rival_view.h"
#include "ai/town/perils.h"

// A computer player. At each of its decisions it reads what it can see, runs the plans of its controller one after the
// other, and then does the daily work of its town itself. All its orders leave through `send`.
//
//   economy.cpp           when it decides, and the order of work
//   economy_orders.cpp    orders, their budget and receipts; what failed and isn't tried again for a while
//   economy_building.cpp  where buildings go, who builds them, foundations that don't grow
//   economy_ages.cpp      when it goes on to the next age
//   economy_citizens.cpp  citizens, their jobs, farms and granaries
//   economy_army.cpp      what it does for war when no plan does it
class RivalEconomy final : public Rival {
public:
    static constexpr int64_t OPENING_STEPS = 900;
    static constexpr int32_t CITIZEN_TRAIN_CAP = 60;

    RivalEconomy(const RivalSeat &seat, std::shared_ptr<const Content> content);

    // Who plays, and how.
    int32_t player = -1;
    std::string level = "standard";
    bool baseline = false;                   // without the battle sense
    std::string personality;
    Value level_row;                         // with the personality's changes
    Controller controller;
    // Who does what: the plans of the controller, or the host itself in its plain way.
    bool opening_plan = true, resignation_enabled = true;
    bool scouting_enabled = true, army_plan_enabled = true, waves_enabled = true, defence_enabled = true;
    bool rebuild_enabled = true, expansion_enabled = true, endgame_enabled = true, populating_enabled = true;

    // One decision. Everything here starts afresh with the next, but `cap_mode`, `rich` and `saving` are asked before
    // they are worked out again: who reads them then gets the last decision's.
    Memo<RivalView> seen;
    Memo<Asked> asked;
    Memo<const RivalChannel *> transport;    // null between decisions
    std::array<double, RESOURCES> budget{};  // what is left of the stock it began with
    int32_t reserved = 0;                    // population that this decision's training takes; after the plans also its queues'
    int32_t citizen_orders = 0;
    bool cap_mode = false, rich = false;     // see ArmyPlan
    bool saving = false;                     // the next age could be paid for and wasn't ordered: others hold back
    bool advance_open = true;                // the next age can be ordered once there is the money
    OrderedMap<std::string, bool> planned;   // kinds of building that were ordered
    OrderedMap<UnitKey, int32_t> planned_farms;  // by granary
    OrderedMap<UnitKey, bool> planned_workers;   // citizens who got something to do
    OrderedMap<UnitKey, bool> ordered_now;       // units whose order must stand
    OrderedMap<UnitKey, bool> claimed_towns;     // whose training Recruitment took over
    OrderedMap<int32_t, int32_t> site_sent;  // citizens sent to a site
    std::vector<double> need_split;          // per resource, in percent; empty until Jobs has written it

    // What it keeps in mind.
    struct Job {
        enum class Field : uint8_t { NONE, SITE, FOREST_CELL, BUILDING };  // BUILDING: a farmer, by his granary
        int32_t resource = -1;
        Field field = Field::NONE;
        int32_t target = -1;
        explicit operator bool() const { return field != Field::NONE; }
        bool farms() const { return field == Field::BUILDING; }
        MEMBERS(resource, field, target)
    };
    struct Receipt {
        int64_t step = 0;
        Command command;
        std::string reason;                  // empty when it was accepted
        bool sent = false;                   // it reached the match
        MEMBERS(step, command, reason, sent)
    };
    int64_t next_step = 0;                   // of the next decision
    OrderedMap<UnitKey, Job> jobs;
    Perils perils;
    std::vector<Receipt> receipts;           // the last 256, oldest first
    OrderedMap<std::string, int64_t> ordered_kind;  // when a kind of building was last ordered
    int32_t army_short = -1;                 // what ArmyPlan lacked for a soldier, and when
    int64_t army_short_step = -1000000;
    Price renewal_price{};                   // of the first old arms that it couldn't renew yet
    bool sea_invasion = false;               // the enemy is reached by sea; written by Naval
    Value age_row;                           // of this decision; while the plans run, still of the last one

    // Between decisions: whose turn it is, and where a paused decision goes on.
    bool completed(const SnapshotPtr &snapshot, const RivalChannel &channel, const Pause &pause) override;
    bool resume(const Pause &pause) override;
    std::string save() const override;
    std::string restore(std::string_view bytes) override;
    void move_ages() override;
    std::string fault() const;

    const Content &content() const { return *rules.value; }
    const std::shared_ptr<const Content> &shared_content() const { return rules.value; }
    const RivalView &view() const { return seen.value; }
    bool opening() const { return view().step < OPENING_STEPS; }
    int64_t steps_of(std::string_view key, double fallback = 0.0) const;  // a level's time in seconds
    static int64_t steps(double seconds);

    // Orders. True when the match accepted it.
    bool send(const Command &command);
    // A plan has sent a citizen to gather, and he is missed when he doesn't arrive. With `mark` nobody else gives him orders
    // in this decision; with `keeps` it becomes his job.
    void note_sent(const RivalView::Unit &citizen, const Job &destination, bool mark = true, bool keeps = false);
    int32_t shortage() const;                // the resource that orders lacked most, or -1
    bool source_failed(const Job &source) const;
    void mark(Ref unit) { planned_workers[key_of(unit)] = true; }  // a citizen who has something to do now
    bool free_hand(const RivalView::Unit &citizen) const {         // neither at work nor given something to do
        return !citizen.busy() && !planned_workers.contains(key_of(citizen.ref));
    }

    // Buildings.
    std::vector<const RivalView::Building *> buildings(std::string_view id) const;  // unfinished ones too
    const RivalView::Building *building_at(int32_t slot) const;
    const RivalView::Building *town() const { return first("town_centre", false); }
    const RivalView::Building *first(std::string_view id, bool finished) const;
    bool unfinished(std::string_view id) const;  // one is ordered or being built
    // Searches the ground round a point and sends the citizen to build. With `widen` it looks further out when the first
    // circle is full. Each kind is built once a decision.
    bool construct(std::string_view id, Vec2 near, double radius, const RivalView::Unit *worker, bool widen = false);
    bool construct_cell(std::string_view id, int32_t cell, const RivalView::Unit *worker);
    const RivalView::Unit *builder_for(Vec2 at) const;
    const RivalView::Unit *wood_cutter(Vec2 at) const;
    const RivalView::Building *settlement_near(Vec2 at) const;

    // The next age.
    const Value &advance_row_for_next_age() const;  // null when there is none to plan for
    bool age_reserve_due(const Value &row) const;
    bool guarded(const Value &row) const;    // it has the soldiers it needs before it saves

    // Citizens and food.
    Job target(int32_t resource, Vec2 at);   // where to gather it; none when nothing is known
    const RivalView::Site *nearest_site(SiteKind kind, Vec2 at, bool only_workable = false) const;
    const RivalView::Site *best_food(Vec2 at);
    bool has_source(int32_t resource);
    bool on_foot(Vec2 at) const;             // whether the town's people get there; walls and woods don't count
    static double drop_distance(Vec2 position, const std::vector<Vec2> &drops, Vec2 fallback);
    const std::vector<Vec2> &food_drops();   // where it can be brought
    static Command gather_order(const RivalView::Unit &citizen, const Job &destination);
    bool farm_dispatch(const RivalView::Unit &citizen);
    const RivalView::Building *farm_parent(const RivalView::Unit &citizen) const;
    bool granary_ready() const { return first("granary", true) != nullptr; }
    bool food_infrastructure_pending() const;

    // The citizen that a town trains now; null when it offers none.
    const CommandEntry *citizen_entry(const RivalView::Building &town);

    // Soldiers.
    bool move_home(const std::vector<Ref> &units, Vec2 home);
    Vec2 scout_waypoint(Vec2 home, int32_t index) const;
    int32_t reserved_soldiers() const;       // in training, by population

    MEMBERS(player, level, baseline, personality, level_row, controller, opening_plan, resignation_enabled,
            scouting_enabled, army_plan_enabled, waves_enabled, defence_enabled, rebuild_enabled, expansion_enabled,
            endgame_enabled, populating_enabled, seen, asked, transport, budget, reserved, citizen_orders, cap_mode, rich,
            saving, advance_open, planned, planned_farms, planned_workers, ordered_now, claimed_towns, site_sent,
            need_split, next_step, jobs, perils, receipts, ordered_kind, army_short, army_short_step, renewal_price,
            sea_invasion, age_row, ordinals, next_ordinal, failed_sources, last_sent, stranded, retries, full_bands,
            foundations, heard, age_seen, age_since,
            threat_step, last_bell_step, army_phase, army_group, army_group_size, next_press, press_index, scout_last,
            scout_index, pending_jobs, farm_no_plot, stage, next_row, newest, perception, ground, food, offers, rules)

private:
    struct LastSent {
        int64_t source = 0;
        int64_t step = 0;
        MEMBERS(source, step)
    };
    struct Growth {
        double progress = 0.0;
        int64_t step = 0;                    // when it last grew
        MEMBERS(progress, step)
    };
    // What the placement search knows of the own buildings, for one view.
    struct Ground {
        int64_t step = -1;
        std::vector<int32_t> at_slot;        // index into the view's buildings by slot, -1 for others
        std::vector<int32_t> granaries;      // the cells under their centres
        std::vector<uint8_t> built;          // per cell; without fields
    };
    struct Food {
        int64_t step = -1;
        OrderedMap<int32_t, int32_t> workers;  // by site
        std::vector<Vec2> drops;
        std::vector<int32_t> ranking;        // indices into the view's sites, best first
        std::array<int32_t, 3> room{};
        std::array<double, 3> rate{};
    };

    // economy.cpp
    bool think(const Pause &pause);
    bool next_part();                        // false: the decision has ended
    void hear(const Snapshot &snapshot);
    void begin_decision();
    void number_citizens();
    void end_decision();
    // economy_orders.cpp
    static int64_t source_key(const Job &source) { return int64_t(source.field) << 32 | uint32_t(source.target); }
    static int64_t work_key(Job::Field field, int32_t at);
    bool workable(const Job &source) const;
    int64_t retry_key(const Command &command) const;
    int64_t place_key(std::string_view id, int32_t cell) const;
    bool placement_blocked(int64_t key) const;
    void note_placement_refusal(int64_t key, std::string_view reason);
    int64_t retry_steps() const;
    void learn_failed_sources();
    // economy_building.cpp
    enum class Found : uint8_t { NOTHING, PLACED, GIVE_UP };
    const Ground &own_ground() const;
    Found search_band(std::string_view id, Vec2 near, double inner, double outer, const RivalView::Unit &worker);
    bool order_building(std::string_view id, int32_t cell, const RivalView::Unit &worker);
    int32_t granary_spot(Vec2 near);
    void tend_foundations();
    // economy_ages.cpp
    double age_seconds(std::string_view key, const Value &row, double fallback) const;
    double seconds_in_age() const;
    const CommandEntry *advance_entry();     // of the first finished town centre that has one
    bool age_played() const;
    bool rich_at_cap() const;
    bool advance_requirements_met(const Value &row) const;
    void advance_age();
    void purchases();
    const CommandEntry *open_line(const RivalView::Building &building, Command &order);
    bool has_of_line(std::string_view line) const;
    bool kind_offers(const RivalView::Building &building, const Value &purchase);
    // economy_citizens.cpp
    Job nearest_wood(Vec2 at) const;
    Food &food_now();
    std::vector<int32_t> food_ranking(const Food &food, Vec2 at) const;
    bool food_is_blocking() const;
    bool farm_planner() const { return level_row["farm_planner"].boolean(); }
    int32_t farmers_at_plots() const;
    int32_t citizen_train_cap() const;
    std::array<int32_t, RESOURCES> count_jobs();
    void assign_jobs(Vec2 home);
    void train(const RivalView::Building &town);
    void house_and_barracks(Vec2 home);
    void settle_at_sites(Vec2 home);
    void buy();
    void build_granary(Vec2 home);
    void move_into_settlement(Vec2 home);
    // economy_army.cpp
    void military(Vec2 home);
    void raise_alarm(Vec2 home);
    void scout(Vec2 home);
    void train_army(Vec2 home);
    void ensure_rams(Vec2 home);
    void check_pullback(Vec2 home);
    void maybe_attack(Vec2 home);
    Vec2 attack_target(Vec2 home) const;
    std::string_view desired_role() const;   // "mixed" while no enemy is in sight

    OrderedMap<UnitKey, int32_t> ordinals;       // in which order the citizens came: 1, 2, 3; never used again
    int32_t next_ordinal = 1;
    OrderedMap<int64_t, int64_t> failed_sources;  // until when they are left alone
    OrderedMap<UnitKey, LastSent> last_sent;
    OrderedMap<UnitKey, bool> stranded;      // citizens who didn't arrive the last time
    OrderedMap<int64_t, int64_t> retries;    // until when an order that found no room isn't tried again
    OrderedMap<std::string, int64_t> full_bands;
    OrderedMap<UnitKey, Growth> foundations;
    std::vector<Heard> heard;                // since the last decision
    int32_t age_seen = -1;
    int64_t age_since = 0;
    int64_t threat_step = -1, last_bell_step = -1000000;
    int32_t army_phase = 0;
    std::vector<Ref> army_group;
    int32_t army_group_size = 0;
    int64_t next_press = 0;
    int32_t press_index = 0;
    OrderedMap<UnitKey, int64_t> scout_last;     // by scout: the step of the last order
    OrderedMap<UnitKey, int32_t> scout_index;    // and which waypoint comes next
    OrderedMap<UnitKey, Job> pending_jobs;
    bool farm_no_plot = false;               // a granary had no free field in this decision

    Memo<int32_t> stage;                     // of the running decision
    Memo<Value> next_row;                    // what the plans get
    Memo<SnapshotPtr> newest;
    Memo<Perception> perception;
    mutable Memo<Ground> ground;
    Memo<Food> food;
    Memo<OrderedMap<std::string, bool>> offers;
    Memo<std::shared_ptr<const Content>> rules;
};
