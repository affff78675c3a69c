#pragma once

#include <string>
#include <unordered_map>

namespace engine {

class Material;

/// The shaders of a `GlRenderer`. Those for materials and masks are compiled when they are first asked for.
class GlPrograms {
public:
    static constexpr int MaskUnit = 1;  // the pictures of a material follow it

    struct Program {
        unsigned name;
        int toClip, texelSize, mask;  // places of its uniforms
    };

    GlPrograms();
    ~GlPrograms();
    GlPrograms(const GlPrograms&) = delete;
    GlPrograms& operator=(const GlPrograms&) = delete;

    /// Can do all that a `Paint` asks for. No material: the usual shading.
    const Program& GetGeneral(const Material* material, bool isMasked);
    // One sample a pixel, which may mix in neighbours of the area that is drawn. A software driver is twice
    // as fast with the second, and four times as fast again with the first.
    /// The picture as it is.
    const Program& GetBare() const { return bare; }
    /// Multiplied with the vertices' colour.
    const Program& GetColoured() const { return coloured; }

private:
    std::unordered_map<std::string, Program> general[2];  // without and with a mask, by their shading
    const Program bare, coloured;
};

}  // namespace engine
