#pragma once

#include <map>
#include <string>
#include <vector>

#include "tools/SourceFile.h"

/// What an instrument's tones are made of, and how they come and go. Times are in seconds.
struct Instrument {
    struct Partial {
        float multiple;  // of the note's frequency
        float strength;
        bool isNoise;  // a band of noise instead of a pure tone
    };

    float volume = 1;
    float pan = 0;      // -1: left, 1: right
    float width = 0;    // by how much the right side is tuned higher, in cents
    float attack = 0;   // until full strength
    float decay = 0;    // until a held note can't be heard any more; 0: it stays
    float release = 0;  // after the end of the note
    float vibrato = 0;  // by how much a held note sways up and down, in cents
    std::vector<Partial> partials;
};

struct Note {
    const Instrument* instrument;
    double start, length;  // seconds
    float from, to;        // hertz; it glides when they differ
    float strength;
};

/// A piece of music or an effect, as it will be played. `content/README.md` tells how one is written.
struct Score {
    std::map<std::string, Instrument> instruments;
    std::vector<Note> notes;
    double length = 0;  // seconds, without what rings on
    bool isLoop = false;
    float gain = 0;  // decibels, beside what all sounds of its kind have
};

Score ReadScore(const SourceFile& instruments, const SourceFile& source);
