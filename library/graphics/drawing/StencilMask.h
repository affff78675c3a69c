#pragma once

#include <vector>

#include "engine/drawing/Renderer.h"
#include "library/foundation/values/Ref.h"
#include "library/graphics/drawing/MeshBatch.h"
#include "library/graphics/drawing/VertexBuilder.h"

namespace vorel {

/// A clip of any shape: first it is written with shapes, pictures and letters, then it holds back what is
/// drawn. It becomes a picture of its own that each primitive names, so its edges are as smooth as those that
/// it was written with, and a batch may sort and keep what it masks.
class StencilMask {
public:
    /// It begins empty.
    void BeginWriting();
    bool IsBeingWritten() const { return isBeingWritten; }
    // Their colours don't count; pictures cover as far as they are opaque
    void Write(const VertexBuilder& primitive, const engine::Paint& paint);
    void Write(engine::Label label);
    bool erases = false;  // what is written cuts holes
    /// Makes the picture, for a target of this size.
    void EndWriting(engine::Renderer& renderer, engine::Size size);

    /// Null: none is finished.
    const Ref<engine::Target>& GetPicture() const { return picture; }
    void Reset();

private:
    engine::Colour GetInk(uint8_t opacity) const;
    const Ref<engine::Target>& FindFreePicture(engine::Renderer& renderer, engine::Size size);

    bool isBeingWritten = false;
    MeshBatch written;
    std::vector<engine::Vertex> inked;
    Ref<engine::Target> picture;
    std::vector<Ref<engine::Target>> pictures;  // each serves again when no primitive names it any more
};

}  // namespace vorel
