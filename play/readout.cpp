#include "play/readout.h"

#include <cstdio>

#include "engine/core/json.h"
#include "engine/platform/page.h"

Readout::Readout() {
    name = "readout";
    metrics_ = {{"scene", ""}, {"ready", false}, {"done", false}, {"steps", 0}, {"units", 0}, {"units_alive", 0}};
    for (const char *key : {"fps", "frame_ms", "step_mean_ms", "step_p95_ms", "step_max_ms", "sim_frame_max_ms", "renderer_cpu_ms",
                            "renderer_cpu_mean_ms", "renderer_cpu_max_ms", "draw_calls"})
        metrics_[key] = Value();
    metrics_["state_hash"] = "";
    metrics_["shadow_mode"] = "unknown";
}

void Readout::entered() {
    Layer &layer = make<Layer>(100);  // above the match, below the loading card
    layer.name = "readout";
    Label &label = layer.make<Label>("", 18.0f);
    label.set_shadow(Colour{0, 0, 0, 1}, {1, 1});
    label.place({{12, 12}, {900, 60}});
    line = Weak<Label>(&label);
    set_shown(shown);
    publish({});
}

void Readout::set_shown(bool on) {
    shown = on;
    if (line) line->set_visible(on);
}

void Readout::use_counter(bool on, bool with_details) {
    details = with_details;
    counter = on || with_details;
    set_shown(counter);
    if (counter && line) {
        line->set_font_size(15);
        line->set_align(Align::END);
        line->anchor({1, 0, 1, 0}, {details ? -560.0f : -220.0f, 64, -14, details ? 140.0f : 90.0f});
    }
    publish({});
}

std::string Readout::text() const {
    const Value all(metrics_);
    const auto figure = [&](const char *key, int decimals) -> std::string {
        const Value &value = all[key];
        if (!value.is_number()) return "\u2014";
        char text[40];
        std::snprintf(text, sizeof text, "%.*f", decimals, value.number());
        return text;
    };
    if (counter && details && !all["details"].text().empty()) return all["details"].text();
    if (counter) return figure("fps", 0) + " fps \u00b7 " + figure("frame_ms", 2) + " ms";
    return all["scene"].text() + " | FPS " + figure("fps", 2) + " | frame " + figure("frame_ms", 2) + " ms\nstep mean " + figure("step_mean_ms", 2) +
           " / p95 " + figure("step_p95_ms", 2) + " ms | alive " + figure("units_alive", 0) + "/" + figure("units", 0) + " | step " + figure("steps", 0);
}

void Readout::publish(const Value::Dict &values) {
    for (const Value::Entry &entry : values) metrics_[entry.key] = entry.value;
    if (line) line->set_text(text());
    if (!Page::exists()) return;
    const std::string json = write_json(metrics_);
    Page::publish("__tolvarMetrics", json);
    if (Value(metrics_)["done"].boolean()) Page::publish("__tolvarBench", json);
}
