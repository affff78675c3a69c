#pragma once

#include "library/foundation/maths/Vectors.h"

namespace vorel {
class Graphics2D;
}

namespace game {

struct HintDefinition;
class HintMessages;
class MessageQueue;
class MissionTracker;
class Notices;
class StatusMeterPanel;

// What the rules tell the player without a window. `frames` is a counter by which pointers bob and blink.

// The rush meter
/// It slides in from `place`, its upper right corner.
void DrawMeter(vorel::Graphics2D& g, const StatusMeterPanel& meter, vorel::IntPair place, int frames);
enum class PadPrompt { Hidden, Shown };
void DrawStartButton(vorel::Graphics2D& g, const StatusMeterPanel& meter, vorel::IntPair place,
                     PadPrompt prompt);
/// How much is left of the rush.
void DrawEvent(vorel::Graphics2D& g, const StatusMeterPanel& meter, vorel::IntPair place);

// Cards in the upper left corner
void DrawLevelUpNotices(vorel::Graphics2D& g, const Notices& notices, int frames);
void DrawZoneNotices(vorel::Graphics2D& g, const Notices& notices);

/// No more than `most`, stacked upwards from `baseY` in the middle of the view.
void DrawNewestMessages(vorel::Graphics2D& g, const MessageQueue& messages, int most, int baseY);
/// From their foot; 0 when there are none.
int GetHeightOfMessages(const MessageQueue& messages, int most);

/// The current one, as far as it is revealed.
void DrawHint(vorel::Graphics2D& g, const HintMessages& hints, int x, int y);
/// Any hint, whole.
void DrawHintBox(vorel::Graphics2D& g, const HintDefinition& hint, int x, int y);

void DrawProgressBar(vorel::Graphics2D& g, const MissionTracker& missions, int x, int y);

}  // namespace game
