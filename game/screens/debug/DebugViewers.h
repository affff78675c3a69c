#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

/// Pages of pictures for the developers' menu to leaf through.
struct DebugViewer {
    int pageCount;
    void (*draw)(vorel::Graphics2D& g, int page, int frames);
};

DebugViewer MakeRemarkViewer();
DebugViewer MakeBalloonViewer();
DebugViewer MakePoseViewer();  // a page for each character
DebugViewer MakeAtlasViewer();

// What stands beneath the list while a record is chosen
void DrawNoticePreview(vorel::Graphics2D& g, int notice);
void DrawHintPreview(vorel::Graphics2D& g, int hint);

}  // namespace game
