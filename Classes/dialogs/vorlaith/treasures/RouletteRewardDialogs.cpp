/*
 * Shows what spins have won, in four windows: the tiles of a single spin, the lines of several, an
 * artefact, and the jackpot. Each Show first checks or sorts the gifts, then creates the window
 * from its layout, fills it, and last hands it to the dialog manager. When the gifts do not suit
 * or the creation fails, nothing opens. For an artefact and the jackpot the caller gets the window
 * back, or null if there is none.
 */
#include "dialogs/vorlaith/treasures/RouletteRewardDialogs.h"

#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/Random.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/sales/BundleRewards.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "game_logic/economy/Gift.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"
#include "utils/TextValues.h"

#include <algorithm>

using Lib::RewardType;
using std::to_string;

CCB_CLASS(RouletteRewardArtefactDialog);
CCB_CLASS(RouletteRewardJackpotDialog);

namespace
{
template <class T, class... Args>
T* Create(const std::string& model, const std::string& clip, Args... arguments)
{
    return Dialogs().CreateFromModel<T>("Dialogs/Roulette/" + model + ".rsa", clip, "", arguments...);
}

// For windows whose layout file and clip both bear the name of the class, as those of the artefact
// and the jackpot do.
template <class T>
T* Create()
{
    return Create<T>(CCBClass<T>::Name(), CCBClass<T>::Name());
}
} // namespace

// The common entry of these windows, called from OnAdded. A null sound plays none.
void RouletteResultDialog::ComeIn(engine::Node* background, const char* sound)
{
    if (sound)
        SoundHelper::GetDension()->PlaySound(std::string("sound/Roulette/") + sound);
    SetIsDialog();
    AddTargetedDelegate(this);
    FillBackgound(background);
    m_dialogAnimation->Play(0, RSX::StateNode::c_lastState, false, 30);
}

void RouletteResultDialog::onKeyBackPressed()
{
    // The back key does nothing until the window has finished coming in.
    if (!m_dialogAnimation->IsPlaying())
        Close();
}

void RouletteResultDialog::OnOk()
{
    Close();
}

// A single spin

bool RewardItem::CanShow(const Gift& gift)
{
    return gift.type == RewardType::Resource || gift.type == RewardType::Unit || gift.type == RewardType::Spell;
}

void RewardItem::SetReward(const Gift& gift)
{
    if (!QX_ASSERT(CanShow(gift), "Should never happen"))
        return;
    // State 0 holds the resource item and state 1 the unit item, which serves spells as well.
    m_stateNodeReward->SetState(gift.type == RewardType::Resource ? 0 : 1);
    if (gift.type == RewardType::Resource)
        m_resourceItem->SetResource(gift.id, gift.amount);
    else if (gift.type == RewardType::Unit)
        m_unitItem->SetUnit(gift.id, gift.amount);
    else
        m_unitItem->SetSpell(gift.id, gift.amount);
}

void RouletteRewardDialog::Show(const std::vector<Gift>& gifts)
{
    std::vector<Gift> shown;
    // Gifts that have no tile, such as artefacts, are left out here, so the count below covers
    // just what can be drawn.
    std::ranges::copy_if(gifts, std::back_inserter(shown), RewardItem::CanShow);
    // A spin that won nothing but an artefact ends here without a window. Too many gifts also show
    // none, as there is no clip for that count.
    if (shown.empty() || !QX_ASSERT(shown.size() <= c_mostTiles, "RouletteRewardDialog::Show: Too many rewards"))
        return;
    // The number of gifts picks the clip and is passed on to the window: 3 gifts use
    // "RouletteRewardDialog_3".
    auto* dialog = Create<RouletteRewardDialog>("RouletteRewardDialog",
                                                "RouletteRewardDialog_" + to_string(shown.size()), shown.size());
    if (!dialog)
        return;
    // The iterator is not checked against the end, so the window must not have more tiles than
    // there are gifts.
    for (auto gift = shown.begin(); const auto& tile : dialog->m_rewardItems)
        tile->SetReward(*gift++);
    Dialogs().PushDialog(dialog);
}

void RouletteRewardDialog::OnAdded()
{
    // Connected before ComeIn starts the animation, whose end closes the window without a touch.
    m_animationEnded = m_dialogAnimation->GetAnimationEndedConnection().Connect([this] { Close(); });
    ComeIn(m_background.GetNode(), RandRange(0, 2) ? "medium_win_v3.mp3" : "medium_win_v4.mp3");
}

// Several spins

