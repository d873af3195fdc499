#pragma once

#include "engine/scene/Node.h"

namespace RSX
{
class FlatPlayer;
}

namespace tutor
{
enum class ArrowDirection : int32_t; // ScenarioWords.h

/// Loads the pictures of the arrow, the adviser and the pointers.
void LoadTutorialPictures();

/// An arrow that bobs towards its own position.
class TutorialArrow final : public engine::Node
{
public:
    static constexpr const char* c_name = "TutorialArrow";

    static TutorialArrow* Create() { return engine::make<TutorialArrow>(); }
    bool init() override;

    /// Turns the arrow, and starts its animation.
    void SetDirection(ArrowDirection direction);

private:
    RSX::FlatPlayer* m_animation = nullptr; // null without its model
};
} // namespace tutor
