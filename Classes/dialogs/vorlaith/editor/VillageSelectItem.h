#pragma once

#include "common/ccb/CCBElement.h"

/// One of the village layouts that a player may choose between.
class VillageSelectItem final : public CCBNode
{
public:
    void SetNumber(int number) { m_labelNumber->setString(std::to_string(number)); }
    /// The one that is looked at.
    void SetSelected(bool selected) { m_spriteSelected->setVisible(selected); }
    /// The one that the village has.
    void SetActive(bool active) { m_spriteActive->setVisible(active); }
    /// Room for a picture of the layout.
    engine::Node& GetImageHolder() const { return *m_nodeForImage; }

protected:
    void OnLoaded() override;

private:
    CCB_MEMBER(engine::Label, m_labelNumber);
    CCB_MEMBER(engine::Node, m_nodeForImage);
    CCB_MEMBER(engine::NineSlice, m_spriteSelected);
    CCB_MEMBER(engine::Sprite, m_spriteActive);
};
