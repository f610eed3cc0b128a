#include "engine/gfx/shader.h"

#include <cstdlib>
#include <sstream>

#include "engine/core/check.h"
#include "engine/core/files.h"
#include "engine/gfx/processor_draws.h"

int input_number(std::string_view name) {
    static std::map<std::string, int, std::less<>> numbers;
    const auto found = numbers.find(name);
    if (found != numbers.end()) return found->second;
    return numbers.emplace(std::string(name), int(numbers.size())).first->second;
}

const std::shared_ptr<Shader> &Shader::load(const std::string &path) {
    static std::map<std::string, std::shared_ptr<Shader>> shaders;
    std::shared_ptr<Shader> &shader = shaders[path];
    if (shader) return shader;
    shader = std::make_shared<Shader>(path);
    if (Card::is_there()) shader->begin(Pass::PICTURE);  // the driver compiles while we go on
    return shader;
}

// Most shaders include the same few.
static const std::string &text_of(const std::string &path) {
    static std::map<std::string, std::string> texts;
    const auto known = texts.find(path);
    if (known != texts.end()) return known->second;
    std::optional<std::string> file = read_resource(path + ".glsl");
    if (!file) stop("Missing shader: " + path + ".glsl");
    return texts.emplace(path, std::move(*file)).first->second;
}

// Replaces each line #include "engine/light" by shaders/engine/light.glsl, once.
static std::string with_includes(const std::string &path, std::vector<std::string> &taken) {
    std::istringstream lines(text_of(path));
    std::string text, line;
    while (std::getline(lines, line)) {
        if (!line.starts_with("#include \"")) {
            text += line + "\n";
            continue;
        }
        const std::string name = "shaders/" + line.substr(10, line.rfind('"') - 10);
        bool known = false;
        for (const std::string &t : taken) known = known || t == name;
        if (known) continue;
        taken.push_back(name);
        text += with_includes(name, taken);
    }
    return text;
}

Shader::Shader(std::string path) : path_(std::move(path)) {
    std::vector<std::string> taken{"shaders/engine/frame"};
    source = with_includes("shaders/engine/frame", taken) + with_includes(path_, taken);
}

static void add_stage(GLuint program, GLenum stage, const std::string &text) {
    const GLuint shader = glCreateShader(stage);
    const char *pointer = text.c_str();
    glShaderSource(shader, 1, &pointer, nullptr);
    glCompileShader(shader);
    glAttachShader(program, shader);
    glDeleteShader(shader);  // with the program
}

// What is wrong, below the text that it speaks of.
[[noreturn]] static void tell_fault(GLuint program, const std::string &path) {
    GLuint stages[2] = {};
    GLsizei count = 0;
    glGetAttachedShaders(program, 2, &count, stages);
    char log[2000] = "";
    for (GLsizei i = 0; i < count; ++i) {
        GLint fine = 0, length = 0;
        glGetShaderiv(stages[i], GL_COMPILE_STATUS, &fine);
        if (fine) continue;
        glGetShaderInfoLog(stages[i], sizeof log, nullptr, log);
        glGetShaderiv(stages[i], GL_SHADER_SOURCE_LENGTH, &length);
        std::string text(size_t(length), '\0'), numbered, line;
        glGetShaderSource(stages[i], length, nullptr, text.data());
        std::istringstream lines(text.c_str());  // without the zero at its end, which would hide the reason
        for (int number = 1; std::getline(lines, line); ++number) numbered += std::to_string(number) + ": " + line + "\n";
        stop(numbered + "Broken shader " + path + ": " + log);
    }
    glGetProgramInfoLog(program, sizeof log, nullptr, log);
    stop("Broken shader " + path + ": " + log);
}

// The numbers after "// default" on the line that declares the input.
static std::vector<float> fallback_of(const std::string &source, const std::string &name) {
    for (size_t at = source.find("uniform "); at != std::string::npos; at = source.find("uniform ", at + 1)) {
        const std::string line = source.substr(at, source.find('\n', at) - at);
        const size_t word = line.find("// default "), found = line.find(" " + name + ";");
        if (word == std::string::npos || found == std::string::npos || found > word) continue;
        std::vector<float> numbers;
        const char *rest = line.c_str() + word + 11;
        for (char *end; *rest; rest = end) {
            numbers.push_back(std::strtof(rest, &end));
            if (end == rest) return numbers.pop_back(), numbers;
        }
        return numbers;
    }
    return {};
}

void Shader::begin(Pass pass) {
    Program &program = programs[int(pass)];
    if (program.life == Card::life) return;
    const std::string vertex = "#version 300 es\n#define VERTEX\n";
    std::string fragment = "#version 300 es\n";
    if (processor_draws()) fragment += "#define FRUGAL\n";
    fragment += pass == Pass::SHADOW ? "#define SHADOW_PASS\n" : "#define FRAGMENT\n";
    fragment += source;
    // Most things throw their whole shape: only a shader that cuts holes has a shadow stage of its own.
    if (pass == Pass::SHADOW && source.find("#ifdef SHADOW_PASS") == std::string::npos) fragment += "void main() {}\n";

    ++(Card::drawing ? Card::compiled_drawing : Card::compiled_ahead);
    program = {Card::life, glCreateProgram(), false, {}};
    add_stage(program.id, GL_VERTEX_SHADER, vertex + source);
    add_stage(program.id, GL_FRAGMENT_SHADER, fragment);
    glLinkProgram(program.id);
}

void Shader::finish(Program &program) const {
    GLint fine = 0, count = 0;
    glGetProgramiv(program.id, GL_LINK_STATUS, &fine);
    if (!fine) tell_fault(program.id, path_);
    // The block "Frame" reads from binding 0, as any would. To ask for its number would stop a page for a while.
    glUseProgram(program.id);
    glGetProgramiv(program.id, GL_ACTIVE_UNIFORMS, &count);
    int next_unit = 0;
    for (GLuint i = 0; i < GLuint(count); ++i) {
        char name[100];
        Program::Uniform u{};
        glGetActiveUniform(program.id, i, sizeof name, nullptr, &u.count, &u.type, name);
        std::string plain = name;
        if (const size_t bracket = plain.find('['); bracket != std::string::npos) plain.resize(bracket);
        u.location = glGetUniformLocation(program.id, name);
        if (u.location < 0) continue;  // a member of the frame's block
        u.input = input_number(plain);
        u.fallback = fallback_of(source, plain);
        if (u.type == GL_SAMPLER_2D || u.type == GL_SAMPLER_2D_ARRAY || u.type == GL_SAMPLER_2D_SHADOW) {
            const int made = plain == "shadow_map"      ? int(TextureUnit::SHADOW_MAP)
                             : plain == "scene_depth"   ? int(TextureUnit::SCENE_DEPTH)
                             : plain == "occlusion_map" ? int(TextureUnit::OCCLUSION)
                                                        : -1;
            u.unit = made < 0 ? next_unit++ : made;
            glUniform1i(u.location, u.unit);
            if (next_unit > TextureUnit::SPARE) stop("Shader " + path_ + " reads too many textures");
            if (made >= 0) continue;
        }
        program.uniforms.push_back(std::move(u));
    }
    program.ready = true;
}

const Program &Shader::program(Pass pass) {
    begin(pass);
    Program &program = programs[int(pass)];
    if (!program.ready) finish(program);
    return program;
}
