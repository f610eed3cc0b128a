#pragma once
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/gfx/card.h"

// Names of shader inputs as small numbers, so that looking one up costs next to nothing.
int input_number(std::string_view name);

// What a program may be compiled for. SHADOW writes depth only.
enum class Pass : uint8_t { PICTURE, SHADOW };

struct Program {
    struct Uniform {
        int input;                   // input_number of its name
        GLint location;
        GLenum type;
        int count;                   // above 1: an array
        int unit;                    // of a sampler
        std::vector<float> fallback; // "uniform float gain;  // default 1"
    };
    int life = 0;
    GLuint id = 0;
    bool ready = false;              // else the driver may still be compiling it
    std::vector<Uniform> uniforms;
};

// Textures that the renderer makes itself have units of their own; a shader gets them by these names. Between pictures,
// new ones go to the card through the spare one.
namespace TextureUnit {
enum : int { SPARE = 12, SHADOW_MAP = 13, SCENE_DEPTH = 14, OCCLUSION = 15 };
}

// A shader is one file with both stages: see shaders/engine/README.md. It is compiled when it is first drawn with.
class Shader {
public:
    // "shaders/engine/plain", without the ending. The same object for the same path; a missing file stops the program.
    static const std::shared_ptr<Shader> &load(const std::string &path);
    explicit Shader(std::string path);

    const std::string &path() const { return path_; }
    const Program &program(Pass pass);
    // Hands it to the card's driver, which compiles several side by side as long as nobody asks for one.
    void begin(Pass pass);
    bool reads_depth() const { return source.find("scene_depth") != std::string::npos; }
    bool waits = false;  // what is drawn with it stays out of the picture for the time being

private:
    void finish(Program &program) const;

    std::string path_, source;
    Program programs[2];
};
