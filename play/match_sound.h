#pragma once
#include <memory>
#include <vector>

#include "data/content.h"
#include "engine/scene/node.h"
#include "mapgen/map_data.h"
#include "play/hand/orders.h"
#include "sim/snapshot.h"

class Ambience;
class Announcer;
class AudioLayer;
class Music;
class RtsCamera;
class UnitVoice;

// All that a match sounds like, and who is told what: a match speaks to this node alone.
class MatchSound : public Node {
public:
    MatchSound(std::shared_ptr<const Content> content, const MapData &map, const RtsCamera &camera, int32_t local_player);
    static MatchSound *of(const Node &match);  // null before the match has been set up

    void consume(const SnapshotPtr &now);      // a step has ended
    void hear_trained();                       // who was trained in it answers
    void end(bool won);                        // the local player's match is over: told again and again, said once
    void menu_opened();
    void saved();
    void called(const std::vector<Ref> &own);  // units; the first one answers
    void ordered(const Orders::Result &result, const std::vector<Ref> &own);

    AudioLayer *effects;
    Music *music;
    Announcer *narrator;
    UnitVoice *voices;
    Ambience *ambience = nullptr;              // none without a display

    static double view_radius(double camera_distance);  // metres around the middle of the picture

protected:
    void entered() override;
    void frame(double seconds) override;

private:
    Vec2 focus() const;

    std::shared_ptr<const Content> content;
    const MapData &map;
    const RtsCamera &camera;
    int32_t local_player;
    SnapshotPtr current;
    bool ended = false;
};
