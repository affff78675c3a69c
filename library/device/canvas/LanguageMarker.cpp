/*
 * Draws a small hopping sign while there are new languages, and can list the library's built-in
 * texts in two columns. The sign's own counter is shared by all callers and moves on with each
 * draw that has news.
 */
#include "library/device/canvas/LanguageMarker.h"

#include <iterator>

#include "library/device/canvas/AnchoredImageDrawing.h"
#include "library/foundation/program/DebugLog.h"
#include "library/graphics/drawing/Graphics2D.h"
#include "library/text/languages/TextResources.h"
#include "library/text/translation/BuiltInTexts.h"

namespace vorel {

void LanguageMarker::Draw(Graphics2D& g, int32_t x, int32_t y, int32_t bob, int32_t frame) {
    if (!TextResources::HasNewLanguages()) return;
    ownFrame = (ownFrame + 1) % 16;
    // Whole division leaves two heights: counts 0 to 7 give 0, counts 8 to 15 give 1.
    const int32_t height = (bob == -1 ? ownFrame : bob) / 8;
    AnchoredImageDrawing::DrawIndicatorFrame(g,
                                             static_cast<float>(x) - 0.5f,
                                             static_cast<float>(y - height + 16),
                                             frame == -1 ? ownFrame : frame,
                                             0.75f);
}

void LanguageMarker::DrawBuiltInTexts(Graphics2D& g, int32_t width, int32_t height, int32_t page) {
    constexpr int32_t RowHeight = 12;
    constexpr auto Count = static_cast<int32_t>(std::size(InterfaceTexts));
    if (!TextResources::IsBaseLanguage()) {
        DebugLog::Log(u"language: only the first base language shows its pairs");
        return;
    }

    g.SetColor(ColorArgb(255, 255, 255));
    const int32_t rows = height / RowHeight;
    for (int32_t i = 0; i < rows * 2; ++i) {
        // The remainder keeps its sign in C++, so Count is added for pages before the first: with
        // 10 rows, page -1 and 50 texts, -20 becomes 30.
        const int32_t index = ((rows * page * 2 + i) % Count + Count) % Count;
        const auto column = static_cast<float>(i % 2 * (width / 2));
        g.DrawString(InterfaceTexts[index], column, static_cast<float>(i / 2 * RowHeight));
    }
}

}  // namespace vorel
