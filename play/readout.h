#pragma once
#include <string>

#include "engine/core/value.h"
#include "engine/ui/label.h"

// Figures of the run: a line of text above the picture, and in a page two globals that tests read.
class Readout : public Node {
public:
    Readout();

    const Value::Dict &metrics() const { return metrics_; }
    void publish(const Value::Dict &values);  // a key keeps its last value
    // The player's own counter, in the upper right corner; with details it shows the text that comes as "details".
    void use_counter(bool on, bool with_details = false);
    void set_shown(bool on);
    std::string text() const;

protected:
    void entered() override;

private:
    Value::Dict metrics_;
    bool counter = false, details = false, shown = true;
    Weak<Label> line;
};
