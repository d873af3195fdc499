/*
 * Sizes a bubble to its text, mirrors it to either side of its pointer and keeps it within the
 * screen's height. The pointer's scale is the only record of the side. AlignInScreen works from
 * the size that SetText leaves and from the current position, so both must be set before it.
 */
#include "Crusade/widgets/CrusadeTextPopup.h"

#include "common/engine_extras/SFLILoader.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/scene/Director.h"

using engine::Vec2;

CCB_CLASS(CrusadeTextPopup);

namespace
{
constexpr float c_padding = 40;
constexpr float c_leastHeight = 120;
constexpr float c_screenMargin = 10;
constexpr float c_pointerRoom = 50; // the bubble's round corner is no place for the pointer
} // namespace

CrusadeTextPopup::CrusadeTextPopup()
{
    SFLI::FrameLoader::Instance().LoadFile("CrusadeGui_pkm.sfli");
}

CrusadeTextPopup* CrusadeTextPopup::create()
{
    return Dialogs().CreatePart<CrusadeTextPopup>("Dialogs/Crusade/CrusadeTextPopup.rsa", "common_CrusadeTextPopup");
}

void CrusadeTextPopup::SetText(const std::string& text)
{
    m_labelPopup->SetText(text);
    const engine::Rect box = m_labelPopup->boundingBox();
    // A text of 300 by 60 gives a bubble of 340 by 120: 60 + 40 is less than the least height.
    m_spritePopup->setContentSize({box.width + c_padding, std::max(box.height + c_padding, c_leastHeight)});
}

bool CrusadeTextPopup::IsRight() const
{
    return m_spritePointer->scaleX() > 0;
}

// Flips the pointer and the bubble around the point. The label is only moved and anchored at its
// other end, since a negative scale would show the text mirrored.
void CrusadeTextPopup::SetSide(bool right)
{
    if (IsRight() == right)
        return;
    for (engine::Node* part :
         {static_cast<engine::Node*>(m_spritePointer.GetNode()), static_cast<engine::Node*>(m_spritePopup.GetNode())})
    {
        part->setScaleX(-part->scaleX());
        part->setPositionX(-part->positionX());
    }
    m_labelPopup->setPositionX(-m_labelPopup->positionX());
    m_labelPopup->setAnchor({right ? 0.0f : 1.0f, 0.5f});
}

void CrusadeTextPopup::AlignInScreen()
{
    // The screen's edges in the popup's own space, where the pointer stays put while the bubble
    // moves. With the pointer at 0, an anchor of 0.5, a height of 200 and low at -60, the bottom
    // would be at -100, so the bubble rises by 40.
    const float low = toNode({}).y + c_screenMargin;
    const float high = toNode(Vec2(engine::Director::instance().winSize())).y - c_screenMargin;
    const float pointer = m_spritePointer->positionY();
    const float anchor = m_spritePopup->anchor().y;
    engine::Size size = m_spritePopup->contentSize();

    const float bottom = pointer - anchor * size.height;
    float y = pointer;
    if (bottom < low)
        y += low - bottom;
    else if (bottom + size.height > high)
        y -= bottom + size.height - high;

    float bubble = y;
    const bool isLow = pointer - low < c_pointerRoom;
    if (isLow || high - pointer < c_pointerRoom)
    {
        size.height += c_pointerRoom;
        // SetText sets the height anew, so this extra room doesn't pile up when the text is
        // renewed each second.
        m_spritePopup->setContentSize(size);
        y += isLow ? -c_pointerRoom / 2 : c_pointerRoom / 2;
        bubble = isLow ? y - (1 - anchor) * c_pointerRoom : y + anchor * c_pointerRoom;
    }
    m_labelPopup->setPositionY(y);
    m_spritePopup->setPositionY(bubble);
}
