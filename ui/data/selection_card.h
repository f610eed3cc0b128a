#pragma once
#include <cstdint>
#include <string>
#include <string_view>

#include "data/content.h"
#include "player/selection.h"
#include "ui/data/hud_snapshot.h"

// From what the player has chosen to the card that tells of it. Everything comes from the snapshot of a step.
class CardWriter {
public:
    CardWriter(const Snapshot &now, const Content &content, int32_t player, int32_t end_age);

    SelectionCard card(const Selection &chosen) const;
    // How the side's town is doing; also for whoever looks for the next idle building.
    SelectionCard town() const;

    static std::string_view unit_glyph(const Value &unit);  // for kinds without a picture

private:
    std::string_view building_id(int32_t slot) const;
    bool lives(Ref building) const;
    double bonus(int32_t moved_in) const;  // on what mines bring in
    void group(const std::vector<Ref> &units, SelectionCard &card) const;
    void unit(Ref unit, SelectionCard &card) const;
    std::string cargo_text(const std::vector<Ref> &units) const;  // of all of them together, "" for those who carry nobody
    void building(const Selection &chosen, SelectionCard &card) const;
    void site(int32_t site, SelectionCard &card) const;
    std::string queue_id(size_t entry) const;
    std::string queue_name(size_t entry) const;
    std::string rally_text(int32_t slot) const;
    std::string inside_text(std::string_view id, int32_t moved_in, int32_t sheltering) const;
    std::string inside_tip(std::string_view id) const;
    std::string bonus_text(int32_t site) const;

    const Snapshot &now;
    const Content &content;
    const Value &economy, &populating;
    int32_t player, end_age;
};
