#pragma once
#include <type_traits>
#include <utility>

// What a match needs to go on alike is saved and digested. These two are the exceptions, told by a member's type.
template <class T> struct Unhashed {  // saved, but not compared: it follows from the rest, or shows there soon
    T value{};
    T &operator*() { return value; }
    const T &operator*() const { return value; }
    T *operator->() { return &value; }
    const T *operator->() const { return &value; }
};
template <class T> struct Memo {  // neither: can be thrown away at any time without changing the match
    T value{};
    T &operator*() { return value; }
    const T &operator*() const { return value; }
    T *operator->() { return &value; }
    const T *operator->() const { return &value; }
};

// MEMBERS(a, b, c) lists the state of a class, once, for save, restore and digest. The binding needs exactly as many
// names as the class has members, so a forgotten one doesn't compile where the class is walked; `self.a` catches a
// wrong name. A class without state has no list.
#define MEMBERS(...)                                        \
    static void members(auto &self, auto &&visit) {         \
        { [[maybe_unused]] auto &[__VA_ARGS__] = self; }    \
        RESCAN(VISIT_FIRST(__VA_ARGS__))                    \
    }
#define VISIT_FIRST(name, ...) visit(#name, self.name); __VA_OPT__(VISIT_REST NOTHING_YET (__VA_ARGS__))
#define VISIT_REST() VISIT_FIRST
#define NOTHING_YET ()
// Each rescan unfolds one more name: 4 to the power of 4 are enough for 256.
#define RESCAN(...) RESCAN_64(RESCAN_64(RESCAN_64(RESCAN_64(__VA_ARGS__))))
#define RESCAN_64(...) RESCAN_16(RESCAN_16(RESCAN_16(RESCAN_16(__VA_ARGS__))))
#define RESCAN_16(...) RESCAN_4(RESCAN_4(RESCAN_4(RESCAN_4(__VA_ARGS__))))
#define RESCAN_4(...) RESCAN_1(RESCAN_1(RESCAN_1(RESCAN_1(__VA_ARGS__))))
#define RESCAN_1(...) __VA_ARGS__

// Whether a class has a list, also a private one's public list.
template <class T>
concept Listed = requires(T &value) { T::members(value, [](const char *, auto &) {}); };
