#pragma once

#include "common/ccb/CCBDialog.h"
#include "game_logic/economy/Gift.h"

struct RelicInfo;

/// One thing that a chest held.
class DailyChestItem final : public CCBNode
{
public:
    void SetShards(const RelicInfo& relic, int64_t amount);
    void SetResource(int id, int64_t amount);

private:
    CCB_MEMBER(engine::Label, m_labelCaption);
    CCB_MEMBER(engine::Label, m_labelText);
    CCB_MEMBER(engine::Label, m_labelCount);
    CCB_MEMBER(engine::Node, m_nodeArtHolder);
};

/// What an opened chest has given: shards of relics and what came with them, or else plain resources. The player has
/// them already.
class DailyChestPopup final : public CCBDialog
{
public:
    static DailyChestPopup* Show(const std::vector<Gift>& gifts, const std::string& okCaption);
    /// For a chest of the alliance's quest that is being collected: waits for what it holds.
    static void ShowWithLoading();

private:
    void OnLoaded() override;
    void OnAdded() override;
    void AddTouchDelegate() override { AddDelegateWithClose(m_nodeMain.GetNode()); }
    void WaitForDailyChestRewardInfo();
    void SetReward(const std::vector<Gift>& gifts);
    void ShowShards(std::vector<Gift> gifts);
    void ShowResources(const std::vector<Gift>& gifts);

    CCB_BUTTON(OnOk);

    CCB_MEMBER(engine::Label, m_titleLabel);
    CCB_MEMBER(engine::Label, m_okLabel);
    CCB_MEMBER(engine::Node, m_nodeMain);
    CCB_MEMBER(engine::Sprite, m_spriteLoader);
    CCB_MEMBER(engine::Node, m_nodeReward);
    CCB_MEMBER(engine::Node, m_nodeTopRes);
    CCB_MEMBER(engine::Label, m_labelResounceInfo);
    CCB_MEMBER(engine::Node, m_nodeResources);

    ScopedConnection m_farmConnection;
};
