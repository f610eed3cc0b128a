#include "data/age_curve.h"

double AgeCurve::scale(const Value &economy, int32_t age) {
    const Value &curve = economy["balance_curve"];
    const Value::List &steps = curve["hp_attack_steps"].list();
    const double base = curve["base_age_index"].number();
    double total = 1.0;
    for (size_t i = 0; i < steps.size() && int32_t(i) < age; ++i) total *= steps[i].number();
    for (size_t i = 0; i < steps.size() && double(i) < base; ++i) total /= steps[i].number();
    return total;
}
