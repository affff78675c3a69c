#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <variant>
#include <vector>

#include "engine/drawing/Geometry.h"

namespace engine {

class Target;
class Texture;

/// Changes every pixel on its way to the target. The source is GLSL, and defines
///
///     vec4 Shade(vec4 colour, vec2 place)
///
/// The colour, given and returned, has its opacity multiplied in. The place runs from 0 to 1 across and down
/// the part of a picture that is drawn; it has no meaning without a picture, or with one that repeats.
struct Shader {
    std::string name;
    std::string source;
    friend bool operator==(const Shader&, const Shader&) = default;
};

/// A shader with the values that it works with. Its source knows them by their names without declaring them.
/// Making one needs no window: it is compiled when it is first drawn with.
class Material {
public:
    /// The source reads it with `Read(name, place)`. Without a texture or a target it is white.
    struct Picture {
        std::shared_ptr<Texture> texture = nullptr;
        std::shared_ptr<Target> target = nullptr;
        Box area = {0, 0, 1, 1};
        friend bool operator==(const Picture&, const Picture&) = default;
    };
    using Vector = std::array<float, 4>;
    using Matrix = std::array<float, 16>;  // column by column
    struct Property {
        std::string name;
        std::variant<int32_t, float, Vector, Matrix, Picture> value;
        friend bool operator==(const Property&, const Property&) = default;
    };

    Material(const Shader& shader, std::vector<Property> properties);

    friend bool operator==(const Material&, const Material&) = default;

    const std::string name;
    const std::vector<Property> properties;
    const std::string source;  // the shader's, behind the declarations of the properties
};

}  // namespace engine
