// Where water and land meet, alike for the ground and for the water's skin.
uniform sampler2D hydrology;  // see ShoreField
#ifdef FRAGMENT
// The field at a place. `edge`: metres to the shore and to the beach, above 0 in the water, and on sand and water; and how much
// farther up the land is bare.
vec4 field_at(vec2 place, out vec3 edge) {
    vec2 from = place;
#ifdef OUTSIDE
    vec2 past = outside(place);
    float away = length(past), share = smoothstep(0.0, 26.0, away), bend = textureLod(variety, vec2(away / 150.0, 0.37), 0.0).r - 0.5;
    from = edge_at(place) + 5.0 * share * bend * vec2(lessThan(past, past.yx));
#endif
    vec4 field = texture(hydrology, from / map_size);
    float e = (field.r - 0.5) * 32.0;
    edge = vec3(2.0 * (e + sign(e) * max(abs(e) - 6.0, 0.0) * 3.0), (field.b - 0.5) * 32.0, 0.0);
#ifdef OUTSIDE
    // All banks run straight on there. So the water bends within its bed, and the edge of the land above lies bare.
    float narrower = 0.8 * smoothstep(0.0, 2.5, away) + 1.7 * share, sandy = smoothstep(1.0, 4.0, edge.y - edge.x);
    edge.z = smoothstep(0.0, 8.0, away) * mix(0.55, 1.0, sandy) * (4.5 + 8.0 * (textureLod(variety, place / 47.0, 0.0).g - 0.5));
    edge += vec3(-narrower, edge.z * sandy - narrower, 0.0);
#endif
    return field;
}
#endif
