#pragma once
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Which model shows a building in an age. A stem is the model's file name without folder and ending: the same house may
// serve two ages.
namespace BuildingLooks {

// "" when there is none for the pair.
std::string_view stem(std::string_view building, std::string_view age);

struct Delivered {
    std::string_view stem, building, age;
};
// Every model once, with the first building and age that it shows: the early ages first.
const std::vector<Delivered> &delivered();

}  // namespace BuildingLooks
