#pragma once

namespace game {

/// Whether a gain or a payment goes into the statistics and towards the running mission.
enum class Counted { No, Yes };

}  // namespace game
