#include "view/units/body_registry.h"

#include <cmath>

#include "engine/core/files.h"
#include "engine/core/json.h"
#include "engine/gfx/stored.h"
#include "view/runtime_asset_errors.h"
#include "view/units/hint_models.h"
#include "view/units/unit_bundle_audit.h"

namespace BodyRegistry {
static bool are_equal(const Value &a, const Value &b) {  // 2 is as good as 2.0 here
    if (a.is_number() && b.is_number()) return a.number() == b.number();
    if (!a.is<Value::List>() || !b.is<Value::List>()) return a == b;
    if (a.list().size() != b.list().size()) return false;
    for (size_t i = 0; i < a.list().size(); ++i)
        if (!are_equal(a.at(i), b.at(i))) return false;
    return true;
}

bool valid_manifest(const Value &manifest) {
    static const Value::Dict REQUIRED{{"version", 1}, {"bones", 13}, {"frames", 32}, {"animation_width", 26},
        {"animation_height", Hints::ROLE_COUNT * 192}, {"cpu_animation_image", "animation_image.res"}, {"cpu_animation_version", 1},
        {"clips", Value::List{"idle", "walk", "strike", "die", "generic_work", "walk_carry"}},
        {"durations", Value::List{2.0, 0.8, 1.0, 1.2, 1.0, 0.8}}};
    for (const Value::Entry &entry : REQUIRED)
        if (!are_equal(manifest[entry.key], entry.value)) return false;
    const Value::List &roles = manifest["roles"].list();
    if (roles.size() != size_t(Hints::ROLE_COUNT)) return false;
    for (int i = 0; i < Hints::ROLE_COUNT; ++i)
        if (roles[size_t(i)]["name"].text() != Hints::ROLES[i] || !are_equal(roles[size_t(i)]["role_index"], i)) return false;
    return true;
}

static BodyBinding markers(const std::string &root, const std::string &reason) {
    BodyBinding binding;
    binding.root = root;
    binding.status = "MARKER bodies: " + reason + " (plain procedural box/capsule, no pilot fallback)";
    return binding;
}

// Which file an error of the audit speaks of.
static std::string file_of(const std::string &error, const std::string &root) {
    for (const std::string_view role : Hints::ROLES)
        if (error.starts_with(std::string(role) + ":") || error.starts_with(std::string(role) + " surface "))
            return root + std::string(role) + (error.find("albedo") != std::string::npos ? "_albedo.res" : ".res");
    if (error.find("animation_image") != std::string::npos) return root + "animation_image.res";
    return root + (error.find("animation") != std::string::npos ? "animation.res" : "manifest.json");
}

static void tell(const UnitBundleAudit::Report &report, const std::string &root) {
    for (const std::string &error : report.errors)
        RuntimeAssetErrors::report(file_of(error, root), "approved unit bundle failed typed audit: " + error);
}

static BodyBinding sound(const std::string &root, UnitBundleAudit::Report &report) {
    BodyBinding binding;
    binding.root = root;
    binding.marker = false;
    binding.animation_image = std::make_shared<Image>(Stored::load_texture(root + "animation_image.res")->image());
    binding.floors = std::move(report.floors), binding.scales = std::move(report.scales);
    return binding;
}

static BodyBinding pilots() {
    BodyBinding binding = shipped();
    if (const std::string root = PILOTS; has_resource(root + "animation_image.res")) {
        UnitBundleAudit::Report report = UnitBundleAudit::audit(root, std::span(Hints::ROLES).first(Hints::PILOT_ROLES));
        tell(report, root);
        if (!report.ok()) return markers(root, "pilot bundle failed typed audit");
        binding = sound(root, report);
    }
    binding.roles = Hints::PILOT_ROLES;
    binding.status = "two pilot bodies; explicit diagnostic forcing (HOLD)";
    return binding;
}

BodyBinding choose(bool force_pilots, const std::string &diagnostic_root) {
    if (force_pilots) return pilots();
    const std::string root = diagnostic_root.empty() ? APPROVED : diagnostic_root;
    const std::string manifest_path = root + "manifest.json";
    const auto refused = [&](const char *report, const char *reason) {
        RuntimeAssetErrors::report(manifest_path, report);
        return markers(root, reason);
    };
    const std::optional<std::string> file = read_resource(manifest_path);
    if (!file) return refused("missing approved unit manifest", "approved bundle manifest absent");
    const std::optional<Value> manifest = parse_json(*file);
    if (!manifest || !manifest->is<Value::Dict>()) return refused("malformed approved unit manifest JSON", "approved manifest malformed");
    if (!valid_manifest(*manifest)) return refused("approved unit manifest contract mismatch", "approved manifest incomplete/invalid");

    bool complete = true;
    const auto need = [&](const std::string &name, const char *missing) {
        if (has_resource(root + name + ".res")) return true;
        RuntimeAssetErrors::report(root + name + ".res", missing);
        return false;
    };
    complete &= need("animation", "missing approved animation atlas");
    need("animation_image", "missing approved CPU animation image");
    for (const std::string_view role : Hints::ROLES) {
        complete &= need(std::string(role), "missing approved role mesh");
        complete &= need(std::string(role) + "_albedo", "missing approved role albedo");
    }
    if (!complete) return markers(root, "approved bundle files missing");

    UnitBundleAudit::Report report = UnitBundleAudit::audit(root, Hints::ROLES);
    tell(report, root);
    if (!report.ok()) return markers(root, "approved bundle typed audit failed");

    BodyBinding binding = sound(root, report);
    binding.status = "delivered-hint GPU bundle; picture proof pending";
    const Value &notes = *manifest;
    binding.pose_metadata = {{"attack_pose_by_role", notes["attack_pose_by_role"].dict()}, {"work_pose_by_role", notes["work_pose_by_role"].dict()},
                             {"pose_source", notes["pose_source"].text("generic analytic strikes; no refreshed poses")},
                             {"missing_authored_clips", notes["missing_authored_clips"].list()}};
    return binding;
}

static BodyBinding &kept() {
    static BodyBinding binding = choose();
    return binding;
}
const BodyBinding &shipped() { return kept(); }

bool is_ready(int role) {
    BodyBinding &binding = kept();
    if (binding.marker) return false;
    double &scale = binding.scales[size_t(role)];
    if (!std::isnan(scale)) return scale > 0.0;
    UnitBundleAudit::Report report;
    report.floors.swap(binding.floors), report.scales.swap(binding.scales);
    UnitBundleAudit::audit_role(binding.root, role, Hints::ROLES[role], Poses(*binding.animation_image), report);
    report.floors.swap(binding.floors), report.scales.swap(binding.scales);
    if (!report.ok()) scale = 0.0;
    tell(report, binding.root);
    return scale > 0.0;
}
}  // namespace BodyRegistry
