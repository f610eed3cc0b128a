#pragma once
#include "engine/ui/control.h"

// Places its visible children side by side (RowBox) or one below the other (ColumnBox), each as large as it needs.
class RowBox : public Control {
public:
    explicit RowBox(float gap = 4.0f) : gap(gap) { pointer = Pointer::IGNORES; }
    float gap;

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
