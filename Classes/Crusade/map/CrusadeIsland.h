#pragma once

#include "Crusade/CrusadeLib.h"
#include "Crusade/CrusadeState.h"
#include "Crusade/map/CrusadeIslandResourceItem.h"
#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/LinearLayoutNode.h"
#include "common/utils/Signals.h"

#include <optional>

class CrusadeMapLayer;
class PearlShopRewardDialog;

namespace RSX
{
class FlatPlayer;
class FlatPlayerRemapped;
} // namespace RSX

/// A place on the crusade's sea: its pictures on the map, and a menu with its name, its stars, what is still to be won
/// and one button. It reads its state from the manager when it is made, and then changes only by what the player does.
class CrusadeIsland final : public CCBNode
{
public:
    enum class MapFortType
    {
        Low,
        Middle,
        High
    };

    enum class MenuVisibilityState
    {
        Full,
        StarsAndResources,
        StarsOnly,
        Hidden
    };

    /// Null without the layout. One of the setters below makes it a place; their index counts from 0 within a kind.
    static CrusadeIsland* CreateIsland();
    void SetMap(bool locked, int mapId, int index, MapFortType fort, CrusadeMapLayer& layer);
    void SetShop(bool locked, const Lib::CrusadeLib::ShopLot& offer, int index, CrusadeMapLayer& layer);
    void SetTavern(bool locked, CrusadeMapLayer& layer);
    void SetTotem(bool locked, const Lib::CrusadeLib::EnergyPoint& point, int index, CrusadeMapLayer& layer);
    void SetSkelet(bool locked, const Lib::CrusadeLib::RewardChest& chest, int index, CrusadeMapLayer& layer);
    void SetCave(bool locked, CrusadeMapLayer& layer);
    void SetLightHouse(CrusadeMapLayer& layer);

    Crusade::IslandType GetIslandType() const { return m_islandType; }
    int GetIslandId() const { return m_islandId; }
    bool Is(const CrusadeMapState& state) const
    {
        return state.IsInited() && state.selectedIslandType == m_islandType && state.selectedIslandId == m_islandId;
    }
    int GetStarsAmount() const { return m_starsAmount; }
    /// Open to the player.
    bool IsSelectable() const { return m_unlocked; }
    /// Whether islands of this kind can bar the way to those behind them.
    bool IsLocker() const;
    bool IsNextLocked() const;
    /// Whether the island is open and its button can be pressed.
    bool IsButtonEnabled() const;
    /// The island's picture, which takes the touches; may be null.
    RSX::FlatPlayer* GetIslandAnim() const { return m_islandAnim; }
    /// Where the ship lies.
    engine::Vec2 GetAnchorage() const;

    void Unlock();
    /// Called when the map moves or changes scale. Shows as much of the menu as there is room for, and lets pictures
    /// rest that are far away or off the screen.
    void OnMoveOrScale();
    void setPosition(float x, float y) override;
    using CCBNode::setPosition;
    void onExit() override;

    /// Calls for the player's finger.
    void StartButtonBlink();

    // The scroll over a chest, which tells what is in it
    void ShowScrollBubble(engine::Node& parent);
    bool IsTouchInBubble(const engine::Touch* touch) const;
    /// Opens the window that tells what is in the chest. False when it didn't open.
    bool OnBubble();

    // What the map lets the player see after a battle, or when the way opens (CrusadeIslandAnimations.cpp)
    void TemporarlyRemoveStars(int count);
    void PlayNewStarAnim(int previousStars);
    void PlayUnlockCaveAnim();
    void PlayFarmCaveAnim(int count);

protected:
    void OnLoaded() override;

private:
    CCB_BUTTON(OnAttack);

    void Init(Crusade::IslandType type, int id, bool locked, int index, CrusadeMapLayer& layer);
    void ShowMapInfo();
    void SetButtonCb(CrusadeMapLayer& layer);
    void SetCaption(const char* key);
    void MoveButtonUp();
    void StopButtonBlink();
    void Sail(const std::function<bool()>& leave);
    void ShowStarsAmount(int stars);
    std::vector<Gift> GetRewardsAfter(int stars) const;
    void SetResources(std::vector<Gift> gifts);
    std::array<CrusadeIslandResourceItem*, 4> GetResourceItems() const;

