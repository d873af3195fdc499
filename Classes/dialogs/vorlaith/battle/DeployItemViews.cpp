/*
 * Draws the tiles of what can be deployed and of what was spent in a battle, both from the same
 * model. A live tile connects to its record's signal in SetInfo and redraws itself in Update. Taps
 * go out through callbacks, and the tile changes no amount itself. An animated change goes through
 * the glow: the new record waits in m_pendingInfo until OnGlowAnimEnded hands it to SetInfo.
 */
#include "dialogs/vorlaith/battle/DeployItemViews.h"

#include "common/utils/scene/NodeUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/action/Actions.h"

using namespace engine;

static const CCBClass<DeployItemRSX> s_classDeployItem("DeployItem");
CCB_CLASS(DeployItemFlat);

namespace
{
constexpr const char* c_model = "Dialogs/GUI/DeployItem.rsa";
constexpr float c_statesPerSecond = 30;

int MarksState(bool outsideArmies, bool hasSkill, bool inBastion)
{
    // The states come in pairs, without and with the skill mark: 0 and 1 in the armies, 2 and 3
    // outside them, 4 and 5 outside them in a bastion. So a skilled unit outside the armies in a
    // bastion gets 4 + 1 = 5.
    return (!outsideArmies ? 0 : inBastion ? 4 : 2) + hasSkill;
}

bool IsForSale(const DeployItemInfo& info)
{
    return info.mode == DeployMode::ArmySpell && info.price > 0;
}

/// An army's spell of which none is left, and none can be had.
bool IsSoldOut(const DeployItemInfo& info)
{
    return info.mode == DeployMode::ArmySpell && info.amount < 1 && info.price < 1;
}
} // namespace

DeployItemRSX* DeployItemRSX::CreateItem()
{
    return Dialogs().CreatePart<DeployItemRSX>(c_model, "DeployItem");
}

void DeployItemRSX::OnLoaded()
{
    m_stateNodeBuyButton->SetState(0);
    m_stateNodeGlow->SetState(0);
}

void DeployItemRSX::OnStarted()
{
    m_glowConnection = m_stateNodeGlow->GetAnimationEndedConnection().Connect([this] { OnGlowAnimEnded(); });
    m_tap.onTap = [this] { OnItem(); };
    m_tap.onMiss = [this](const Touch* touch) {
        // A touch on the buy button is exempt, or it would close the very button that is being
        // pressed.
        if (!IsTouched(m_button_OnBuySpell.GetNode(), touch))
            CloseBuyButton();
    };
    m_tap.Listen(m_nodeItem.GetNode());
}

void DeployItemRSX::SetInfo(const DeployItemPtr& info, bool inBastion)
{
    // HideItemAnimated may have left the tile shrunk, hidden or still shrinking, so this is undone
    // even when the record stays the same.
    setScale(1);
    stopAllActions();
    setVisible(true);
    const bool isNew = info != m_info;
    m_info = info;
    m_pendingInfo.reset();
    if (!isNew)
        return;
    // This comes before the early returns: with a null record, a late signal from the old one
    // would make Update read through null.
    m_infoConnection.Disconnect();
    if (!m_info)
        return;

    const DeployMode mode = m_info->mode;
    m_spriteEmpty->setVisible(mode == DeployMode::None);
    m_nodeItem->setVisible(mode != DeployMode::None);
    if (mode == DeployMode::None)
        return m_spritePlus->setVisible(false);

    const bool isExtraUnit = mode == DeployMode::ExtraUnit;
    const bool hasSkill =
        (isExtraUnit || mode == DeployMode::ArmyUnit) && ArmyTile::HasSkillMark(m_info->typeId, m_info->level);
    // Only extra units pass inBastion on, so a spell outside the armies has state 2 in a bastion
    // too.
    m_stateNodeIcons->SetState(
        MarksState(isExtraUnit || mode == DeployMode::ExtraSpell, hasSkill, isExtraUnit && inBastion));
    m_stateNodeBuyButton->SetState(0);
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), m_info->icon);
    m_infoConnection = m_info->changed.Connect([this] { Update(); });
    Update();
}

void DeployItemRSX::Update()
{
    const DeployItemInfo& info = *m_info;
    m_spriteSelect->setVisible(info.selected);
    m_spritePlus->setVisible(info.amount < 1 && IsForSale(info));
    m_labelAmount->SetText(ArmyTile::FormatAmount(info.amount));
    // A used-up spell that is for sale keeps its full colour under the plus. It darkens only when
    // none can be bought either.
    m_nodeForIcon->setColor(IsSoldOut(info) ? Color3B{140, 140, 140} : Color3B::White);
    if (info.amount < 1 && info.mode != DeployMode::ArmySpell)
        renderGrey(m_nodeForIcon.GetNode(), true);

    if (IsForSale(info))
        m_labelBuy->SetText(std::to_string(info.price));
    if (info.mode == DeployMode::ArmySpell)
    {
        // With a price of 50, 50 starmoney is enough. With 49 the button turns grey but still
        // answers, because OnBuySpell asks only whether the spell is for sale.
        const bool canPay = IsForSale(info) && info.starmoney >= info.price;
        m_button_OnBuySpell->setZoomOnTouchDown(canPay);
        (canPay ? renderNormal : renderGrey)(m_button_OnBuySpell.GetNode(), true);
    }
    if (!info.selected)
        CloseBuyButton();
}

