/*
 * Turns commissions into artworks, from the cache where possible and by painting otherwise.
 * `Paint` looks all of them up in parallel, paints each missing name once, and puts the results
 * together in the order asked for. What a painting used becomes known only by painting, so
 * `PaintAnew` keeps that list of names for the next `FindPainted`. Both must build their cache
 * keys alike.
 */
#include "tools/painter/Studio.h"

#include <atomic>
#include <cstdio>
#include <map>

#include "engine/files/Files.h"
#include "library/foundation/values/Error.h"
#include "tools/Parallel.h"

namespace painter {

using engine::Files;
using std::filesystem::path;

namespace {

// Commissions with the same name share one painting and one place in the cache.
std::string NameOf(const Commission& commission) {
    return commission.manner + ": " + commission.order.model;
}

/// Tells of every tenth of a long job.
class Progress {
public:
    explicit Progress(size_t total) : total(total) {}

    void Step() {
        constexpr size_t Short = 20, Reports = 10;
        const size_t now = ++done;
        // Speaks up when the count of tenths grows: of 25 steps, the third is the first to do so,
        // as 30 / 25 is 1 and 20 / 25 is 0. The atomic count gives each thread its own `now`, so
        // no tenth is told twice.
        if (total < Short || now * Reports / total == (now - 1) * Reports / total) return;
        std::printf("Painted %zu of %zu\n", now, total);
        std::fflush(stdout);
    }

private:
    const size_t total;
    std::atomic<size_t> done = 0;
};

}  // namespace

void ThrowFaults(const std::vector<std::string>& faults) {
    std::string text;
    // The first line decides whether a fault was told already. An empty fault is found in every
    // text, even an empty one, and so drops out here.
    for (const std::string& fault : faults)
        if (text.find(fault.substr(0, fault.find('\n'))) == text.npos)
            text += (text.empty() ? "" : "\n") + fault;
    if (!text.empty()) throw vorel::FormatError(text);
}

Studio::Studio(const path& sources, const BuildCache& cache)
    : cache(cache), code(DigestOfCode(sources, {"painter/"})) {
    for (const char* name : {"palette.css", "map-palette.css"})
        if (auto bytes = Files::Read(sources / name))
            catalogue.ReadPalette({sources / name, name, std::move(*bytes)});
    for (const path& name : Files::List(sources / "models")) {
        const path file = sources / "models" / name;
        if (name.filename().string().starts_with('.')) continue;
        if (auto bytes = Files::Read(file)) catalogue.ReadModels({file, name, std::move(*bytes)});
    }
}

std::vector<Artwork> Studio::Paint(const std::vector<Commission>& commissions) const {
    std::vector<std::optional<Artwork>> painted(commissions.size());
    ForEachInParallel(painted.size(),
                      [&](size_t index) { painted[index] = FindPainted(commissions[index]); });

    std::map<std::string, size_t> firstOfName;
    std::vector<size_t> missing;
    // For A, B, A that the cache lacks, `missing` becomes 0, 1: the second A waits for the first.
    for (size_t index = 0; index < painted.size(); ++index)
        if (!painted[index] && firstOfName.emplace(NameOf(commissions[index]), index).second)
            missing.push_back(index);

    std::vector<std::string> faults(missing.size());
    Progress progress(missing.size());
    // Each job writes to its own slots, so no lock is needed. A fault is stored instead of ending
    // the run, so that the others come to light too.
    ForEachInParallel(missing.size(), [&](size_t job) {
        try {
            painted[missing[job]] = PaintAnew(commissions[missing[job]]);
        } catch (const vorel::FormatError& error) {
            faults[job] = error.what();
        }
        progress.Step();
    });
    ThrowFaults(faults);

    std::vector<Artwork> artworks;
    for (size_t index = 0; index < painted.size(); ++index) {
        // A repeated name comes after its first, which is in `artworks` by now. It is copied from
        // there because `painted` has been moved from.
        Artwork artwork = painted[index] ? std::move(*painted[index])
                                         : artworks[firstOfName.at(NameOf(commissions[index]))];
        artworks.push_back(std::move(artwork));
    }
    return artworks;
}

// The cache holds two things for a commission: the names that its painting used, and the artwork, under what
// those names stood for.

std::optional<Artwork> Studio::FindPainted(const Commission& commission) const {
    const auto list = cache.Find("names of " + NameOf(commission), code);
    if (!list) return std::nullopt;
    const Words used = Split(std::string(list->begin(), list->end()));
    // The digest covers what the names mean now. If one of them has changed, the key differs and
    // the artwork is painted again.
    const auto bytes =
        cache.Find(NameOf(commission), catalogue.DigestOf({used.begin(), used.end()}).Add(code));
    if (!bytes) return std::nullopt;
    return Artwork::FromBytes(*bytes);
}

Artwork Studio::PaintAnew(const Commission& commission) const {
    Easel easel(catalogue, commission.order);
    // Must come before `Used` is asked. If it throws, nothing is kept, and the next run tries
    // again.
    Artwork artwork = commission.paint(easel);

    std::string list;
    for (const std::string& name : easel.Used()) list += name + " ";
    cache.Keep("names of " + NameOf(commission), code, BuildCache::Bytes(list.begin(), list.end()));
    cache.Keep(NameOf(commission), catalogue.DigestOf(easel.Used()).Add(code), artwork.ToBytes());
    return artwork;
}

}  // namespace painter
