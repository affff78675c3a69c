/*
 * Puts GLSL declarations for a material's properties, and the helper that reads pictures, in front
 * of its shader's source.
 */
#include "engine/drawing/Material.h"

#include <utility>

namespace engine {

static std::string Declare(const std::vector<Material::Property>& properties) {
    // Indexed by the variant in `Property::value`, so the order must match its alternatives.
    constexpr const char* Types[] = {"int", "float", "vec4", "mat4", "Picture"};
    std::string declarations = R"(
struct Picture {
    sampler2D atlas;
    vec4 area;  // left, top, right, bottom
};

vec4 Read(Picture from, vec2 place) {
    vec2 spot = clamp(mix(from.area.xy, from.area.zw, place), from.area.xy + 0.5, from.area.zw - 0.5);
    return texture(from.atlas, spot / vec2(textureSize(from.atlas, 0)));
}
)";
    for (const auto& [name, value] : properties)
        declarations += std::string("uniform ") + Types[value.index()] + ' ' + name + ";\n";
    return declarations;
}

// `source` is built from the member `properties`, which is declared before it, as `values` is
// already moved from.
Material::Material(const Shader& shader, std::vector<Property> values)
    : name(shader.name), properties(std::move(values)), source(Declare(properties) + shader.source) {}

}  // namespace engine
