#include "engine/core/files.h"

#include <unistd.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <limits>
#include <random>
#include <set>

#include "engine/core/portions.h"

namespace fs = std::filesystem;

static fs::path program_folder() {
    std::error_code ignored;
    return fs::read_symlink("/proc/self/exe", ignored).parent_path();
}

static std::string found_root() {
    if (const char *set = std::getenv("VELKORIN_ROOT")) return set;
    std::error_code ignored;
#ifdef __EMSCRIPTEN__
    if (fs::exists("/data/source", ignored)) return "/";  // the packed file of the page
#else
    for (fs::path at = program_folder(); !at.empty(); at = at.parent_path()) {
        if (fs::exists(at / "data" / "source", ignored)) return at.string();
        if (at == at.parent_path()) break;
    }
#endif
    for (fs::path at = fs::current_path(ignored); !at.empty(); at = at.parent_path()) {
        if (fs::exists(at / "data" / "source", ignored)) return at.string();
        if (at == at.parent_path()) break;
    }
    return ".";
}

std::string resource_path(std::string_view path) {
    static const std::string ROOT = found_root();
    return (fs::path(ROOT) / path).string();
}

std::optional<std::string> read_resource(std::string_view path) {
    if (Portions::is_coming(path)) return Portions::miss(path), std::nullopt;
    std::optional<std::string> found = read_file(resource_path(path));
    // What the build itself wrote lies beside the program, even where the rest stays with the sources.
    return found ? found : read_file((program_folder() / path).string());
}

bool has_resource(std::string_view path) {
    // What ships stays where it is, and a page takes long to look for a file.
    static std::set<std::string, std::less<>> found;
    if (found.contains(path)) return true;
    if (path.empty()) return false;
    if (Portions::is_coming(path)) return true;
    std::error_code ignored;
    const bool is_there = fs::is_regular_file(resource_path(path), ignored);
    if (is_there) found.emplace(path);
    return is_there;
}

static std::string found_user_folder() {
    if (const char *set = std::getenv("VELKORIN_USER")) return set;
#ifdef __EMSCRIPTEN__
    return "/user";
#else
    if (const char *data = std::getenv("XDG_DATA_HOME"); data && *data) return std::string(data) + "/velkorin";
    const char *home = std::getenv("HOME");
    return std::string(home && *home ? home : ".") + "/.local/share/velkorin";
#endif
}

std::string user_path(std::string_view name) {
    static const std::string FOLDER = found_user_folder();
    return (fs::path(FOLDER) / name).string();
}

std::optional<std::string> read_file(const std::string &path) {
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file) return std::nullopt;
    const std::streamoff size = file.tellg();
    if (size < 0 || size == std::numeric_limits<std::streamoff>::max()) return std::nullopt;  // a folder opens, and says that it is endless
    std::string bytes(size_t(size), '\0');
    file.seekg(0);
    if (!file.read(bytes.data(), size)) return std::nullopt;
    return bytes;
}

// Whoever was ended while he wrote this file has left his part of it. Nobody writes for an hour.
static void remove_remains(const fs::path &path) {
    std::error_code fault, ignored;
    const std::string begins = path.filename().string() + ".";
    const fs::file_time_type hour_ago = fs::file_time_type::clock::now() - std::chrono::hours(1);
    for (fs::directory_iterator at(path.parent_path(), fault), end; !fault && at != end; at.increment(fault)) {
        const fs::path &other = at->path();
        const bool is_part = other.extension() == ".part" && other.filename().string().starts_with(begins);
        if (is_part && fs::last_write_time(other, ignored) < hour_ago) fs::remove(other, ignored);
    }
}

bool write_file(const std::string &path, std::string_view bytes) {
    std::error_code fault;
    const fs::path folder = fs::path(path).parent_path();
    if (!folder.empty()) fs::create_directories(folder, fault);
    // Another window may write the same file at this moment.
    const std::string part = path + "." + std::to_string(std::random_device()()) + ".part";
    std::FILE *file = std::fopen(part.c_str(), "wb");
    if (!file) return false;
    bool whole = std::fwrite(bytes.data(), 1, bytes.size(), file) == bytes.size();
    whole &= std::fflush(file) == 0;
    whole &= ::fsync(::fileno(file)) == 0;  // else a power cut after the renaming leaves an empty file
    whole &= std::fclose(file) == 0;
    if (whole) fs::rename(part, path, fault);
    whole &= !fault;
    if (!whole) fs::remove(part, fault);
    remove_remains(path);
    return whole;
}
