#include "play/war_input.h"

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

Command WarInput::command(const Request &request) {
    Command command;
    command.type = request.entry.type;
    if (!request.entry.id.empty()) command.id = request.entry.id;
    if (command.type == Action::STANCE) command.stance = request.stance;
    if (command.type == Action::BELL) command.clear = request.entry.clear;
    if (command.type == Action::IMPROVE) command.attribute = request.attribute;
    if (command.type == Action::TRAIN && request.count) command.count = *request.count;
    if (request.position && request.position->is_finite()) command.position = *request.position;
    return command;
}
