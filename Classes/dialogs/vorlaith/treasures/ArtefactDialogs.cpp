#include "dialogs/vorlaith/treasures/ArtefactDialogs.h"

#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/home/GuiLayer.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/RouletteDialog.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/player/PromoEvents.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "game_logic/treasures/RouletteManager.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"

using std::to_string;

CCB_CLASS(ArtefactInfoDialog);
CCB_CLASS(ArtefactCreateDialog);
CCB_CLASS(ArtefactRunesSaleDialog);

namespace
{
template <class T>
T* Create(const char* model)
{
    return Dialogs().CreateFromModel<T>(std::string("Dialogs/ArtefactFilterDialog/") + model + ".rsa",
                                        CCBClass<T>::Name());
}

template <class T>
T* CreateForArtefact()
{
    return Dialogs().IsCurrent<T>() ? nullptr : Create<T>("ArtefactInfoDialog");
}

int64_t HeldRunes()
{
    return Resources().GetResource(c_resourceRuneArtefact);
}
} // namespace

void ArtefactDialog::ShowArtefact(const ArtefactData& artefact)
{
    UpdateLabel(m_labelTitle, tr("T_ARTEFACT_NAME_" + to_string(artefact.id)), LabelConfig(c_labelOutlineColorBrown));
    m_labelDesc->setString(bundles::DescribeArtefactBoost(artefact.id));
    utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(),
                                       utils::ArtefactFilter::GetArtefactIconName(artefact.id));
}

ArtefactInfoDialog* ArtefactInfoDialog::ShowForArtefact(const ArtefactData& artefact)
{
    auto* dialog = CreateForArtefact<ArtefactInfoDialog>();
    if (!dialog)
        return nullptr;
    dialog->ShowArtefact(artefact);
    return Dialogs().PushDialog(dialog);
}

// One that can be made

ArtefactCreateDialog* ArtefactCreateDialog::ShowForArtefact(const ArtefactData& artefact)
{
    auto* dialog = CreateForArtefact<ArtefactCreateDialog>();
    if (!dialog)
        return nullptr;
    dialog->m_artefact = artefact;
    dialog->ShowArtefact(artefact);
    dialog->UpdatePrice();
    return Dialogs().PushDialog(dialog);
}

void ArtefactCreateDialog::OnLoaded()
{
    m_labelMyRunesTitle->setString(tr("T_YOUR_RUNES"));
    m_labelBuyTitle->setString(tr("T_ACTIVATE_FOR_RUNES"));
    m_labelWinTitle->setString(tr("T_WIN_IN_ROULETTE"));
    m_labelWin->setString(tr("T_TO_ROULETTE"));
    m_labelWinDesc->setString(tr("T_GET_FREE_ARTEFACT_RUNES"));
    UpdateWinButton();
    m_connections.AddConnection(
        IPromoEvents::Get().GetNotifySignal().Connect([this](int, const std::string&) { UpdateWinButton(); }));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int) { UpdatePrice(); }));
}

void ArtefactCreateDialog::UpdatePrice()
{
    m_nodeForBuy->setVisible(m_artefact.cost > 0);
    m_labelMyRunesAmount->setString(FormatGrouped(HeldRunes()));
    m_labelCost->setString(FormatGrouped(m_artefact.cost));
    m_labelCost->setTextColor(HeldRunes() < m_artefact.cost ? c_labelColorRed : c_labelColorLight);
    CentreRow(m_spriteCostRune.GetNode(), m_labelCost.GetNode());
}

void ArtefactCreateDialog::UpdateWinButton()
{
    const bool canWin = Roulette().IsActive();
    m_nodeForWin->setVisible(canWin);
    m_labelWinDesc->setVisible(!canWin);
}

void ArtefactCreateDialog::OnBuy()
{
    if (m_artefact.cost <= 0)
        return;
    if (!Artefacts().CreateArtefact(m_artefact.id))
    {
        gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
        return;
    }
    SoundHelper::GetDension()->PlaySound("sound/UpgradeSuccess.mp3");
    Close(); // the list shows where it goes
}

void ArtefactCreateDialog::OnWin()
{
    RouletteDialog::Show("CreateArtefactDialog");
}

// The runes that are left

ArtefactRunesSaleDialog* ArtefactRunesSaleDialog::Show()
{
    return Dialogs().PushDialog(Create<ArtefactRunesSaleDialog>("ArtefactRunesSaleDialog"));
}

void ArtefactRunesSaleDialog::OnLoaded()
{
    UpdateLabel(m_labelTitle, tr("T_ARTEFACT_RUNES_SELL_TITLE"), LabelConfig(c_labelOutlineColorBrown));
    m_labelDesc->setString(tr("T_ARTEFACT_RUNES_SELL_DESC"));
    m_labelSell->setString(tr("T_SELL"));
    m_labelAmountRunes->setString(FormatGrouped(HeldRunes()));
    m_labelAmountRuby->setString(FormatGrouped(Artefacts().GetRunesSellCost(HeldRunes())));
}

void ArtefactRunesSaleDialog::OnSell()
{
    const int64_t runes = HeldRunes();
    if (runes < 1)
        return Close();
    auto* artefacts = Sl::Get<ArtefactsManager>();
    auto* resources = Sl::Get<ResourceManager>();
    const int price = artefacts->GetRunesSellCost(runes);
    artefacts->SellAllRunesRpc();
    if (auto* home = dynamic_cast<GuiLayer*>(Dialogs().GetActiveGui()))
    {
        resources->SilentAddStarMoney(price);
        home->RunResourcesIncomeAnimation(c_resourceStarMoney, price);
    }
    else
        resources->AddStarMoney(price);
    resources->SetResource(c_resourceRuneArtefact, 0);
    SoundHelper::GetDension()->PlaySoundForce("sound/FarmStarmoney.mp3");
    Dialogs().CloseAllDialogs();
}
