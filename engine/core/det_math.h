#pragma once
#include "engine/core/vec2.h"

// The only trigonometry of the simulation, the rivals and the maps. The system's own sine gives other last bits on
// other machines, and then two players see two matches.
//
// A heading h is the direction (sin h, cos h): 0 points along +z, a quarter turn along +x.
// A bearing a round a centre is the direction (cos a, sin a).
namespace DetMath {

inline constexpr double PI = 3.141592653589793;
inline constexpr double TAU = 6.283185307179586;

double sine(double x);
double cosine(double x);
Vec2 sin_cos(double a);  // the direction of heading a
double arctan2(double y, double x);
double arctangent(double x);

Vec2 from_angle(double a);             // the direction of bearing a
Vec2 rotated(Vec2 v, double a);        // turns +x toward +z
double angle(Vec2 v);                  // the bearing of v
double angle_to(Vec2 a, Vec2 b);       // signed, from a to b

double exponential(double x);
double logarithm(double x);            // natural
double power(double base, double exponent);  // for a base above 0

}  // namespace DetMath
