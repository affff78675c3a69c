#pragma once

#include "library/device/canvas/AnchoredImageDrawing.h"

/// The pictures that the library itself draws, for as long as it lives.
struct CommonPack {
    CommonPack() { vorel::AnchoredImageDrawing::LoadPack(); }
    ~CommonPack() { vorel::AnchoredImageDrawing::SetPack(nullptr); }
    CommonPack(const CommonPack&) = delete;
    CommonPack& operator=(const CommonPack&) = delete;
};
