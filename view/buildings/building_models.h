#pragma once
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/gfx/material.h"
#include "engine/gfx/model_file.h"
#include "view/buildings/building_table.h"

// The shape of a building: metres, y up, the ground at 0 and the middle of its ground at the origin.
struct BuildingModel {
    // What a part's shader reads of an instance.
    enum class Paint : uint8_t {
        PLAIN,     // nothing
        BUILDING,  // custom: the owner's colour, then how whole it is
        FIELD,     // custom: 0, 0, 0, how grown it is
    };
    struct Part {
        std::shared_ptr<Mesh> mesh;  // one surface
        std::shared_ptr<Material> material;
        Paint paint = Paint::PLAIN;
    };
    std::vector<Part> parts;         // empty: there is nothing to draw
    Box bounds;                      // without a dock's pier
    std::string stem;                // of the model file
    Transform from_file;             // from the file's space
    bool is_marker = false;          // a grey block: the art is missing
    std::string awaits;              // a file that is still to come: until then this is the nearest thing
    bool has_roof = true;            // for its flag and its hearth: not while it is built, nor where it has come down
    std::vector<Vec3> fire_spots;    // where a damaged building burns

    size_t triangles() const;
};

// The shapes of all buildings, each made when it is first asked for. The buildings, the one that is being placed and the
// menus' pictures share them: ask for `shared()` and keep it as long as you draw. Ask again for a shape each time, or
// copy it: it is forgotten when nobody has asked for a while.
class BuildingModels {
public:
    enum class Form : uint8_t {
        WHOLE,
        CUT,         // as far as it is rebuilt: stage 0 to 2
        RISING,      // under construction, with its scaffold: stage 0 to 2
        FOUNDATION,  // of walls and gates
        BROKEN,      // stage 1 and 2
        FALLEN,      // from its whole shape, a broken one (1 and 2) or an unfinished one
    };
    static constexpr int UNFINISHED = 3;
    struct Key {
        int kind = 0;       // row of BuildingTable
        int look = 0;       // age
        int neighbours = 0; // of a wall: see WallTable
        Form form = Form::WHOLE;
        int stage = 0;

        // One number for all of it, and back.
        int number() const { return (((kind * 10 + look) * 16 + neighbours) * 6 + int(form)) * 4 + stage; }
        bool operator==(const Key &) const = default;
        static Key numbered(int n) { return {n / 3840, n / 384 % 10, n / 24 % 16, Form(n / 4 % 6), n % 4}; }
    };

    static std::shared_ptr<BuildingModels> shared();

    // A finished building in an age; null for an unknown kind.
    //     auto model = BuildingModels::shared()->find("barracks", 3);
    const BuildingModel *find(std::string_view id, int look, int neighbours = 0);
    // A form that a building can't take on has no parts.
    const BuildingModel &at(const Key &key);
    bool has(const Key &key);  // making one takes up to 50 ms
    // Whether the pictures that a shape is made from are unpacked. If not, they are the next: that takes 20 ms at once.
    bool are_pictures_ready(const Key &key);
    // Called now and then. An age's pictures take some 100 MB, and a long match sees ten ages.
    void forget_unused();
    // When the file that a shape awaits has come, the shape is forgotten. One at a time, so that the picture doesn't stop.
    bool renew();
    // The match's clock, for ruins and wheat.
    void set_seconds(double seconds);
    Value::Dict metrics() const;  // of each shape that there is now

private:
    struct Piece {
        std::string path;
        double turn = 0.0;
    };
    BuildingModel make(const Key &key);
    BuildingModel authored(const Key &key);
    BuildingModel authored(std::string_view id, int look);
    BuildingModel wall(int neighbours, int look);
    BuildingModel pieces(std::string_view id, const std::vector<Piece> &wanted, int look);
    BuildingModel changed(const Key &key);

    struct Made {
        BuildingModel model;
        int asked = -1;  // the round in which it was last asked for; -1 while it is made
    };
    std::map<int, Made> made;
    int round = 0;
    std::map<std::string, std::shared_ptr<const ModelFile>> files;  // of what is put together from pieces
};
