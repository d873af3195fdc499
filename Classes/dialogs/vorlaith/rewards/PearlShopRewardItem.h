#pragma once

#include "common/RSX/RSXStateNode.h"
#include "common/ccb/CCBElement.h"
#include "common/utils/label/BLLabel.h"
#include "game_logic/economy/Gift.h"

/// One reward of any kind: its picture, and its amount, name and description, which start hidden.
class PearlShopInnerItem final : public CCBNode
{
public:
    /// Null when there is no model for it.
    static PearlShopInnerItem* Create();
    PearlShopInnerItem();

    /// Shows a reward. `showCart` marks that it waits at home, `showMax` that the player can't hold more of it.
    void SetInfo(Lib::RewardSubtype subtype, int id, int64_t amount, bool showCart, bool showMax);

    // How its texts come and go. The beat is the unit of their times, in seconds.
    void PlayReward(float beat);
    void PlayConvert(float beat);
    void PlayHideLabels(float beat);
    void PlayHideInfo(float beat);
    /// Hides the texts at once.
    void RemoveAnimations();
    void ShowAmount();

    std::string GetRewardName() const { return m_labelRewardName->string(); }
    std::string GetRewardDescription() const { return m_labelRewardDescription->string(); }
    bool HasImage() const;
    bool IsTouchInside(const engine::Touch* touch) const;
    engine::Size GetFrameSize() const { return GetFrame()->contentSize(); }

private:
    enum Look : int;
    struct Texts
    {
        std::string name = {};
        std::string description = {};
    };

    void OnLoaded() override;
    engine::Node* GetFrame() const;

    // Each shows a reward's picture, and gives its texts.
    Texts Present(Lib::RewardSubtype subtype, int id, bool showCart);
    Texts PresentResource(int id, bool showCart);
    Texts PresentArtefact(int id);
    Texts PresentBuilding(int resourceId);
    Texts PresentHeroShard(int heroId);
    Texts PresentSkillShard(int skillId, int kind);
    Texts PresentRandom(int picture, const std::string& key);
    void ShowPictures(Look look, std::initializer_list<std::string> pictures);
    /// Shows a shard of a hero or, with `kind` 1 or 2, of one of his skills. Without a hero: that of a random one.
    void ShowShard(int kind, int heroId = 0);

    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Node, m_nodeHeroShards);
    CCB_MEMBER(engine::Node, m_nodeForHeroIcon);
    CCB_MEMBER(engine::Node, m_nodeLabels);
    CCB_MEMBER(RSX::StateNode, m_stateNodeIcons);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResources);
    CCB_MEMBER(RSX::StateNode, m_stateNodeShard);
    CCB_MEMBER(RSX::StateNode, m_stateShardType);
    CCB_MEMBER(RSX::StateNode, m_stateNodeHeroFrame);
    CCB_MEMBER(RSX::StateNode, m_stateNodeItem);
    CCB_MEMBER(RSX::StateNode, m_stateNodeRandomImg);
    CCB_MEMBER(label::BLLabel, m_labelRewardAmount);
    CCB_MEMBER(engine::Label, m_labelRewardName);
    CCB_MEMBER(engine::Label, m_labelRewardDescription);
    CCB_MEMBER(engine::Sprite, m_spriteCart);

    float m_amountLabelY = 0; // as laid out
};

/// A reward as a chest gives it out. What the server has converted into it is shown first, and turns into it.
class PearlShopRewardItem final : public CCBNode
{
public:
    static constexpr const char* c_model = "Dialogs/PearlShop/PearlShopRewardDialog.rsa";
    static constexpr const char* c_frames = "PearlRewards_pkm.sfli";

    /// Null when there is no model for it.
    static PearlShopRewardItem* Create();
    PearlShopRewardItem();

    void SetGift(const Gift& gift, bool showCart);
    /// Shows the part of a gift that a conversion has brought, and what it was converted from.
    void SetConvertedGift(const Gift& gift, const Converted& conversion, bool showCart);
    /// Whether there is a conversion that has not ended yet.
    bool IsConverted() const { return m_origin != nullptr; }

    /// Lets the texts appear: its own, or those of what it is converted from. `beat`, in seconds, is the unit of time
    /// of all its animations.
    void PlayReward(float beat);
    /// Turns what was converted into the reward. `onEnd` is called when the animation ends by itself, not by
    /// FinishConvert.
    void PlayConvert(std::function<void()> onEnd);
    void FinishConvert();
    void PlayHideInfo();
    void RemoveAnimations();

    /// The reward itself.
    PearlShopInnerItem& GetInner() const { return *m_innerItem; }

private:
    CCB_MEMBER(RSX::StateNode, m_stateNodeConvert);
    CCB_MEMBER(engine::Node, m_nodeForConvertedItem);
    CCB_MEMBER(PearlShopInnerItem, m_innerItem);

    PearlShopInnerItem* m_origin = nullptr; // what it is converted from
    float m_beat = 0;
    ScopedConnection m_convertEndConnection;
};