void DeployItemRSX::OnItem()
{
    if (!m_info || IsSoldOut(*m_info))
        return;
    // During a glow GetInfo gives the record that is about to appear, so a tap already chooses
    // that one.
    if (m_callback)
        m_callback(GetInfo());
    const int open = m_stateNodeBuyButton->GetStateCount() - 1;
    // The target state is compared, not the current one, so a second tap while the button slides
    // out doesn't start it again from 0.
    if (!m_spellAimMode && IsForSale(*m_info) && m_stateNodeBuyButton->GetTargetState() != open)
        m_stateNodeBuyButton->Play(0, open, false, c_statesPerSecond);
}

/// Half of the button looks out from behind the tile: until it is out, a tap only pulls it.
void DeployItemRSX::OnBuySpell()
{
    // With 10 states only state 9 buys; at 0 to 8 the tap counts as one on the item.
    if (m_stateNodeBuyButton->GetState() < m_stateNodeBuyButton->GetStateCount() - 1)
        return OnItem();
    if (m_buyCallback && m_info && IsForSale(*m_info))
        m_buyCallback(GetInfo());
}

void DeployItemRSX::CloseBuyButton()
{
    // Update calls this at each change of a record that isn't selected, so a button that is closed
    // or closing is left alone.
    if (m_stateNodeBuyButton->GetTargetState() != 0)
        m_stateNodeBuyButton->PlayReverse();
}

void DeployItemRSX::SetSpellAimMode(bool aiming)
{
    m_spellAimMode = aiming;
    if (aiming)
        CloseBuyButton();
}

void DeployItemRSX::SetInfoAnimated(const DeployItemPtr& info)
{
    // Glow has to come first, since it stops all actions and drops the pending record. Called
    // later, it would undo what is set up below.
    Glow();
    if (info != m_info)
        m_pendingInfo = info;
    else
        runAction(
            Sequence::create(Show::create(), ScaleTo::create(m_stateNodeGlow->GetDuration(c_statesPerSecond), 1)));
}

void DeployItemRSX::HideItem()
{
    stopAllActions();
    m_pendingInfo.reset();
    setVisible(false);
}

void DeployItemRSX::HideItemAnimated()
{
    Glow();
    runAction(Sequence::create(ScaleTo::create(m_stateNodeGlow->GetDuration(c_statesPerSecond), 0), Hide::create()));
}

void DeployItemRSX::Glow()
{
    stopAllActions();
    m_pendingInfo.reset();
    m_stateNodeGlow->Play(0, RSX::StateNode::c_lastState, false, c_statesPerSecond);
}

void DeployItemRSX::OnGlowAnimEnded()
{
    const int brightest = m_stateNodeGlow->GetStateCount() - 1;
    // The signal comes at both ends of the glow. After the way back the state is below the
    // brightest, so the record is swapped once per glow.
    if (m_stateNodeGlow->GetState() < brightest)
        return;
    if (brightest > 0) // else it ends at once, and comes back here
        m_stateNodeGlow->PlayReverse();
    if (m_pendingInfo)
        SetInfo(std::exchange(m_pendingInfo, nullptr));
}

DeployItemFlat* DeployItemFlat::CreateItem()
{
    auto* item = Dialogs().CreatePart<DeployItemFlat>(c_model, "DeployItemFlat");
    if (!item)
        return nullptr;
    item->setCascadeOpacity(true);
    item->SetIcons(false, false, false);
    return item;
}

void DeployItemFlat::SetBattleResult(const std::string& asset, int amount)
{
    ArmyTile::ShowPicture(m_nodeForIcon.GetNode(), asset);
    m_labelAmount->setVisible(amount > 0);
    m_labelAmount->SetText(ArmyTile::FormatAmount(amount));
}

void DeployItemFlat::SetBattleResult(int typeId, int amount, bool isSpell)
{
    SetBattleResult(ArmyTile::GetAsset(typeId, isSpell), amount);
}

void DeployItemFlat::SetIcons(bool outsideArmies, bool hasSkill, bool inBastion)
{
    m_stateNodeIcons->SetState(MarksState(outsideArmies, hasSkill, inBastion));
}

void DeployItemFlat::SetOpacity()
{
    // 128 of 255 is about half of the full opacity.
    RecursiveSetOpacity(m_nodeForIcon.GetNode(), 128);
}
