/*
 * Builds the GLSL programs that the renderer draws with. CornerPlacing heads every vertex shader
 * and turns pixels into clip space, cut at a clip box. Two fixed programs take a single sample a
 * pixel; the general one is put together from FragmentShader, a Coverage function with or without
 * a mask, and a Shade function from a material or the usual one. GetGeneral compiles such a
 * program at the first request and keeps it under the text of its shading, so materials with the
 * same source share one.
 */
#include "engine/drawing/GlPrograms.h"

#include <epoxy/gl.h>

#include "engine/drawing/Material.h"
#include "engine/program/Error.h"

namespace engine {
namespace {

// The locations follow the order of the attributes in GlRenderer's constructor. toClip holds a
// scale in xy and a shift in zw: in a window 800 wide, x = 400 gives 400 * 2 / 800 - 1 = 0, its
// middle.
constexpr const char* CornerPlacing = R"(#version 330 core
layout(location = 0) in vec4 place;
layout(location = 1) in vec4 colour;
layout(location = 2) in vec4 tint;
layout(location = 3) in vec4 clip;
layout(location = 4) in vec4 source;
layout(location = 5) in vec3 kind;
layout(location = 6) in vec2 corner;  // of the picture in its texture
uniform vec4 toClip;
out float gl_ClipDistance[4];

void Place() {
    // The window counts its rows from below, so an edge through the middle of pixels would give them to its
    // other side there.
    float y = place.y;
    if (toClip.y < 0.0 && abs(fract(y) - 0.5) < 1.0 / 256.0) y -= 1.0 / 128.0;
    gl_Position = vec4(vec2(place.x, y) * toClip.xy + toClip.zw, 0.0, 1.0);
    gl_ClipDistance[0] = place.x - clip.x;
    gl_ClipDistance[1] = place.y - clip.y;
    gl_ClipDistance[2] = clip.z - place.x;
    gl_ClipDistance[3] = clip.w - place.y;
}
)";

// The software driver has a much faster way for this one, as nothing in it is flat or computed.
constexpr const char* BareVertexShader = R"(
uniform vec2 texelSize;
out vec2 spot;

void main() {
    Place();
    spot = (place.zw + corner) * texelSize;
}
)";

constexpr const char* BareFragmentShader = R"(#version 330 core
uniform sampler2D pictures;
in vec2 spot;
out vec4 result;

void main() {
    result = texture(pictures, spot);
}
)";

// It would try the same with this one, and get the colours wrong. It never does so without perspective.
constexpr const char* ColouredVertexShader = R"(
uniform vec2 texelSize;
noperspective out vec2 spot;
noperspective out vec4 shade;

void main() {
    Place();
    spot = (place.zw + corner) * texelSize;
    shade = colour;
}
)";

constexpr const char* ColouredFragmentShader = R"(#version 330 core
uniform sampler2D pictures;
noperspective in vec2 spot;
noperspective in vec4 shade;
out vec4 result;

void main() {
    result = texture(pictures, spot) * shade;
}
)";

// readable ends at the middles of the outermost texels: an area from 0 to 16 gives 0.5 to 15.5, so
// that filtering there reads nothing from beyond.
constexpr const char* VertexShader = R"(
out vec2 texel;
out vec4 shade;
out vec4 towards;
out vec4 readable;
out vec3 how;
out vec2 origin;

void main() {
    Place();
    texel = place.zw;
    shade = colour;
    towards = tint;
    readable = source + vec4(0.5, 0.5, -0.5, -0.5);
    how = kind;
    origin = corner;
}
)";

// Drawn at a quarter of its size, a picture has a size of 4 and a reach near 2. Around texel 10
// the loop then goes from 8 to 12 and stops at the borders 9 and 11, two samples each way;
// dividing by the covered area makes them a mean. A point-filtered one keeps a reach near 0.5 and
// gets a single texel. Shade and Coverage are only declared here, and GetGeneral adds their
// bodies.
constexpr const char* FragmentShader = R"(#version 330 core
uniform sampler2D pictures;
uniform vec2 texelSize;
in vec2 texel;
in vec4 shade;
// Not flat: triangles with flat values keep the software driver from its fast way for all around them.
in vec4 towards;
in vec4 readable;
in vec3 how;  // point-filtered, grey, fading out
in vec2 origin;
out vec4 result;

vec4 Shade(vec4 colour, vec2 place);
float Coverage();