void RouletteRewardX10Dialog::Show(const std::vector<Gift>& rewards, const std::vector<Gift>& jackpot, int spinCount)
{
    static const std::map<RewardType, RewardLine::Type> c_lineTypes = {{RewardType::Resource, RewardLine::Resources},
                                                                       {RewardType::Unit, RewardLine::Units},
                                                                       {RewardType::Spell, RewardLine::Spells},
                                                                       {RewardType::Artefact, RewardLine::Artefacts}};
    // The map keeps the lines in the order of RewardLine::Type, whatever order the gifts come in,
    // and gathers gifts of one type in one line.
    std::map<RewardLine::Type, std::vector<Gift>> lines;
    // An empty jackpot must not make an entry, or it would take up a line and count towards the
    // limit.
    if (!jackpot.empty())
        lines[RewardLine::Jackpot] = jackpot;
    for (const Gift& gift : rewards)
    {
        // A gift of a type not in the table is reported and skipped; the others are still shown.
        const RewardLine::Type* type = utils::Find(c_lineTypes, gift.type);
        if (QX_ASSERT(type, "RouletteRewardX10Dialog::Show: Unknown roulette reward"))
            lines[*type].push_back(gift);
    }
    if (lines.empty())
        return;
    if (lines.size() > c_mostLines)
        LoggerDoLog(ILogger::Debug, "RouletteRewardX10Dialog::Show",
                    "There are over 4 reward types. Jackpot reward will be hidden");

    // Lines beyond the limit are dropped from the end of the map's order. The result also picks
    // the clip: resources and spells alone make 2 lines and "RouletteRewardX10_2".
    const size_t count = std::min(lines.size(), c_mostLines);
    auto* dialog =
        Create<RouletteRewardX10Dialog>("RouletteRewardX10Dialog", "RouletteRewardX10_" + to_string(count), count);
    if (!dialog)
        return;
    dialog->m_labelHeader2->setString(tr("T_ROULETTE_FOR_MULTISPIN", spinCount));
    auto line = lines.begin();
    // Goes by the places of the window, not by the lines, so the dropped ones are never reached.
    // There must not be more places than lines.
    for (const auto& place : dialog->m_rewardLines)
    {
        place->SetReward(line->first, line->second);
        ++line;
    }
    Dialogs().PushDialog(dialog);
}

void RouletteRewardX10Dialog::OnAdded()
{
    ComeIn(m_background.GetNode(), "x10_win_v1.mp3");
    AddDelegateWithCloseWide();
}

void RouletteRewardX10Dialog::OnCloseInternal()
{
    utils::sound::PlayCloseSound();
}

// An artefact

RouletteRewardArtefactDialog* RouletteRewardArtefactDialog::Show(const Gift& gift)
{
    // A gift of another type is answered with null, just like a failed creation, and without an
    // assert.
    auto* dialog = gift.type == RewardType::Artefact ? Create<RouletteRewardArtefactDialog>() : nullptr;
    if (!dialog)
        return nullptr;
    dialog->m_artefactName->setString(tr("T_ARTEFACT_NAME_" + to_string(gift.id)));
    dialog->m_artefactDesc->SetText(bundles::DescribeArtefactBoost(gift.id));
    InstallSprite(dialog->m_artefactPlaceholder.GetNode(),
                  utils::image::CreateSpriteWithId(utils::ArtefactFilter::GetArtefactIconName(gift.id)));
    return Dialogs().PushDialog(dialog);
}

// The jackpot

const Gift* RouletteRewardJackpotDialog::FindPot(const std::vector<Gift>& jackpot)
{
    // The pot is the first premium gift of the jackpot. The pointer returned leads into the
    // caller's vector and is valid only while that lives unchanged.
    const auto found = std::ranges::find_if(jackpot, bundles::IsPremium);
    return found != jackpot.end() ? &*found : nullptr;
}

RouletteRewardJackpotDialog* RouletteRewardJackpotDialog::Show(const std::vector<Gift>& jackpot)
{
    // Looked for before the window is created, so none opens without a sum to show.
    const Gift* pot = FindPot(jackpot);
    if (!QX_ASSERT(pot, "RouletteRewardJackpotDialog::SetReward: Jackpot reward doesnt contain starmoney"))
        return nullptr;
    auto* dialog = Create<RouletteRewardJackpotDialog>();
    if (!dialog)
        return nullptr;
    dialog->m_labelRewardAmount->setString(FormatGrouped(pot->amount));
    dialog->m_rewardContainer->UpdateLayout();
    return Dialogs().PushDialog(dialog);
}

RouletteRewardJackpotDialog::RouletteRewardJackpotDialog()
{
    // Loaded in the constructor, and so before Show fills the window or pushes it.
    SFLI::FrameLoader::Instance().LoadFile("RouletteRewardJackpotDialog_pkm.sfli");
}