    void SetMenuState(MenuVisibilityState state);
    void ScaleBubble(float mapScale);
    void RestPlayers(float scale);
    void HidePlayersOffScreen(float scale);
    void UpdateScrollBubble();
    RSX::FlatPlayer* GetPath() const;

    void AwaitTutor();
    void OnTutor(CrusadeTutorAction action);

    // CrusadeIslandAnimations.cpp
    void CreateAnims(int index, CrusadeMapLayer& layer);
    std::string GetFortClip() const;
    void ShowFreeLot();
    void StartNewStarAnim(int previousStars);
    void FlyToCounter(engine::Node& node);
    void AnimateResources(const std::vector<Gift>& before, const std::vector<Gift>& after);
    void FarmEnergy();
    void FarmReward();
    void AnimateFarm(const char* clip, const char* sound, const char* idleClip,
                     std::function<void(const std::string& marker, engine::Node* node)> onMarker);
    void EmitRewards(const std::vector<Gift>& rewards);
    void AnimateFarmSkelet(engine::Node& marker);
    void OnRewardFarmed(const std::vector<Gift>& gifts);
    void PresentReward();

    CCB_MEMBER(engine::Label, m_labelIslandName);
    CCB_MEMBER(label::BLLabel, m_labelTHLevel);
    CCB_MEMBER(RSX::StateNode, m_stateNodeResources);
    CCB_MEMBER(CrusadeIslandResourceItem, m_resourceItem1);
    CCB_MEMBER(CrusadeIslandResourceItem, m_resourceItem2);
    CCB_MEMBER(CrusadeIslandResourceItem, m_resourceItem3);
    CCB_MEMBER(CrusadeIslandResourceItem, m_resourceItem4);
    CCB_MEMBER(label::BLLabel, m_labelAttack);
    CCB_MEMBER(engine::ControlButton, m_button_OnAttack);
    CCB_MEMBER(engine::Node, m_nodeBot);
    CCB_MEMBER(engine::Node, m_nodeMapStars);
    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Sprite, m_spriteStar1);
    CCB_MEMBER(engine::Sprite, m_spriteStar2);
    CCB_MEMBER(engine::Sprite, m_spriteStar3);
    CCB_MEMBER(engine::Sprite, m_spriteFilledStar1);
    CCB_MEMBER(engine::Sprite, m_spriteFilledStar2);
    CCB_MEMBER(engine::Sprite, m_spriteFilledStar3);
    CCB_MEMBER(LinearLayoutNode, m_layoutStartsUnlock);
    CCB_MEMBER(engine::Label, m_labelUnlockStars);
    CCB_MEMBER(RSX::StateNode, m_stateNodeStarsCount);

    Crusade::IslandType m_islandType = Crusade::IslandType::Map;
    int m_islandId = 0; // by kind: of the map, the offer, the totem or the chest
    int m_starsAmount = 0;
    bool m_unlocked = false;
    std::function<void()> m_buttonCb; // tells the map that the button was pressed
    MenuVisibilityState m_menuState = MenuVisibilityState::Full;
    engine::Vec2 m_rowOffset; // of the row of resources from the lower group, as designed

    // On the map's layers; null where a kind has none.
    engine::Node* m_islandNode = nullptr;
    engine::Node* m_bgNode = nullptr;
    RSX::FlatPlayer* m_islandAnim = nullptr;
    RSX::FlatPlayer* m_islandBgAnim = nullptr;
    RSX::FlatPlayer* m_buildingAnim = nullptr; // a fort, a totem or a skeleton
    RSX::FlatPlayer* m_frontAnim = nullptr;
    RSX::FlatPlayer* m_bubble = nullptr;
    RSX::FlatPlayerRemapped* m_pathAnim = nullptr; // the route that leads here
    MapFortType m_fortType = MapFortType::Middle;
    int m_fortVariant = 1;

    // Each sequence replaces the one before.
    ScopedConnection m_animConnection;
    ScopedConnection m_bgAnimConnection;
    ScopedConnection m_markerConnection;

    // Of the market: a lot was bought, or a new day brings the next free one.
    ScopedConnection m_shopConnection;
    ScopedConnection m_stateConnection;

    int m_tutorWaitCount = 0; // for so many steps of the tutorial
    ScopedConnection m_tutorConnection;

    // Of a chest that is being opened.
    ScopedConnection m_rewardConnection;
    std::optional<GiftReward> m_reward;
    engine::RefPtr<engine::Node> m_rewardChest; // once it has jumped to the middle
};
