#pragma once

#include "dialogs/vorlaith/chat/ChatDialog.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/menus/IGuiMenu.h"
#include "dialogs/vorlaith/widgets/NewItemsPopup.h"
#include "game_logic/controller/ScheduleContainer.h"

#include <memory>
#include <set>
#include <vector>

class BattlePassGUI;
class GuiButtonTwoArmies;
class GuiOrientationAdapter;
class HomeMapLayerListener;
class ProgressBarScale9;
class ProgressBarWithMax;
enum class CloverKind : int32_t;
struct OnlineAssaultInfo;

/// The GUI of the player's own village: what the player holds, the buttons that lead everywhere else, and the place of
/// the selected building's menu. Every node of its layout is an element for the tutorial, also those not declared here.
class GuiLayer final : public GuiLayerBase, public HomeGuiInterface, private IMenuPresenter
{
public:
    /// Null when there is no layout for it.
    static GuiLayer* Create();
    /// Null unless windows stand on the home screen now.
    static GuiLayer* GetActive();
    GuiLayer();
    ~GuiLayer() override;

    /// Lets the GUI fly in from the edges. To be called before it is added.
    void EnableGuiInAnimation() { m_animateIn = true; }
    /// The map below, which lives as long.
    void SetListener(HomeMapLayerListener* listener) { m_listener = listener; }

    /// Lets the player place a new building.
    void OnBuild(int typeId);
    /// Hides the builders' list. It is kept for ten seconds, in case it is asked for again.
    void HideBuildingSelector();
    /// Takes a picture without a parent, and flies it into the shop button.
    void AnimateShopNewBuilding(engine::Node* picture);
    /// Lets a resource fly to its counter, which then shows an amount that was added silently.
    void RunResourcesIncomeAnimation(int resourceId, int amount);
    engine::Node* GetPromoButton() const { return GetElement("m_promoActionsButton"); }

    /// Null only takes the menu away.
    void ShowPopupMenu(const GameBuilding* building) override;
    void HidePopupMenu() override;
    bool IsPlacing() const override;
    void RefreshPopupMenu();

    HomeGuiInterface* GetHomeGui() override { return this; }
    /// Lets touches through to the map, but not once the editor opens: it has yet to take its copy of the village.
    bool onTouchBegan(engine::Touch*, engine::Event*) override { return m_isLeaving; }

private:
    // Life and wiring
    void OnLoaded() override;
    void OnAdded() override;
    void OnShown();
    void OnScreen(std::string_view screen);
    void Subscribe();
    void AddConnectionSign();
    void DressAttackButton();
    void ShowMenu(IGuiMenu& menu) override;
    void ShowWidgetsBesideMenu(bool show);

    // Indicators
    void MakeBars();
    void UpdateResources();
    void UpdateSandRow();
    void UpdateInfo();
    void UpdateBuildersCount();
    void UpdateProtectionInfo();
    void UpdateMessageCount();
    void UpdatePerks();
    void UpdateLeagueIcon();
    void UpdateRatingsMarker();
    void UpdateShopMarker();
    static bool HasUnseenPearlShop();
    void UpdateBattlePass();
    void UpdateDailyQuest();

    // Commands and messages
    bool GoBack() override;
    std::function<void()> FindHandler(const std::string& selector) override;
    void OnHammer();
    void OnOnlineAssaultStart(const OnlineAssaultInfo& info);
    void OnOnlineAssaultEnd();
    void SchedulePurchaseFailedMessage();

    // Clovers
    void AnnounceCloversLeftBehind();
    void OnNewClover(CloverKind kind);
    void CheckShowDialogs();
    void OnEventClover();
    void OnGoldenKey();
    void ShowGoldenChest();

    // Motion
    void AnimateGui(bool out);
    void OrientationBasics();
    void PrepareOrientationAdapter();

    CCB_MEMBER(engine::Node, m_nodeTop);
    CCB_MEMBER(engine::Node, m_nodeTopLeft);
    CCB_MEMBER(engine::Node, m_nodeTopRight);
    CCB_MEMBER(engine::Node, m_nodeBottomLeft);
    CCB_MEMBER(engine::Node, m_nodeBottomRight);
    CCB_MEMBER(engine::Node, m_nodeHolderMenu);

    CCB_MEMBER(engine::Node, m_nodeSand);
    CCB_MEMBER(engine::Node, m_nodeStarmoney);
    CCB_MEMBER(engine::Node, m_nodeGoldenChest);

    CCB_MEMBER(engine::ControlButton, m_buttonHammer);
    CCB_MEMBER(engine::Label, m_buildersLabel);
    CCB_MEMBER(engine::ControlButton, m_addBuilderButton);
    CCB_MEMBER(engine::Node, m_nodeBuildingSelector);
    CCB_MEMBER(engine::ControlButton, m_buttonShieldFull);
    CCB_MEMBER(engine::ControlButton, m_buttonShieldEmpty);
    CCB_MEMBER(engine::Label, m_protectionExpireTimeLabel);
    CCB_MEMBER(engine::Node, m_nodeOnlineAssaultInfoHolder);

    CCB_MEMBER(engine::Label, m_labelLevel);
    CCB_MEMBER(engine::Label, m_pvpLabel);
    CCB_MEMBER(engine::Node, m_nodeForLeague);
    CCB_MEMBER(engine::Label, m_labelLeague);
    CCB_MEMBER(engine::Node, m_nodeRatingsMarker);
    CCB_MEMBER(NewItemsPopup, m_newMailCount);
    CCB_MEMBER(engine::Node, m_nodePerks);
    CCB_MEMBER(NewItemsPopup, m_popupPerks);

    CCB_MEMBER(engine::ControlButton, m_buttonShop);
    CCB_MEMBER(engine::Label, m_labelShop);
    CCB_MEMBER(NewItemsPopup, m_newBuildingsCount);
    CCB_MEMBER(engine::ControlButton, m_menuBattleControl);
    CCB_MEMBER(engine::Label, m_labelAttack);
    CCB_MEMBER(engine::Node, m_nodeReplenish);
    CCB_MEMBER(engine::Node, m_nodeDailyQuest);
    CCB_MEMBER(engine::Node, m_nodeBattlePass);
    CCB_MEMBER(ChatDialog, m_chat);

    BattlePassGUI* m_battlePass = nullptr; // a child
    HomeMapLayerListener* m_listener = nullptr;
    std::unique_ptr<IGuiMenu> m_popupMenu;
    GuiButtonTwoArmies* m_armyButton = nullptr; // a child
    std::vector<std::unique_ptr<ProgressBarWithMax>> m_resourceBars;
    std::unique_ptr<ProgressBarScale9> m_experienceBar;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter; // only on screens with cut-outs
    float m_sandRowY = 0;                                        // as laid out, like the next
    float m_starmoneyRowY = 0;
    std::set<CloverKind> m_dueClovers; // to be announced, in this order
    ScheduleContainer m_goldenChestEnd;
    bool m_animateIn = false;
    bool m_isLeaving = false;
    bool m_followsPerks = false;

    ConnectionContainer m_connections;
    ScopedConnection m_sceneShown;
    ScopedConnection m_perkPopups;
};
