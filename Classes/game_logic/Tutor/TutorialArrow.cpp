/*
 * Builds the tutorial's arrow from an animated clip and turns it by direction.
 */
#include "game_logic/Tutor/TutorialArrow.h"

#include "common/engine_extras/SFLILoader.h"
#include "flat/RSXFlatPlayer.h"

namespace tutor
{
void LoadTutorialPictures()
{
    SFLI::FrameLoader::Instance().LoadFile("Tutorial_pkm.sfli");
}

bool TutorialArrow::init()
{
    setName(c_name);
    LoadTutorialPictures();
    m_animation = RSX::FlatPlayer::Create("rsx/anims/tutorial_arrow_animation.rsaf", "AnimArrow");
    if (m_animation)
        addChild(m_animation);
    return true;
}

void TutorialArrow::SetDirection(ArrowDirection direction)
{
    // Indexed by the value of ArrowDirection, whose order it must follow: Down is 0 and gives 180,
    // Right is 3 and gives 90.
    constexpr float c_rotations[] = {180, 0, 270, 90, 225, 135, 315, 45}; // by direction; the clip points up
    if (!m_animation)
        return;
    // A value outside the table keeps the last rotation.
    if (size_t(direction) < std::size(c_rotations))
        m_animation->setRotation(c_rotations[size_t(direction)]);
    m_animation->PlayCurrentAnimation(RSX::Player::Looped, 0);
}
} // namespace tutor
