/*
 * Builds and paints the model of one order and words the errors about it. Build collects the names
 * a model looked up in `used`, under the mutex, so several threads may paint at once; read Used
 * when they are done, as it takes no lock.
 */
#include "tools/painter/tracing/Easel.h"

#include "library/foundation/values/Error.h"

namespace painter {

Model Easel::Build(const Stance& stance) {
    // Each call has its own lookup, so the lock is needed only to merge the names, not while the
    // model is built.
    Lookup lookup(catalogue);
    Model model = BuildModel(line, stance, lookup);
    const std::lock_guard lock(mutex);
    used.insert(lookup.Used().begin(), lookup.Used().end());
    return model;
}

Sprite Easel::PaintAfloat(const Stance& stance, const View& view) {
    Model model = Build(stance);
    model.footprint.reset();
    return PaintSprite(model, view);
}

void Easel::Refuse(const std::string& fault) const {
    const std::string what = ": " + line.words.at(0) + " " + fault;
    // If the order names a model of the catalogue, the error points to that model first and to the
    // order second.
    const Line* source = catalogue.FindModel(line.words[0]);
    throw vorel::FormatError(source ? source->place + what + "\n    used by " + line.place
                                    : line.place + what);
}

void Easel::CheckRoom(const Box& body, const Box& room, const std::string& when) const {
    if (body.IsEmpty()) return;
    // Above 0 means outside: a room that starts at 5 and a body at 2 give 3 at the top.
    const std::pair<const char*, int> sides[] = {{"top", room.top - body.top},
                                                 {"left", room.left - body.left},
                                                 {"right", body.Right() - room.Right()},
                                                 {"bottom", body.Bottom() - room.Bottom()}};
    std::string excess;
    for (const auto& [side, units] : sides)
        if (units > 0)
            excess += (excess.empty() ? "by " : " and ") + std::to_string(units) + " at the " + side;
    if (!excess.empty())
        Refuse("leaves its box " + excess + " (" + when + "): move that in, or make it smaller");
}

}  // namespace painter
