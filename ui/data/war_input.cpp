#include "ui/data/war_input.h"

#include "engine/core/contains.h"

std::vector<WarInput::Request> WarInput::requests(const CommandEntry &entry) {
    std::vector<Request> rows;
    const auto add = [&](std::string name) -> Request & {
        rows.emplace_back();
        rows.back().entry = entry;
        rows.back().name = std::move(name);
        return rows.back();
    };
    if (entry.type == Action::STANCE) {
        for (const char *stance : {"aggressive", "defensive", "hold_ground", "no_attack"}) add(stance).stance = stance;
    } else if (entry.type == Action::BELL) {
        add(entry.clear ? "all_clear" : "bell");
    } else {
        add(entry.id.empty() ? std::string(name_of(entry.type)) : entry.id);
    }
    return rows;
}

bool WarInput::awaits_place(const CommandEntry &entry, bool of_units) {
    constexpr std::string_view OF_THE_PLACE[] = {"invalid_command", "cannot_move_here", "no_shore"};
    const Aim aim = kind_of(entry.type).aim;
    return (entry.type == Action::RALLY || (of_units && (aim == Aim::PLACE || aim == Aim::FRIEND))) && contains(OF_THE_PLACE, entry.reason);
}

bool WarInput::is_for_soldiers(Action type) { return type == Action::GUARD || kind_of(type).task == Task::FIGHT; }

Command WarInput::command(const Request &request) {
    Command command;
    command.type = request.entry.type;
    if (!request.entry.id.empty()) command.id = request.entry.id;
    if (command.type == Action::STANCE) command.stance = request.stance;
    if (command.type == Action::BELL) command.clear = request.entry.clear;
    if (command.type == Action::CANCEL) command.cancel_foundation = true;  // entries of a queue are cancelled where they are shown
    if (command.type == Action::IMPROVE) command.attribute = request.attribute;
    if (command.type == Action::TRAIN && request.count) command.count = *request.count;
    if (request.position && request.position->is_finite()) command.position = *request.position;
    return command;
}
