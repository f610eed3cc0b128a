#pragma once

class Node;

// Whatever a match shows in its first picture, prepared by the graphics card while the match is made. Some drivers take longer
// for that than for the picture.
namespace FirstLooks {
void begin(const Node &below);  // the driver compiles
void draw(Node &below);         // and now it makes them ready, which it does only for what is drawn; nobody sees it
}  // namespace FirstLooks
