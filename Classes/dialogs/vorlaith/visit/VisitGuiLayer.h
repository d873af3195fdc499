#pragma once

#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "dialogs/vorlaith/menus/IGuiMenu.h"

#include <memory>

class GuiOrientationAdapter;
class PerksInfo;
struct UserInfo;

namespace VisitGuiLayerMenus
{
/// The menu of somebody else's building: its title, and a button for information.
std::unique_ptr<IGuiMenu> CreatePtr(const GameBuilding& building, std::shared_ptr<GameCore::Map> map);
/// Lets go of the building, and with it of its menu. False when there is no menu.
bool Leave(const IGuiMenu* menu);
} // namespace VisitGuiLayerMenus

/// The GUI of a visit: who lives here, the way home, and what the visitor may do for his alliance.
class VisitGuiLayer final : public GuiLayerBase, public IMenuPresenter
{
public:
    VisitGuiLayer();
    ~VisitGuiLayer() override;

    void SetUserInfo(std::shared_ptr<UserInfo> user);
    void SetPerksInfo(std::shared_ptr<PerksInfo> perks) { m_perks = std::move(perks); }
    void SetMap(std::shared_ptr<GameCore::Map> map) { m_map = std::move(map); }

    /// Null takes it away.
    void ShowPopupMenu(const GameBuilding* building) override;
    void ShowMenu(IGuiMenu& menu) override { menu.AttachTo(*m_nodeHolderMenu); }

protected:
    void OnLoaded() override;
    void OnAdded() override;
    void OnRemoved() override { m_popupConnection = {}; }
    bool GoBack() override { return VisitGuiLayerMenus::Leave(m_menu.get()); }

private:
    enum class Panel
    {
        None,
        LetIn, // he has asked to join
        Invite
    };

    CCB_BUTTON(OnHomeButton);
    CCB_BUTTON(OnRatingButton);
    CCB_BUTTON(OnMenuPerks);
    CCB_BUTTON(OnInviteButton);
    CCB_BUTTON(OnAcceptButton);
    CCB_BUTTON(OnDeclineButton);

    void PrepareOrientationAdapter();
    void UpdateLeagueIcon(int leagueTypeId);
    Panel ChoosePanel() const;
    void ShowPanel(Panel panel);
    bool MayJoin();
    void OnPerks(const char* source);

    CCB_MEMBER(engine::Node, m_nodeVillageInfo);
    CCB_MEMBER(engine::Node, m_nodePvp);
    CCB_MEMBER(engine::Node, m_nodeBottom);
    CCB_MEMBER(engine::Node, m_nodeBottomLeft);
    CCB_MEMBER(engine::Node, m_nodeBottomRight);
    CCB_MEMBER(engine::Node, m_nodePerks);
    CCB_MEMBER(engine::Node, m_nodeHolderMenu);
    CCB_MEMBER(engine::Node, m_nodeInvite);
    CCB_MEMBER(engine::Node, m_nodeLetIn);
    CCB_MEMBER(engine::Node, m_nodeClanIcon); // the visitor's, on the invite button
    CCB_MEMBER(engine::Node, m_clanIconSprite);
    CCB_MEMBER(engine::Node, m_nodeForLeague);
    CCB_MEMBER(engine::Label, m_pvpLabel);
    CCB_MEMBER(engine::Label, m_nameLabel);
    CCB_MEMBER(engine::Label, m_clanNameLabel);
    CCB_MEMBER(engine::ControlButton, m_buttonPerks);

    std::shared_ptr<UserInfo> m_user;
    std::shared_ptr<PerksInfo> m_perks;
    std::shared_ptr<GameCore::Map> m_map;
    std::unique_ptr<IGuiMenu> m_menu;
    std::unique_ptr<GuiOrientationAdapter> m_orientationAdapter;
    ScopedConnection m_perksConnection;
    ScopedConnection m_popupConnection;
};
