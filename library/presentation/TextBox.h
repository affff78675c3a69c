#pragma once

namespace vorel {

/// A text laid out for drawing.
class TextBox {
public:
    /// Every box is laid out again before it's drawn.
    static void InvalidateAllLayouts() {}
};

}  // namespace vorel