void main() {
    // Rounding must not decide between two texels where a sample falls on their border.
    vec2 spot = mix(texel, floor(texel + 1.0 / 256.0) + 0.5, how.x);

    // The mean of the texels that lie under the pixel. One sample reads up to two of them across and two down,
    // each as far as it is covered: where the picture isn't drawn smaller, the first sample is the only one.
    vec2 across = dFdx(texel), down = dFdy(texel);
    vec2 size = sqrt(max(across * across + down * down, 1.0 / 65536.0));
    vec2 reach = max(size * (1.0 - how.x), 1.0) * 0.5 - 1.0 / 512.0;
    vec2 start = spot - reach, end = spot + reach;
    vec2 first = floor(start) + 1.0, border = first;  // between the two texels
    vec4 picture = vec4(0.0);
    do {
        vec2 covered = min(end, border + 1.0) - max(start, border - 1.0);
        vec2 second = max(min(end, border + 1.0) - max(start, border), 0.0);
        vec2 place = clamp(border - 0.5 + second / covered, readable.xy, readable.zw);
        picture += texture(pictures, (place + origin) * texelSize) * covered.x * covered.y;
        border.x += 2.0;
        if (border.x - 1.0 >= end.x) border = vec2(first.x, border.y + 2.0);
    } while (border.y - 1.0 < end.y);
    picture /= 4.0 * reach.x * reach.y;

    picture.rgb = mix(picture.rgb, vec3(dot(picture.rgb, vec3(1.0 / 3.0))), how.y);
    picture.rgb = mix(picture.rgb, towards.rgb * picture.a, towards.a);
    vec2 outside = max(readable.xy - 0.5 - texel, texel - readable.zw - 0.5) / size;  // pixels
    result = picture * shade * clamp(1.0 - max(outside.x, outside.y), 1.0 - how.z, 1.0);
    result = Shade(result, (texel - readable.xy + 0.5) / (readable.zw - readable.xy + 1.0)) * Coverage();
}
)";

// A material's source takes its place and so has to define the same function.
constexpr const char* UsualShading = "vec4 Shade(vec4 colour, vec2 place) { return colour; }";

// Two programs, so that only masked pixels pay for reading a mask
constexpr const char* Unmasked = "float Coverage() { return 1.0; }\n";
// Finds the pixel's place on a mask that is stretched over the whole target: at 200 of 800, 200 *
// 2 / 800 - 1 = -0.5, which gives 0.25. In the window toClip.y is negative, and its sign turns the
// rows round.
constexpr const char* Masked = R"(
uniform sampler2D mask;
uniform vec4 toClip;

float Coverage() {
    vec2 place = (gl_FragCoord.xy * abs(toClip.xy) - 1.0) * sign(toClip.xy);
    return texture(mask, place * 0.5 + 0.5).r;
}
)";

unsigned Compile(GLenum kind, const char* source) {
    const GLuint shader = glCreateShader(kind);
    glShaderSource(shader, 1, &source, nullptr);
    glCompileShader(shader);
    GLint compiled = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (compiled) return shader;

    char log[1024] = "";
    // The log is gone once the shader is deleted.
    glGetShaderInfoLog(shader, sizeof log, nullptr, log);
    glDeleteShader(shader);
    throw Error(std::string("The graphics driver refuses a shader: ") + log);
}

unsigned LinkShaders(const char* vertexShader, const std::string& fragmentShader) {
    const GLuint shaders[] = {Compile(GL_FRAGMENT_SHADER, fragmentShader.c_str()),
                              Compile(GL_VERTEX_SHADER, (std::string(CornerPlacing) + vertexShader).c_str())};
    const GLuint program = glCreateProgram();
    for (const GLuint shader : shaders) {
        glAttachShader(program, shader);
        // OpenGL keeps an attached shader until its program is deleted, so this can come before
        // linking.
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    GLint linked = 0;
    glGetProgramiv(program, GL_LINK_STATUS, &linked);
    if (linked) return program;

    glDeleteProgram(program);
    throw Error("The graphics driver can't link the shaders");
}

GlPrograms::Program MakeProgram(const char* vertexShader, const std::string& fragmentShader) {
    const unsigned name = LinkShaders(vertexShader, fragmentShader);
    // A uniform that the program doesn't use is found at -1, and OpenGL ignores what is set there.
    const auto find = [&](const char* uniform) { return glGetUniformLocation(name, uniform); };
    return {name, find("toClip"), find("texelSize"), find("mask")};
}

}  // namespace

GlPrograms::GlPrograms()
    : bare(MakeProgram(BareVertexShader, BareFragmentShader)),
      coloured(MakeProgram(ColouredVertexShader, ColouredFragmentShader)) {
    GetGeneral(nullptr, false);
    // Mesa would keep 7 MB for the next shader, though there hardly ever is one.
    if (epoxy_gl_version() >= 41 || epoxy_has_gl_extension("GL_ARB_ES2_compatibility"))
        glReleaseShaderCompiler();
}

GlPrograms::~GlPrograms() {
    for (const auto& byShading : general)
        for (const auto& [shading, program] : byShading) glDeleteProgram(program.name);
    for (const Program& program : {bare, coloured}) glDeleteProgram(program.name);
}

// The reference stays good when others are added, as an unordered_map doesn't move its elements;
// GlRenderer keeps its address.
const GlPrograms::Program& GlPrograms::GetGeneral(const Material* material, bool isMasked) {
    static const std::string usual = UsualShading;
    const std::string& shading = material ? material->source : usual;
    auto& byShading = general[isMasked];
    if (const auto found = byShading.find(shading); found != byShading.end()) return found->second;

    // Throws before anything is kept if the driver refuses the shading, so a later call tries
    // again.
    const Program made =
        MakeProgram(VertexShader, std::string(FragmentShader) + (isMasked ? Masked : Unmasked) + shading);
    return byShading[shading] = made;
}

}  // namespace engine
