/*
 * Declares two kinds of line that share one way of changing: the base owns the connection to the
 * flash, and the subclasses own the labels that they lend to it. SetInfo has to come first, since
 * LvlUpAnimated replaces only the figures and sets neither title nor icon.
 */
#pragma once

#include "common/engine_extras/LinearLayoutNode.h"
#include "dialogs/vorlaith/heroes/TavernParts.h"

/// A figure on a hero's page. When he or his skill has risen, it flashes and changes.
class TavernHeroLine : public CCBNode
{
protected:
    /// What the labels show once the figure has changed.
    struct Change
    {
        std::string value;
        std::string bonus;
    };

    // Takes the labels as arguments, because the layout binds them as private members of each
    // subclass.
    void Show(engine::Label* value, engine::Label* bonus, LinearLayoutNode* row, const Change& texts);
    void ShowLater(engine::Label* value, engine::Label* bonus, LinearLayoutNode* row, RSX::StateNode* flash,
                   float delay, const Change& texts);

private:
    // Kept for as long as the line lives, so that Show can cut off a flash that ShowLater has
    // begun.
    ScopedConnection m_flashConnection;
};

class TavernHeroParameterLine final : public TavernHeroLine
{
public:
    static TavernHeroParameterLine* create() { return tavern::Create<TavernHeroParameterLine>(); }

    void SetInfo(const std::string& icon, const std::string& title, int value, int bonus);
    // Takes the new figures, not the differences; the old ones stay visible until the flash
    // reaches its frames.
    void LvlUpAnimated(float delay, int value, int bonus);

private:
    CCB_MEMBER(LinearLayoutNode, m_layoutParent);
    CCB_MEMBER(engine::Node, m_nodeHeroParameterIcon);
    CCB_MEMBER(engine::Label, m_labelHeroParameterType);
    CCB_MEMBER(engine::Label, m_labelHeroParameterValue);
    CCB_MEMBER(engine::Label, m_labelHeroParameterBonus);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBonusAnim);
};

class TavernHeroSkillInfoLine final : public TavernHeroLine
{
public:
    static TavernHeroSkillInfoLine* create() { return tavern::Create<TavernHeroSkillInfoLine>(); }

    void SetInfo(const std::string& title, const std::string& value, const std::string& bonus);
    void LvlUpAnimated(float delay, const std::string& value, const std::string& bonus);

private:
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelValue);
    CCB_MEMBER(engine::Label, m_labelBonus);
    CCB_MEMBER(LinearLayoutNode, m_layout);
    CCB_MEMBER(RSX::StateNode, m_stateNodeBonusAnim);
};
