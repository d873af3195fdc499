#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/touch/NodeTouches.h"

#include <optional>

struct CostPair;

/// What the tavern's windows have in common.
namespace tavern
{
inline constexpr const char* c_sheets = "TavernDialog,TavernDialogPng.sfli";

/// Makes a window, or a part of one, from the model and the clip that have the name of its class.
template <class T>
T* Create()
{
    const std::string& name = CCBClass<T>::Name();
    return Dialogs().CreateFromModel<T>("Dialogs/TavernDialog/" + name + ".rsa", name, c_sheets);
}
/// Makes a window from the model and the clip that have the name of its class. Null away from home, and when it is the
/// current window already.
template <class T>
T* CreateWindow()
{
    return Dialogs().CreateFromModelAtHome<T>("Dialogs/TavernDialog/" + CCBClass<T>::Name() + ".rsa", c_sheets);
}

/// What a stone is good for. Stones aren't spent: each level asks for so many in all.
struct Stone
{
    enum Kind // as the layouts number their pictures
    {
        ForHero,
        ForFirstSkill,
        ForSecondSkill
    };

    Kind kind = ForHero;
    int heroId = 0;
    int skillId = 0;     // of a skill's
    int64_t reached = 0; // what the present level has asked for
    int64_t needed = 0;  // what the next one asks for

    /// None when the resource is no stone, or belongs to nobody.
    static std::optional<Stone> Find(int resourceId);
    /// Why the next level can't be reached even with enough stones. Empty when nothing else is in the way.
    std::string GetObstacle() const;
    /// What a bar of these stones leads to, or what is missing yet besides them.
    std::string DescribeNextLevel(bool hasEnough) const;
};

/// The level that a hero needs for his next skill.
std::string DescribeHeroLevel(int level);
/// Whether the festival's hero can learn a skill after the festival. He can't get more stones then, and its building
/// can't rise any more.
bool CanStillLearn(int heroId, const CostPair& stones, int heroLevel);
/// Names the building that a hero's level waits for. Empty when no building would help.
std::string DescribeBuildingFor(int heroId, int level);

int64_t Held(int resourceId);
int GetScrollId();
/// From 1; 0 for anybody who is no hero.
int GetTier(int heroId);

void ShowHero(engine::Node* holder, int heroId);
void ShowSkill(engine::Node* holder, int skillId);
void ShowBar(RSX::StateNode& bar, int64_t have, int64_t total);
/// Plays a node's states from the first to the last.
void Play(RSX::StateNode& node, bool looped = false);
/// Lets a text flash that has just changed for the better.
void Flash(engine::Label& label, const std::function<void()>& then = {});
void PlaySound(const char* file);

/// Shows a hint while a finger rests on something. `place` fills and places it, or says that there is nothing.
void ListenForHints(NodeTouches& touches, engine::Node& owner, engine::Node* hint,
                    std::function<bool(const engine::Touch*)> place);
} // namespace tavern

/// A resource that the tavern takes, and how much the player has of it.
class TavernShopResourceItem final : public CCBNode
{
public:
    static TavernShopResourceItem* create() { return tavern::Create<TavernShopResourceItem>(); }
    /// It becomes as wide as its text needs.
    void SetResource(int icon, int64_t amount);

private:
    CCB_MEMBER(engine::Label, m_labelResourceValue);
    CCB_MEMBER(RSX::StateNode, m_stateNodeReourceIcon);
};

/// Stones that a portal may give.
class TavernPortaRewardlItem final : public CCBNode
{
public:
    static TavernPortaRewardlItem* create() { return tavern::Create<TavernPortaRewardlItem>(); }

    void SetRewardRandomHero(int tier, int amount) { Fill(tavern::Stone::ForHero, tier, amount); }
    void SetRewardRandomSkill(bool first, int tier, int amount)
    {
        Fill(first ? tavern::Stone::ForFirstSkill : tavern::Stone::ForSecondSkill, tier, amount);
    }

    int GetTier() const { return m_tier; }
    /// The kind of stone as the explaining texts' keys have it, such as "SKILL1".
    const char* GetTypeString() const;

private:
    void Fill(tavern::Stone::Kind kind, int tier, int amount);

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelValue);
    CCB_MEMBER(RSX::StateNode, m_stateNodeFrame);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroResourceIcon);

    int m_tier = 1;
    tavern::Stone::Kind m_kind = tavern::Stone::ForHero;
};

namespace RSX
{
class Object;
}

/// The gate of a portal, silver, golden or black.
class HeroPortalAnim : public CCBNode
{
public:
    HeroPortalAnim() : HeroPortalAnim("_88") {}
    void SetPortalColorId(int colour);

protected:
    explicit HeroPortalAnim(const char* size);

private:
    RSX::Object* m_portalObject;
    const char* m_size;
};

class HeroPortalAnimSmall final : public HeroPortalAnim
{
public:
    HeroPortalAnimSmall() : HeroPortalAnim("_58") {}
};

class HeroPortalAnimBig final : public HeroPortalAnim
{
public:
    HeroPortalAnimBig() : HeroPortalAnim("") {}
};
