/*
 * Runs the choice of chests for a clover. ShowDialog fills the window before it is pushed, and a
 * touch on one of the chests leads to OpenChests. The bonus is known beforehand and goes to
 * whichever chest was touched, while the other two show made-up prizes. When the last of them has
 * opened, the use button appears, and OnUse leads to the shop or the sale. After m_opened is set,
 * touches can no longer open anything.
 */
#include "dialogs/vorlaith/sales/ChestsDialog.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Random.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/HomeGuiInterface.h"
#include "dialogs/vorlaith/sales/SaleDialog.h"
#include "dialogs/vorlaith/shop/StarmoneyShop2.h"
#include "dialogs/vorlaith/widgets/Item128x128.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/CloverManager.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

using std::to_string;

CCB_CLASS(ChestsDialog);

namespace
{
/// What the player could have had.
struct Decoy
{
    std::string text;
    std::string picture = {}; // none: rubies
};
using Decoys = std::array<Decoy, 2>;

bool Toss()
{
    return RandRange(0, 2) == 1;
}

Decoy UnitBox(bool large)
{
    constexpr int c_common = 2, c_rare = 6; // unit types
    // The rare type is offered just when the unit table knows it; otherwise the common one takes
    // its place.
    const bool rare = Toss() && UnitTable().GetUnitType(c_rare);
    const int type = rare ? c_rare : c_common;
    const int sizes = rare ? (large ? 5 : 2) : (large ? 15 : 10);
    // The counts are multiples of 5, starting at 5.
    return {tr("T_UNIT_" + to_string(type) + "_BOX") + " +" + to_string(RandRange(0, sizes) * 5 + 5),
            ArmyTile::GetAsset(type, false) + "_128x128.png"};
}

Decoys Goods(int percent)
{
    const Decoy mana{tr("T_MANA") + " +" + to_string(percent / 4), "mana_chest_action.png"};
    // The pair comes in either order, and the unit box is drawn from the larger sizes when it
    // stands second.
    return Toss() ? Decoys{UnitBox(false), mana} : Decoys{mana, UnitBox(true)};
}

Decoys LesserBonuses(int percent)
{
    Decoys decoys;
    for (Decoy& decoy : decoys)
    {
        // Each decoy is derived from the one before it, rounded down to a multiple of 5 and kept
        // at 10 or more. From 100, a divisor of 3 gives 33 and so 30; a divisor of 2 then gives
        // 15.
        percent = std::max(percent / RandRange(2, 4), 10) / 5 * 5;
        decoy.text = "+" + to_string(percent) + "%";
    }
    return decoys;
}

void Report(const char* action)
{
    gc()->GetStatManager()->Event("clover", {{"info_action", action}});
}
} // namespace

ChestsDialog* ChestsDialog::ShowDialog(CloverKind kind, Mode mode)
{
    auto* dialog = Dialogs().Create<ChestsDialog>("chests_dialog.ccbi");
    if (!dialog)
        return nullptr;
    dialog->SetClover(kind);
    dialog->SetMode(mode);
    return Dialogs().PushDialog(dialog, DialogAction::CloseCurrent);
}

void ChestsDialog::SetClover(CloverKind kind)
{
    m_cloverKind = kind;
    m_labelTerms->setString(tr("T_BOX_CLOSE"));
    UpdateLabel(m_labelUse, tr(kind == CloverKind::Billing ? "T_TO_BILLING" : "T_CLOVER_OK"));
}

void ChestsDialog::SetMode(Mode mode)
{
    if (mode != Mode::Dropping)
        return;
    // The frames must be loaded before SetUseAnimation builds the drop from them.
    SFLI::FrameLoader::Instance().LoadFile("chest_anim_pkm.sfli");
    const bool leftFirst = Toss();
    // The middle chest falls at once, and the outer ones after one and two seconds, in random
    // order.
    m_chest2->SetUseAnimation(0);
    m_chest1->SetUseAnimation(leftFirst ? 1 : 2);
    m_chest3->SetUseAnimation(leftFirst ? 2 : 1);
}

std::array<ChestsDialogItem*, 3> ChestsDialog::GetChests() const
{
    return {m_chest1.GetNode(), m_chest2.GetNode(), m_chest3.GetNode()};
}

void ChestsDialog::onTouchEnded(engine::Touch* touch, engine::Event*)
{
    if (m_opened)
    {
        // After the choice, a touch beside the chests acts as the back key, and one on them does
        // nothing.
        if (!IsTouchInBB(touch, m_nodeChests.GetNode()))
            onKeyBackPressed();
        return;
    }
    const auto chests = GetChests();
    const auto chosen = std::ranges::find_if(chests, [&](const Node* chest) { return IsTouchInBB(touch, chest); });
    // A touch is ignored until all three chests have landed, not just the one that was hit.
    if (chosen != chests.end() && std::ranges::all_of(chests, &ChestsDialogItem::IsReady))
        OpenChests(**chosen);
}

void ChestsDialog::OpenChests(ChestsDialogItem& chosen)
{
    Report("dialog_chest_tap");
    m_opened = true;
    const CloverData* clover = Clovers().GetActiveClover(m_cloverKind);
    // Taking off 0.999 instead of 1 makes up for rounding in floats. For 1.15 the plain difference
    // times 100 is just below 15 and would be cut to 14; this way it is about 15.1 and gives 15.
    const int percent = clover ? int((clover->multiplier - 0.999f) * 100) : 0;
    chosen.Open(tr("T_BONUS_JEMS") + " " + to_string(percent) + "%", nullptr, 0, true);

    const Decoys decoys = m_cloverKind == CloverKind::Billing ? Goods(percent) : LesserBonuses(percent);
    const Decoy* decoy = decoys.data();
    // Raised by one before each use, so the decoys open after 2.5 and 3.5 seconds, and the use
    // button follows at 4.2.
    float delay = 1.5f;
    for (ChestsDialogItem* chest : GetChests())
    {
        if (chest == &chosen)
            continue;
        delay += 1;
        chest->Open(decoy->text, utils::image::CreateSpriteWithId(decoy->picture), delay, false);
        ++decoy;
    }
    const auto offerUse = [this](float) {
        m_labelTerms->setString(tr("T_BOX_OPEN"));
        m_nodeUseButton->setVisible(true);
    };
    scheduleOnce(offerUse, delay + 0.7f, "OO");
}

void ChestsDialog::OnUse()
{
    Report("use_chest_reward");
    const CloverManager& clovers = Clovers();
    // Without the home interface no clover is looked up. A clover that isn't of the Billing kind
    // then leads nowhere, and the window just closes.
    const CloverData* newbie = HomeGuiInterface::GetInterface() ? clovers.GetActiveClover(m_cloverKind) : nullptr;
    if (m_cloverKind == CloverKind::Billing || (newbie && clovers.IsPseudoNewbie(newbie->typeId)))
        StarmoneyShop2::ShowDialog(true);
    else if (newbie)
        SaleDialog::ShowDialog();
    Close();
}
