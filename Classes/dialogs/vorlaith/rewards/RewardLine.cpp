/*
 * Fills one row of won gifts, whose layout holds a fixed set of slots for each kind. SetReward
 * picks the kind, the matching Show method switches m_rewardStates to the right part of the
 * layout, and FillSlots deals the gifts out to its slots. The caller may pass the whole mixed list
 * of gifts, as each row picks out its own by type. The fixed captions are set once on loading.
 */
#include "dialogs/vorlaith/rewards/RewardLine.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/Assert.h"
#include "common/utils/scene/ImageUtils.h"
#include "dialogs/vorlaith/treasures/ArtefactFilter.h"
#include "game_logic/economy/Gift.h"
#include "schemas/rewards_generated.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

#include <algorithm>

CCB_CLASS(RewardLine);

using Lib::RewardType;

namespace
{
// SetState takes these as plain numbers, Resources being 0 and Artefacts 3, so their order is part
// of the contract with the layout. They are not RewardLine::Type, in which units and spells are
// separate.
enum LineState
{
    ResourcesState,
    UnitsState,
    JackpotState,
    ArtefactsState
};

/// Hands each slot the next gift of that type, and hides those that get none.
template <class Slot, class Fill>
void FillSlots(std::initializer_list<const Slot*> slots, const std::vector<Gift>& gifts, RewardType type, Fill fill)
{
    // The search goes on from where the last slot left off, so no gift is shown twice. With a
    // resource, a unit and another resource, three resource slots get the first, the third and
    // nothing. Once the end is reached, it stays there and hides the remaining slots.
    auto gift = gifts.begin();
    for (const Slot* slot : slots)
    {
        gift = std::find_if(gift, gifts.end(), [type](const Gift& each) { return each.type == type; });
        (*slot)->setVisible(gift != gifts.end());
        if (gift != gifts.end())
            fill(*slot, *gift++);
    }
}
} // namespace

void RewardLine::OnLoaded()
{
    // The caption for units is missing here because ShowUnits chooses between two texts.
    m_resourceLabel->setString(tr("T_ROULETTE_RESOURCES_LINE"));
    m_jackpotLabel->setString(tr("T_ROULETTE_JACKPOT_LINE"));
    m_jackpotTitle->setString(tr("T_ROULETTE_JACKPOT"));
    m_artefactLabel->setString(tr("T_ROULETTE_ARTEFACT_LINE"));
}

void RewardLine::SetReward(Type type, const std::vector<Gift>& gifts)
{
    if (type == Resources)
        ShowResources(gifts);
    else if (type == Units || type == Spells)
        ShowUnits(gifts, type == Spells);
    else if (type == Artefacts)
        ShowArtefacts(gifts);
    else if (QX_ASSERT(type == Jackpot, "RewardLine::SetReward: Unknown rewardType"))
        m_rewardStates->SetState(JackpotState);
}

void RewardLine::ShowResources(const std::vector<Gift>& gifts)
{
    m_rewardStates->SetState(ResourcesState);
    FillSlots({&m_resource1, &m_resource2, &m_resource3, &m_resource4, &m_resource5}, gifts, RewardType::Resource,
              [](const auto& slot, const Gift& gift) { slot->SetResource(gift.id, gift.amount); });
}

void RewardLine::ShowUnits(const std::vector<Gift>& gifts, bool spells)
{
    m_unitsLabel->setString(tr(spells ? "T_ROULETTE_SPELLS_LINE" : "T_ROULETTE_UNITS_LINE"));
    m_rewardStates->SetState(UnitsState);
    FillSlots({&m_unit1, &m_unit2, &m_unit3, &m_unit4, &m_unit5, &m_unit6}, gifts,
              spells ? RewardType::Spell : RewardType::Unit, [spells](const auto& slot, const Gift& gift) {
                  spells ? slot->SetSpell(gift.id, gift.amount) : slot->SetUnit(gift.id, gift.amount);
              });
}

void RewardLine::ShowArtefacts(const std::vector<Gift>& gifts)
{
    m_rewardStates->SetState(ArtefactsState);
    FillSlots({&m_artifactPlaceholder1, &m_artifactPlaceholder2}, gifts, RewardType::Artefact,
              [](const auto& slot, const Gift& gift) {
                  const std::string picture = utils::ArtefactFilter::GetArtefactIconName(gift.id);
                  InstallSprite(slot.GetNode(), utils::image::CreateSpriteWithId(picture));
              });
    // The backgrounds are nodes of their own, so they copy the visibility that FillSlots has just
    // given to the placeholders.
    m_spriteArtifactBg1->setVisible(m_artifactPlaceholder1->isVisible());
    m_spriteArtifactBg2->setVisible(m_artifactPlaceholder2->isVisible());
}
