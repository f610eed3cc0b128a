// A graphics card that does nothing, at once: what a frame then costs is the program's own work.
#define NOTHING(name) void name(void) {}
// These calls give nothing back, so an empty body will do. The functions further down return
// something that the caller goes on with, and their answers must look like those of a working
// card, or the program would take its shaders or framebuffers for broken.
NOTHING(glActiveTexture) NOTHING(glAttachShader) NOTHING(glBindBuffer) NOTHING(glBindBufferBase) NOTHING(glBindFramebuffer)
NOTHING(glBindRenderbuffer) NOTHING(glBindTexture) NOTHING(glBindVertexArray) NOTHING(glBlendFunc) NOTHING(glBlitFramebuffer)
NOTHING(glBufferData) NOTHING(glBufferSubData) NOTHING(glClear) NOTHING(glClearColor) NOTHING(glColorMask) NOTHING(glCompileShader)
NOTHING(glCullFace) NOTHING(glDeleteBuffers) NOTHING(glDeleteFramebuffers) NOTHING(glDeleteRenderbuffers) NOTHING(glDeleteShader)
NOTHING(glDeleteTextures) NOTHING(glDeleteVertexArrays) NOTHING(glDepthFunc) NOTHING(glDepthMask) NOTHING(glDisable)
NOTHING(glDisableVertexAttribArray) NOTHING(glDrawArrays) NOTHING(glDrawArraysInstanced) NOTHING(glDrawElementsInstanced)
NOTHING(glEnable) NOTHING(glEnableVertexAttribArray) NOTHING(glFramebufferRenderbuffer) NOTHING(glFramebufferTexture2D)
NOTHING(glGenerateMipmap) NOTHING(glLinkProgram) NOTHING(glPixelStorei) NOTHING(glPolygonOffset)
NOTHING(glRenderbufferStorageMultisample) NOTHING(glScissor) NOTHING(glShaderSource) NOTHING(glTexImage2D) NOTHING(glTexImage3D)
NOTHING(glTexParameteri) NOTHING(glTexSubImage2D) NOTHING(glTexSubImage3D) NOTHING(glUniform1i) NOTHING(glUniform2f)
NOTHING(glUniformBlockBinding) NOTHING(glUseProgram) NOTHING(glVertexAttrib3f) NOTHING(glVertexAttrib4f) NOTHING(glVertexAttribDivisor)
NOTHING(glVertexAttribPointer) NOTHING(glViewport)

static void name_objects(int count, unsigned *names) {
    // One counter for every kind of object, starting at 1: no name is given twice, and none is 0,
    // which OpenGL keeps for "no object".
    static unsigned last = 0;
    while (count-- > 0) *names++ = ++last;
}
void glGenBuffers(int count, unsigned *names) { name_objects(count, names); }
void glGenFramebuffers(int count, unsigned *names) { name_objects(count, names); }
void glGenRenderbuffers(int count, unsigned *names) { name_objects(count, names); }
void glGenTextures(int count, unsigned *names) { name_objects(count, names); }
void glGenVertexArrays(int count, unsigned *names) { name_objects(count, names); }
// Every program has the same name; it only has to differ from 0, which would mean failure.
unsigned glCreateProgram(void) { return 1; }
// The kind serves as the name, since the kinds of shader are not 0 either.
unsigned glCreateShader(unsigned kind) { return kind; }
unsigned glCheckFramebufferStatus(unsigned target) { return target ? 0x8CD5 : 0; }  // complete
// Every block that is asked for by name is found, at index 0.
unsigned glGetUniformBlockIndex(unsigned program, const char *name) { return program && name ? 0 : 1; }
// In OpenGL -1 means that there is no such uniform, and setting a value there is silently ignored.
int glGetUniformLocation(unsigned program, const char *name) { return program && name ? -1 : 0; }
// Whatever limit is asked for, the answer is 4, written as a single number.
void glGetIntegerv(unsigned what, int *to) { *to = what ? 4 : 0; }
// Any question about a shader is answered with 1, so its compile status reads as success.
void glGetShaderiv(unsigned shader, unsigned what, int *to) { *to = shader && what; }
// Only the link status gets 1. Everything else must be 0, because a count of inputs above that
// would send the caller asking for their names.
void glGetProgramiv(unsigned program, unsigned what, int *to) { *to = program && what == 0x8B82; }  // it linked, and has no inputs
