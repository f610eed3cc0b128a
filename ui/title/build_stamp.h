#pragma once
#include <string>

// Which build this is, as the title and the new-game card tell it; "" where nobody knows.
std::string build_stamp();
