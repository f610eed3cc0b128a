#pragma once
#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/vec2.h"

// People and riders are drawn larger than the match has them, and would stand in each other. Here they come apart in the
// picture: comrades shoulder to shoulder, fighters as far as their weapons reach.
class Crowd {
public:
    struct Body {
        int32_t slot;
        Vec2 at;
        Vec2 along;          // from the middle to the head of a horse; nothing for who has no length
        float radius;
        float reach = 0.0f;  // of what it strikes with, from its middle; 0: it doesn't fight hand to hand
        float yields = 1.0f; // how readily it gives way
        int32_t foe = -1;    // slot
        float length = 0.0f; // of `along`
    };
    // How far apart two who fight each other stand, by the weapon that one of them strikes with. 0 for what shoots.
    static float reach_of(std::string_view weapon);

    explicit Crowd(float widest) : tile_size(widest) {}  // nobody touches who is farther off than that
    void begin(int32_t slots);
    void add(const Body &body);
    void come_apart();

    std::vector<Body> bodies;

private:
    static constexpr int32_t TILES = 128;    // along each side; beyond them they begin anew
    int32_t tile(float metres) const;
    struct Pair {
        int32_t a, b;
    };
    void sort_by_tile();
    void find_neighbours();
    void face_foe(Body &body);
    static void part(Body &a, Body &b, float wanted);

    float tile_size;
    std::vector<int32_t> body_of;            // by slot
    std::vector<int32_t> first, next;        // of a tile, and of a body: the one before it there
    std::vector<Pair> neighbours;            // who touch or may soon
};
