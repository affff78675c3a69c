#pragma once

#include <cstdint>
#include <optional>
#include <span>

#include "game/data/tables/Vocabulary.h"
#include "library/foundation/maths/Vectors.h"

namespace vorel {
class InputStream;
class OutputStream;
}  // namespace vorel

namespace game {

class Agent;
struct CarTypeDefinition;
class MapCell;
class RatedMapObject;
class Train;

/// Which way a train runs: one of the grid's directions along x. Stored in saves.
enum class TrainDirection : int32_t { DownRight = 1, UpLeft = 3 };

/// One car of a running train, with those who sit in it.
class TrainCar {
public:
    /// Frames of a car's picture, named for where the car's own end lies on the screen.
    enum Frame { UpperEnd, Middle, LowerEnd };

    TrainCar(Train& train, int index, const CarTypeDefinition& definition);

    const CarTypeDefinition& GetDefinition() const { return *definition; }
    int GetIndex() const { return index; }
    /// The car of a charter's passengers: the first, or the one behind a locomotive.
    bool IsDesignated() const;

    /// Map pixels, as if on the lowest floor.
    vorel::IntPair GetPoint() const { return {static_cast<int32_t>(x), static_cast<int32_t>(y)}; }
    MapCell* CellUnder() const;
    int GetFrame() const;
    static Frame FrameFor(int index, int count, TrainDirection direction, bool isLocomotive);
    /// 0 to 255: cars fade at the ends of the track.
    int GetAlpha() const { return alpha; }
    int GetDepth() const { return depth; }
    void UpdateDepth();

    bool HasDoors() const;
    int Capacity() const;
    int CountPassengers() const { return toAlight + boarded + staying; }
    int GetToAlight() const { return toAlight; }
    void SetToAlight(int count) { toAlight = count; }
    void AddToAlight(int count) { toAlight += count; }
    void AddBoarded(int count) { boarded += count; }

private:
    friend class Train;

    /// Who gets off next.
    struct Traveller {
        int characterId;
        bool cameWithCharter = false;
    };

    std::span<const vorel::IntPair> GetDoors() const;
    Fit GetFit() const;
    void PrepareArrival(int arriving, int alighting);
    void UnloadStep();
    void AlightAt(vorel::IntPair door);
    std::optional<Traveller> PickTraveller();
    Agent& LetOff(const Traveller& traveller, vorel::IntPair door) const;
    void SendIntoStation(Agent& passenger, vorel::IntPair platformPoint,
                         std::span<RatedMapObject* const> facilities) const;

    void Write(vorel::OutputStream& output) const;
    static TrainCar Read(Train& train, int index, vorel::InputStream& input);

    Train* train;
    int index;
    const CarTypeDefinition* definition;
    int toAlight = 0;
    int boarded = 0;
    int staying = 0;  // below 0 when more get off than the hour would bring
    float x = 0, y = 0;
    int depth = 0;
    int alpha = 0;
};

}  // namespace game
