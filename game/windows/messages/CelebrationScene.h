#pragma once

#include <memory>

namespace game {

class TemplateScene;
class TemplateWindow;

/// Confetti over the station's square, in the whole view. At the story's end its train comes in, with guests
/// from all towns, and those whose dialogs the announcement names step forward and speak.
std::unique_ptr<TemplateScene> CreateCelebration(TemplateWindow& window);

}  // namespace game
