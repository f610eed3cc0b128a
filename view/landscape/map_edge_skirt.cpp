#include "view/landscape/map_edge_skirt.h"

std::vector<Transform> MapEdgeSkirt::mirrors(double size_m, const Box &piece) {
    const auto is_near = [&](int side, double low, double high) { return side == 0 || (side < 0 ? low < FADE_M : high > size_m - FADE_M); };
    std::vector<Transform> result;
    for (const int x : {-1, 0, 1})
        for (const int z : {-1, 0, 1}) {
            if ((x == 0 && z == 0) || !is_near(x, piece.low.x, piece.high.x) || !is_near(z, piece.low.z, piece.high.z)) continue;
            Transform mirrored = Transform::scaled({x ? -1.0 : 1.0, 1, z ? -1.0 : 1.0});
            mirrored.origin = {x > 0 ? 2 * size_m : 0, 0, z > 0 ? 2 * size_m : 0};
            result.push_back(mirrored);
        }
    return result;
}

std::shared_ptr<Material> MapEdgeSkirt::mirrored(const Material &material) {
    auto made = std::make_shared<Material>(material);
    made->two_sided = true;
    return made;
}
