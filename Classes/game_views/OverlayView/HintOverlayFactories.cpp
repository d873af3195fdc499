#include "common/utils/JsonHelper.h"
#include "dialogs/vorlaith/info/InfoGameObjectDialog.h"
#include "dialogs/vorlaith/shop/Shop2Dialog.h"
#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/UserSettingsManager.h"
#include "game_logic/traps/TrapManager.h"
#include "game_logic/village/BuildingManager.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "game_views/OverlayView/OverlayParts.h"
#include "game_views/OverlayView/RoundOverlay.h"

#include "schemas/buildings_generated.h"

using namespace BuildingOverlayHelper;
using namespace JsonHelper;

namespace
{
bool IsSet(const std::string& setting)
{
    return UserSettings().GetBoolSetting(setting, false);
}

/// Has the adviser say a text; text and button are keys of the locale. Null when another adviser speaks.
AdviserDialogContainer* Advise(const char* text, const char* button = nullptr)
{
    AdviserDialogContainer* window = AdviserDialogContainer::Show();
    if (tutor::AdviserDialog* adviser = window ? window->GetAdviser() : nullptr)
    {
        adviser->SetButtonLabel(button ? tr(button) : "");
        adviser->SetText(tr(text));
    }
    return window;
}

/// A bubble that tells the player something once. A setting of his remembers that.
class OneTapOverlayFactory : public RoundOverlay
{
public:
    explicit OneTapOverlayFactory(const JsonValue& params) : RoundOverlay(params)
    {
        ReadString(params, "setting", m_setting);
        ReadNumbers(params, "building", m_types);
        ReadInt(params, "level", m_level);
    }

protected:
    virtual void OnTouched(int serverId) const = 0;
    /// Who meets the hint before it is meant for him never sees it.
    virtual bool IsTooEarly(const GameObject& building) const { return building.GetLevel() < m_level; }

    bool CheckAddition(const OverlayController& controller) const override
    {
        // It stays with the first building that it was shown over, for as long as that stands.
        const GameBuilding* bound = FindBuilding(m_boundId);
        const bool free = m_boundId == controller.GetObject().GetServerId() || !bound || !IsMeantFor(*bound);
        return IsMeantFor(controller.GetObject()) && free && IsVisible(controller);
    }

    bool IsVisible(const OverlayController& controller) const override
    {
        if (m_setting.empty() || !UserSettings().IsUserSettingsReady() || IsSet(m_setting))
            return false;
        if (IsTooEarly(controller.GetObject()))
            HideOverlayForUser();
        return !IsSet(m_setting);
    }

    void OnAdded(OverlayController& controller) override
    {
        m_boundId = controller.GetObject().GetServerId();
        UpdateOn(controller, m_touched);
    }

    engine::Node* CreateOverlay(const OverlayController& controller, const GameObjectView&) override
    {
        engine::Node* bubble = CreateBubble(nullptr, [this, id = controller.GetObject().GetServerId()] {
            if (tutor::Enabled()) // its locks reach only buttons
                return;
            HideOverlayForUser();
            m_touched.Call();
            OnTouched(id);
        });
        const engine::Size size = bubble->contentSize();
        OverlayParts::AddRipples(*bubble, {size.width / 2, size.height - size.width / 2});
        return bubble;
    }

private:
    bool IsMeantFor(const GameObject& object) const
    {
        return object.GetType() == GameObject::Type::Building && std::ranges::count(m_types, object.GetTypeId()) > 0;
    }

    void HideOverlayForUser() const { UserSettings().SetSetting(m_setting, true); }

    std::string m_setting;
    std::vector<int> m_types;
    int m_level = 0;
    int m_boundId = -1;
    Signal<> m_touched;
};

/// The castle holds resources too.
struct TownhallCapacityOverlayFactory final : OneTapOverlayFactory
{
    using OneTapOverlayFactory::OneTapOverlayFactory;
    void OnTouched(int serverId) const override
    {
        SelectBuilding(serverId);
        if (AdviserDialogContainer* adviser = Advise("T_TOWNHALL_CAPACITY_TEXT", "T_SHOW"))
            adviser->SetCallback([serverId] { InfoGameObjectDialog::ShowBuildingInfo(FindBuilding(serverId), true); });
    }
};

/// Traps need charges from the arsenal.
struct TrapRechargeHelperOverlayFactory final : OneTapOverlayFactory
{
    using OneTapOverlayFactory::OneTapOverlayFactory;
    void OnTouched(int) const override
    {
        if (AdviserDialogContainer* adviser = Advise("T_FIRST_TRAP_BUILT_TEXT", "T_TO_THE_ARSENAL"))
            adviser->SetCallback(LeadToArsenal);
    }

    static void LeadToArsenal()
    {
        const auto arsenals = Buildings().GetBuildingsOfClass(Lib::Buildings::Class::Arsenal);
        if (arsenals.empty())
        {
            Shop2Dialog::ShowArsenal("Adviser_TrapMiniTutor");
        }
        else if (const GameBuilding* arsenal = FindBuilding(arsenals.front().GetId()))
        {
            FlyTo(arsenal->GetFootprint().center());
            SelectBuilding(arsenal->GetServerId());
        }
    }
};

/// What the arsenal is for; only for a player whom the hint named as "blocker" has sent to build one.
class ArsenalRechargeHelperOverlay final : public OneTapOverlayFactory
{
public:
    explicit ArsenalRechargeHelperOverlay(const JsonValue& params) : OneTapOverlayFactory(params)
    {
        ReadString(params, "blocker", m_blocker);
    }

private:
    bool IsTooEarly(const GameObject& building) const override
    {
        return OneTapOverlayFactory::IsTooEarly(building) || !IsSet(m_blocker);
    }
    void OnTouched(int serverId) const override
    {
        AdviserDialogContainer* window = Advise("T_ARSENAL_ADVISER_TEXT");
        if (!window)
            return;
        if (window->GetAdviser())
            window->GetAdviser()->SetLockScreen(false);
        SelectBuilding(serverId);
    }

    std::string m_blocker;
};

constexpr OverlayKind c_kinds[] = {
    OverlayKind::Of<TownhallCapacityOverlayFactory>("townhallCapacity"),
    OverlayKind::Of<TrapRechargeHelperOverlayFactory>("trapRechargeMiniTutor"),
    OverlayKind::Of<ArsenalRechargeHelperOverlay>("arsenalRechargeMiniTutor"),
};
} // namespace

OverlayKinds HintOverlayKinds()
{
    return c_kinds;
}
