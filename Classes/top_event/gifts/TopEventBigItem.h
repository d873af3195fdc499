#pragma once

#include "common/utils/label/BLLabel.h"
#include "top_event/gifts/TopEventItems.h"

/// A reward of the top event as a large tile, with its name below where that is wanted.
class TopEventRSXBigItem final : public TopEventDialogItemBase
{
public:
    static TopEventRSXBigItem* Create();

    /// An amount of 0 says that there was no room for it.
    bool SetItem(const TopEventRewardInfo& reward) override;
    void UseGoldFrame(bool gold) override;
    void SetNameVisible(bool visible) { m_labelName->setVisible(visible); }
    /// As it is shown, without the name.
    engine::Size GetItemSize() const { return m_spriteShape->contentSize() * scale(); }

private:
    void OnLoaded() override;

    CCB_MEMBER(engine::ColorLayer, m_layerBack);
    CCB_MEMBER(engine::ColorLayer, m_layerGoldBack);
    CCB_MEMBER(engine::Sprite, m_spriteShape);
    CCB_MEMBER(engine::Sprite, m_spriteGoldShape);
    CCB_MEMBER(engine::Label, m_labelComment);
    CCB_MEMBER(label::BLLabel, m_labelName);
};
