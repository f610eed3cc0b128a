// Draws all symbols of the interface as a sheet, at 64 and at 32 pixels: the painted pictures, and below them what shows
// without any.
//
//     SDL_VIDEODRIVER=offscreen build/release/tools/icons icons.png
#include <fstream>

#include "engine/ui/panel.h"
#include "engine/ui/stage.h"
#include "ui/art/art_bindings.h"
#include "ui/art/glyph.h"
#include "ui/art/symbols.h"
#include "ui/art/ui_theme.h"

// Gives each symbol a cell of a grid, with its painted picture in two sizes, its glyph in the same
// two below, and its name at the foot. One frame is run before the picture is written to the path
// given, or to icons.png.
int main(int count, char **arguments) {
    constexpr int COLUMNS = 13;
    constexpr float WIDTH = 112, HEIGHT = 166;
    Window::Options options;
    options.width = int(COLUMNS * WIDTH);
    // Eight rows of 13 hold 104 symbols; a further one would be placed below the window's edge.
    options.height = int(HEIGHT * 8);
    Window window(options);
    Stage stage(window);
    Layer &layer = stage.root().make<Layer>();
    Plate ground;
    ground.fill = Colour::hex("171f1c");
    layer.make<Panel>(std::make_shared<const Plate>(ground)).place({{}, window.size()});

    int at = 0;
    for (const char *symbol : Symbols::all()) {
        // Cells fill row by row: symbol 15 is in column 2 of row 1, with its corner at 224, 166.
        const Point corner{float(at % COLUMNS) * WIDTH, float(at / COLUMNS) * HEIGHT};
        ++at;
        float y = 4;
        for (const bool painted : {true, false}) {
            float x = 4;
            for (const float size : {64.0f, 32.0f}) {
                const Rect place{corner + Point{x, y}, {size, size}};
                if (painted) layer.make<PictureBox>(ArtBindings::order_icon(symbol)).place(place);
                else layer.make<Glyph>(symbol).place(place);
                x += size + 4;
            }
            y += 70;
        }
        Label &name = layer.make<Label>(symbol, 12.0f);
        name.set_font(UiTheme::body(450));
        name.place({corner + Point{4, y}, {WIDTH - 8, 18}});
    }
    stage.run_frame(0.0);
    std::ofstream(count > 1 ? arguments[1] : "icons.png", std::ios::binary) << stage.picture().png();
}
