#pragma once

#include "library/foundation/values/Ref.h"
#include "library/graphics/images/ImageTexture.h"

/// Pictures painted by the program, so that the showcase needs no content. Each is made once.
namespace showcase {

/// A sign with an arrow to its upper right, 24 x 24 units and four pixels to each.
vorel::Ref<vorel::ImageTexture> GetSign();
/// The sign on a page of the atlas.
vorel::Ref<vorel::ImageTexture> GetSignOnAtlas();
/// Four plain tiles of 16 x 16 units without a gap: red and green above, blue and yellow beneath.
vorel::Ref<vorel::ImageTexture> GetTiles();
/// A grid of 3 x 2 cells of 16 x 16, put together from the tiles.
vorel::Ref<vorel::ImageTexture> GetMosaic();
/// A plate of 40 x 20 units on which a text rides.
vorel::Ref<vorel::ImageTexture> GetPlate();

}  // namespace showcase
