#pragma once
#include "engine/ui/control.h"

// Places its visible children side by side (RowBox) or one below the other (ColumnBox), each as large as it needs. What
// room is left goes to those that stretch.
class RowBox : public Control {
public:
    explicit RowBox(float gap = 4.0f) : gap(gap) { pointer = Pointer::IGNORES; }
    float gap;
    Insets margin;

protected:
    RowBox(float gap, bool down) : gap(gap), down(down) { pointer = Pointer::IGNORES; }
    void arrange() override;
    Point content() const override;

private:
    bool down = false;
};

class ColumnBox : public RowBox {
public:
    explicit ColumnBox(float gap = 4.0f) : RowBox(gap, true) {}
};

// Rows of so many children; each column is as wide as its widest.
class GridBox : public Control {
public:
    explicit GridBox(int columns, float gap = 4.0f) : columns(columns), gap(gap) { pointer = Pointer::IGNORES; }
    int columns;
    float gap;

protected:
    void arrange() override;
    Point content() const override;

private:
    struct Sizes {
        std::vector<float> widths, heights;
    };
    Sizes sizes() const;
};

// Holds its one child in the middle.
class Centre : public Control {
public:
    Centre() { pointer = Pointer::IGNORES; }

protected:
    void arrange() override;
    Point content() const override;
};
