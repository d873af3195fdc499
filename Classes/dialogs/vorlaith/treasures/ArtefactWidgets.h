#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/treasures/ArtefactFilterDataSource.h"
#include "dialogs/vorlaith/widgets/ItemTable.h"

// What the page of artefacts is put together from.

/// One artefact of the list, with its price in runes while the player doesn't have it.
class ArtefactFilterItem final : public CCBNode, public TableItem
{
public:
    using Opener = std::function<void(const ArtefactData&)>;

    /// Null without its model. The function opens the artefact's window.
    static ArtefactFilterItem* CreateItem(Opener onTap);

    void SetArtefact(const ArtefactData& artefact);
    int GetArtefactId() const { return m_artefact.id; }
    /// The middle of the picture, in the world.
    engine::Vec2 GetPicturePlace() const;
    /// Lets the picture of a new artefact glow and jump.
    void PlayCreateAnim();
    void OnTapped() override { m_onTap(m_artefact); }

private:
    void UpdatePrice();

    CCB_MEMBER(engine::Sprite, m_spriteGlow);
    CCB_MEMBER(engine::Sprite, m_spriteArtBg);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spritePercentBg);
    CCB_MEMBER(engine::Label, m_labelPercent);
    CCB_MEMBER(engine::Node, m_nodePrice);
    CCB_MEMBER(engine::Label, m_labelCost);
    CCB_MEMBER(engine::Sprite, m_spriteRune);

    ArtefactData m_artefact;
    Opener m_onTap;
    ScopedConnection m_resourceConnection; // while it has a price
};

/// A category of the menu, or the menu's head.
class ArtefactMenuItem final : public CCBNode
{
public:
    using Callback = std::function<void(ArtefactFilterCategory)>;

    void InitCategory(ArtefactFilterCategory category, Callback callback);
    /// Dims the category that is chosen.
    void SetSelected(bool selected);
    void SetAmount(ArtefactFilterDataSource::Amounts amounts);

private:
    CCB_BUTTON(OnMenu);
    CCB_MEMBER(engine::ControlButton, m_button_OnMenu);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelFilterName);
    CCB_MEMBER(engine::Label, m_labelAmount);

    ArtefactFilterCategory m_category{};
    Callback m_callback;
};

/// A box to tick.
class ArtefactCheckItem final : public CCBNode
{
public:
    /// `onChange` gets the new state. With false it refuses the change.
    void SetData(const std::string& text, bool checked, std::function<bool(bool)> onChange);

private:
    CCB_BUTTON(OnButton);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Sprite, m_spriteCheck);

    std::function<bool(bool)> m_onChange;
};

/// What a section of the list gives, and how much of it the player has.
class ArtefactCategoryTitle final : public CCBNode
{
public:
    /// Null without its model.
    static ArtefactCategoryTitle* create();
    void SetData(int boostTemplateId, ArtefactFilterDataSource::Amounts amounts, bool withTotal);

private:
    CCB_MEMBER(engine::Label, m_labelCategoryTitle);
    CCB_MEMBER(engine::Label, m_labelAmount);
};
