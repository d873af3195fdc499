#pragma once

#include "dialogs/vorlaith/mail/MessageItemBase.h"

// The letters that stand in the list as they are: news, gifts and rewards.

/// Points at an item of the news.
class NewsMessageItem final : public MessageItemBase
{
public:
    void Refresh() override;

private:
    void OnLoaded() override;
    void OnCollect() override;

    CCB_BUTTON(OnRemove);
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::NineSlice, m_spriteImportant);
};

/// A gift, collected at once, or the result of a tournament, which opens a window.
class GiftMessageItem final : public MessageItemBase
{
public:
    void Refresh() override;

private:
    void ShowTournament(const char* text, const char* icon);
    void ShowGift(const GiftMessageData& gift);
    float ShowSender(const std::string& name);
    void SetStarMoneyGift(int64_t amount);
    void SetChestGift();
    void SetIcon(const std::string& picture);
    void OnCollect() override;
    void CollectGift(const GiftMessageData& gift);

    CCB_MEMBER(engine::Label, m_labelBrown);
    CCB_MEMBER(engine::Label, m_labelWhite);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Sprite, m_spriteBrown);
    CCB_MEMBER(engine::Sprite, m_spriteRed);
    CCB_MEMBER(engine::NineSlice, m_spriteBackgroundForGems);
    CCB_MEMBER(engine::NineSlice, m_spriteImportant);
};

/// A chest of the alliance's quest, or the result of a crusade's tournament. Both expire.
class RewardMessageItem final : public MessageItemBase
{
public:
    enum class Type : int32_t
    {
        ClanQuestChest,
        CrusadeTournament
    };

    /// To be called before it gets its data.
    void SetRewardType(Type type) { m_type = type; }
    void Refresh() override;

private:
    void OnCollect() override;
    bool ShowChest();

    CCB_MEMBER(engine::Label, m_labelBrown);
    CCB_MEMBER(engine::Label, m_labelWhite);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteImportant);

    Type m_type = Type::ClanQuestChest;
};

/// A promotion's letter, which may be opened from some time on. The promotion names its texts and pictures.
class PromoRewardMessageItem final : public MessageItemBase
{
public:
    void Refresh() override;

private:
    void SetAsset(const std::string& asset);
    void OnCollect() override;
    /// Shows the button, or the time until the letter may be opened.
    void ShowAvailable(bool available);

    CCB_MEMBER(engine::Label, m_labelWhite);
    CCB_MEMBER(engine::Label, m_labelFarm);
    CCB_MEMBER(engine::Label, m_labelFarmTime);
    CCB_MEMBER(engine::Node, m_nodeCollect);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteImportant);

    std::string m_asset;
};
