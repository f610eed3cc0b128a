#pragma once
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "engine/ui/label.h"
#include "engine/ui/scroll_bar.h"
#include "ui/tree/tech_tree_info.h"

// The technology tree as one large sheet: ages down, buildings across. It covers the screen and takes every key until
// it is closed. What it shows is drawn once and only moved by scrolling.
//
// tech_tree.cpp        frame, keys, scrolling
// tech_tree_paint.cpp  the sheet, the buildings above it, the ages beside it
class TechTree : public Control {
public:
    struct Options {
        std::shared_ptr<const Content> content;
        int32_t first_age = 0, last_age = 9;  // of the match
        int32_t age_now = -1;                 // of the player; -1 outside a match
        Colour accent = Colour::hex("55c8bb");
        std::function<void()> on_close;
    };
    explicit TechTree(Options options);

    static constexpr float LANE = 68, BOX = 64, ICON = 46, ROW = 90, BOX_TOP = 8, GROUP_GAP = 12, HEADER = 70;
    static float zoom_for(float height, size_t ages, bool phone);

    // Something is named by its key: see TechTreeInfo::of().
    void point_at(const std::string &key);    // "" for nothing
    void pin(const std::string &key);         // the same one again lets it go
    const std::string &chosen() const { return pinned.empty() ? focus : pinned; }
    std::set<std::string> lit() const;        // all that leads to what is chosen, and all that it leads to
    std::string key_at(Point at) const;       // on the sheet

    void scroll_to(Point to);                 // this point of the sheet to the upper left corner
    Point offset() const { return offset_; }
    Value::Dict metrics() const;
    const TechTreeModel model;

protected:
    void arrange() override;
    void input(InputEvent &event) override;
    bool pressed(const InputEvent &, Point) override { return true; }
    bool wheeled(const InputEvent &, Point) override { return true; }

private:
    // A window onto a part that is drawn whole and moved below it.
    class View;
    class Part;
    enum class Where : uint8_t { SHEET, HEADER, RAIL };
    using Paint = void (TechTree::*)(Drawing &) const;

    void build();
    void build_title(Control &all);
    Control &view(Control &all, Where where, Rect at, Point size, Paint paint);  // the part that moves
    std::string key_under(Where where, Point at) const;
    void relight();
    void fill_info();

    void paint_sheet(Drawing &to) const;
    void paint_links(Drawing &to, const std::set<std::string> &lit) const;
    void paint_box(Drawing &to, const TechTreeModel::Item &item, bool lit) const;
    void paint_header(Drawing &to) const;
    void paint_rail(Drawing &to) const;
    Rect box_of(const TechTreeModel::Item &item) const;
    std::shared_ptr<Texture> picture(const char *action, const std::string &id, int32_t age) const;
    float group_left(const TechTreeModel::Group &group) const;
    float lettering(const std::shared_ptr<Font> &font, const std::string &name, float largest, float smallest, float width) const;
    // Centred lines, the first one at this height.
    void words(Drawing &to, const std::shared_ptr<Font> &font, const std::string &text, float size, Rect at, size_t most, Colour ink,
               bool middle = true) const;

    const Options options;
    const std::shared_ptr<const Content> content;
    std::map<std::string, std::string> names;   // shown ones, by key
    Point sheet_size, offset_, built_for;
    bool phone = false;      // what is told stands beside the sheet, else below it
    bool compact = false;    // there is little room
    bool fingers = false;    // opened it
    float title_high = 0;
    std::string focus, pinned;
    Weak<Control> sheet, header, rail, info;
    Weak<ScrollBar> across, down;
};
