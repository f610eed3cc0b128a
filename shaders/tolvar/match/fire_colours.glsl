// Fire, 0 to 1, as it is shown: no tone curve after it, which would make it pink. Dark red, orange, yellow, nearly white.
vec3 fire(float heat) {
    vec3 c = mix(vec3(0.20, 0.045, 0.03), vec3(0.78, 0.17, 0.04), smoothstep(0.0, 0.30, heat));
    c = mix(c, vec3(1.0, 0.50, 0.10), smoothstep(0.25, 0.55, heat));
    c = mix(c, vec3(1.0, 0.81, 0.36), smoothstep(0.50, 0.78, heat));
    return mix(c, vec3(1.0, 0.97, 0.80), smoothstep(0.75, 1.0, heat));
}
