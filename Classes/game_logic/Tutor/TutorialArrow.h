#pragma once

#include "engine/scene/Node.h"

namespace RSX
{
class FlatPlayer;
}

namespace tutor
{
enum class ArrowDirection : int32_t; // ScenarioWords.h

/// Those of the arrow, the adviser and the pointers.
void LoadTutorialPictures();

/// Bobs towards its own position.
class TutorialArrow final : public engine::Node
{
public:
    static constexpr const char* c_name = "TutorialArrow";

    static TutorialArrow* Create() { return engine::make<TutorialArrow>(); }
    bool init() override;

    /// Starts it.
    void SetDirection(ArrowDirection direction);

private:
    RSX::FlatPlayer* m_animation = nullptr; // null without its model
};
} // namespace tutor
