#pragma once
#include <array>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "player/selection.h"
#include "ui/data/grid_layout.h"
#include "ui/data/hud_snapshot.h"

// The buttons for what is chosen: a grid in tabs and pages, a row of plain orders, and the one that leads to the next
// age. Whether something can be done is the match's own word; here it is only put in its place.
class CommandGrid {
public:
    struct Subject {
        const Selection &chosen;
        std::vector<CommandEntry> entries;  // that the match offers for it
        const World &world;                 // asked about bargains and improvements alone
        const Snapshot &now;
        int32_t player = 0;
        int32_t formation = 0;              // in force
    };
    void build(Subject subject);

    std::array<HudCommand, 10> commands;    // of the open page
    std::vector<HudCommand> orders;
    HudCommand advance;
    std::vector<HudTab> tabs;
    std::string tab;                        // the open one, "" when there is none
    int32_t page = 0;                       // in it
    bool awaits_upgrade = false;            // the building could train, but nobody whom the side may train today
    bool locked = false;                    // the gate

    int32_t page_count() const { return std::max(1, int32_t(pages.size())); }
    void next_page();                       // over all tabs
    bool press(std::string_view tab_id);    // opens it, or turns its page; false when it isn't offered

private:
    struct Page {
        std::string_view tab;
        int32_t page = 0;
    };
    using Groups = std::map<std::string_view, GridLayout::Records>;  // by tab
    using Slots = std::map<std::string_view, HudCommand>;            // of the order row

    void sort_in(const Subject &subject, const CommandEntry &entry, Groups &groups, Slots &slots);
    void add_market(const Subject &subject, Groups &groups) const;
    void set_advance(const Subject &subject, const CommandEntry &entry);
    void show(const Groups &groups, const std::string &subject_key);

    // Of the subject that is being built.
    bool units = false, citizens = false, traders = false, foundation = false;
    std::string building;                   // its id, "" without one

    std::string last_subject;
    bool traded = false;                    // the last build offered bargains
    std::vector<Page> pages;
};
