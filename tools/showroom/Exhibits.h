#pragma once

#include <vector>

#include "tools/painter/Studio.h"

/// All that there is to see of a model, or one picture for a sheet.
enum class Detail { Whole, Glance };

using Pictures = std::vector<painter::Cutout>;

/// By day its users stand, by night they sit. Dots mark the approach points.
Pictures ExhibitObject(const painter::Studio& studio, const ObjectOrder& order, Detail detail);
Pictures ExhibitCharacter(const painter::Studio& studio, const ModelOrder& order, Detail detail);
Pictures ExhibitCar(const painter::Studio& studio, const ModelOrder& order, Detail detail);
Pictures ExhibitGoods(const painter::Studio& studio, const ModelOrder& order, Detail detail);
/// Turned two ways, whatever its size.
Pictures ExhibitUnchecked(const painter::Studio& studio, const ModelOrder& order);
