#pragma once

namespace vorel {
class Graphics2D;
}

namespace game {

class Random;

/// Runs through the scene of the last help page again and again, and sometimes stops there.
class ToyTrain {
public:
    enum class Heading { Right, Left };

    ToyTrain(Heading heading, Random& random);

    void Step(Random& random);
    void Draw(vorel::Graphics2D& g, int sceneX, int sceneY) const;

private:
    void Depart(Random& random);
    int GetEndX() const;  // its last car has left the scene
    int GetStoppingX() const;

    Heading heading;
    int x = 0;      // of the first car
    int speed = 0;  // of one that runs through
    int cars = 0;
    int steps = 0;  // since it departed
    bool stops = false;
};

}  // namespace game
