#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class MapPainter;
class TrainFleet;

/// Queues the cars, and the label of each train.
void DrawTrains(const TrainFleet& fleet, MapPainter& painter);

// Nothing asks for these now

/// For developers: a line of text for each train.
void DrawDebugList(vorel::Graphics2D& g, const TrainFleet& fleet);

}  // namespace game
