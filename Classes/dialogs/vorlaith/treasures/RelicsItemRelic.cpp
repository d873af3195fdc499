/*
 * Shows a relic as a card of the list and, inside the card, as a framed picture. SetData fills the
 * card and hands the same data on to the picture, so both can be given another relic at any
 * moment. A card listens for upgrades from OnAdded until it is removed. When its own relic rises,
 * the picture celebrates first and the card is filled anew about two seconds later. Since the card
 * may have changed its relic by then, the delayed steps compare the ids again.
 */
#include "dialogs/vorlaith/treasures/RelicsItemRelic.h"

#include "common/ccb/CCBClass.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/treasures/RelicsDialogs.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/treasures/ArtefactsManager.h"
#include "schemas/relicChests_generated.h"
#include "utils/Localization.h"
#include "utils/NumberFormat.h"
#include "utils/ResourceSprites.h"

#include <cstdlib>
#include <numbers>

using namespace engine;
using Lib::RelicChest::Rarity;
using motion::After;
using std::to_string;

CCB_CLASS(RelicsIconRelic);
CCB_CLASS(RelicsItemRelic);

namespace
{
struct RarityLook
{
    const char* key;
    Color4B color;
};

// The entry is the clamped rarity minus one, so the rows must keep the order of the enum. A value
// outside the range takes the nearest end instead of reading past the table.
const RarityLook& LookOf(int rarity)
{
    static constexpr RarityLook c_looks[] = {{"T_RARITY_COMMON", {255, 226, 140, 255}},
                                             {"T_RARITY_RARE", {155, 217, 239, 255}},
                                             {"T_RARITY_EPIC", {255, 229, 58, 255}},
                                             {"T_RARITY_LEGENDARY", {181, 181, 181, 255}}};
    return c_looks[std::clamp(rarity, int(Rarity::Common), int(Rarity::Legendary)) - 1];
}

/// Shoots over its size, and trembles until it is still.
Action* Pop(float size, float up, float down)
{
    constexpr float c_period = std::numbers::pi_v<float> / 4;
    // Ends at scale 1 whatever the first size was, so two of these can follow each other without a
    // jump.
    return Sequence::create(ScaleTo::create(up, size), easeElasticOut(ScaleTo::create(down, 1), c_period));
}
} // namespace

int GetRelicBonus(const RelicInfo& relic, int level)
{
    const RelicInfo::Level* step = relic.GetLevel(level);
    // A boost that lowers something may be negative: -5 and 5 both give 5.
    return step ? std::abs(BoostManager::GetBoostAmount(step->boosts)) : 0;
}

// The picture

void RelicsIconRelic::SetData(const RelicsDataSource::Data& data)
{
    // RunUpgradeAnimation and CountBonusUp find the relic by this id later on.
    m_relicId = data.id;
    // A celebration may still be running here. Unless it is stopped and its scale, glow and bonus
    // are put back, it would go on over the new relic.
    for (Node* node : {static_cast<Node*>(this), static_cast<Node*>(m_spriteGlow.GetNode()),
                       static_cast<Node*>(m_labelBonus.GetNode())})
        node->stopAllActions();
    setScale(1);
    m_spriteGlow->setVisible(false);
    m_labelBonus->setVisible(false);

    m_nodeForIcon->removeAllChildren();
    const RelicInfo* relic = Artefacts().GetRelicInfoById(data.id);
    const std::string picture = relic ? "relics/" + relic->assetKey + ".png" : "";
    // The frame is looked up before a sprite is made of it. A relic without a picture leaves the
    // place empty, and its frame and level are still shown.
    if (Sprite* sprite = SpriteFrameExists(picture.c_str()) ? Sprite::createWithFrameName(picture) : nullptr)
    {
        // Level 0 means that the player doesn't own the relic yet, and its picture is grey.
        InstallSprite(m_nodeForIcon.GetNode(), sprite);
        if (data.level == 0)
            renderGrey(sprite);
    }
    // An unknown rarity gets no frame at all, unlike in LookOf, which falls back to the nearest
    // one.
    m_spriteFrameWood->setVisible(data.rarity == int(Rarity::Common));
    m_spriteFrameSilver->setVisible(data.rarity == int(Rarity::Rare));
    m_spriteFrameGold->setVisible(data.rarity == int(Rarity::Epic));
    m_spriteFrameBlack->setVisible(data.rarity == int(Rarity::Legendary));
    ShowLevel(data.level);
}

void RelicsIconRelic::ShowLevel(int level)
{
    // Level 0 has neither shade nor text. CountBonusUp calls this too, to change the number in the
    // middle of the animation.
    m_spriteShade->setVisible(level > 0);
    m_labelLevel->setString(level > 0 ? FormatLevel(level) : "");
}

void RelicsIconRelic::RunUpgradeAnimation()
{
    SoundHelper::GetDension()->PlaySound("sound/UpgradeSuccess.mp3");
    motion::Restart(
        this, After(0.15f, Sequence::create(ScaleTo::create(0.1f, 1.1f), After(0.95f, ScaleTo::create(0.1f, 1)))));
    // The glow grows to the scale of the layout, whereas the picture itself comes back to 1.
    const float fullScale = Reader::resolutionScale;
    m_spriteGlow->setVisible(true);
    // Starts from nothing, so that a second run looks like the first. At its end the glow is
    // transparent but still visible, until SetData hides it.
    m_spriteGlow->setOpacity(0);
    m_spriteGlow->setScale(0);
    motion::Restart(m_spriteGlow,
                    Sequence::create(Spawn::create(ScaleTo::create(0.2f, fullScale), FadeTo::create(0.3f, 255)),
                                     After(1.4f, FadeTo::create(0.2f, 0))));
    // The level comes from the manager, not from the data last shown, which may still hold the old
    // one.
    if (const RelicData* owned = Artefacts().GetRelicById(m_relicId))
        CountBonusUp(owned->level);
}

void RelicsIconRelic::CountBonusUp(int level)
{
    const RelicInfo* relic = Artefacts().GetRelicInfoById(m_relicId);
    if (!relic || !relic->GetLevel(level))
        return;
    const auto show = [this](int bonus) { UpdateLabel(m_labelBonus, "+" + to_string(bonus) + "%"); };
    const int bonus = GetRelicBonus(*relic, level);
    // Level 1 has no level below it, so it starts from its own bonus. If level 2 gives 10 and
    // level 3 gives 15, a rise to 3 shows +10% and then +15%.
    show(level > 1 ? GetRelicBonus(*relic, level - 1) : bonus);
    m_labelBonus->setVisible(true);
    m_labelBonus->setScale(0);
    // Runs long after this method has returned, so it keeps copies of the level and the bonus.
    const auto change = [=, this] {
        ShowLevel(level);
        show(bonus);
    };
    // The number changes after 0.15 + 0.55 + 0.25 + 0.25 = 1.2 seconds, just when the second pop
    // is at its largest.
    motion::Restart(
        m_labelBonus,
        After(0.15f, Sequence::create(Pop(1.2f, 0.15f, 0.4f),
                                      After(0.25f, Spawn::create(Pop(1.3f, 0.25f, 0.45f), After(0.25f, change))),
                                      After(0.3f, ScaleTo::create(0.2f, 0)))));
}

// The card

void RelicsItemRelic::OnLoaded()
{
    // Measured before SetData first changes the bar, as each share is taken of the full size.
    m_fullBar = m_spriteProgress->contentSize();
}

void RelicsItemRelic::SetData(const Data& data)
{
    // True just when this card already showed the same relic at a lower level. A card that passes
    // to another relic doesn't flash.
    const bool hasRisen = m_data.id == data.id && m_data.level < data.level;
    m_data = data;
    setVisible(true);

    const bool isOwned = data.level > 0;
    const LabelConfig look(c_labelOutlineColorBrown);
    m_labelTitle->setString(tr("T_ARTEFACT_NAME_" + to_string(data.id)));
    const RarityLook& rarity = LookOf(data.rarity);
    m_labelRarityTitle->setString(tr("T_RARITY"));
    m_labelRarityValue->setTextColor(rarity.color);
    UpdateLabel(m_labelRarityValue, tr(rarity.key), look);
    CentreRow(m_labelRarityTitle.GetNode(), m_labelRarityValue.GetNode());
    m_iconRelic->SetData(data);

    m_spriteBackDark->setVisible(!isOwned);
    m_spriteBackLight->setVisible(isOwned);
    // An earlier fade would otherwise go on changing the opacity set below.
    m_spriteBackLight->stopAllActions();
    m_spriteBackLight->setOpacity(hasRisen ? 128 : 255);
    if (hasRisen)
        m_spriteBackLight->runAction(FadeTo::create(0.3f, 255));

    // A relic short of shards shows the bar, a ready one the button, and an owned one at its last
    // level the check.
    m_nodeProgress->setVisible(!data.isMaxLevel && !data.IsReady());
    m_nodeButtons->setVisible(data.IsReady());
    m_spriteCheck->setVisible(data.isMaxLevel && isOwned);
    if (data.IsReady())
        UpdateLabel(m_labelAction, tr(isOwned ? "T_UPGRADE" : "T_CREATE"), look);
    if (data.isMaxLevel || data.IsReady())
        return;

    // 3 shards of 12 fill a quarter of the bar. A need of 0 gives an empty bar instead of a
    // division by zero.
    const float share = data.need > 0 ? float(data.have) / float(data.need) : 0;
    ShowShare(*m_spriteProgress, m_fullBar, share);
    m_labelHave->setString(to_string(data.have));
    m_labelNeed->setString("/" + to_string(data.need));
    CentreRow(m_labelHave.GetNode(), m_labelNeed.GetNode(), 0);
}

// Forgets the relic as well as hiding the card, so that OnRelicUpgraded no longer matches the old
// id.
void RelicsItemRelic::Reset()
{
    setVisible(false);
    m_data = {};
}

// Needs no card, so the page can call it for a relic whose row is out of view.
void RelicsItemRelic::ShowSomeDialog(const Data& data)
{
    if (data.IsReady())
        RelicsUpgradeDialog::Show(data);
    else
        RelicsInfoDialog::Show(data);
}

// Explains the relic even when it is ready to be raised, whereas a tap on the card would then open
// the upgrade.
void RelicsItemRelic::OnInfo()
{
    RelicsInfoDialog::Show(m_data);
}

void RelicsItemRelic::OnAdded()
{
    m_upgradeConnection = Artefacts().GetUpgradeSignal().Connect([this](int id) { OnRelicUpgraded(id); });
}

void RelicsItemRelic::OnRelicUpgraded(int relicId)
{
    if (relicId != m_data.id)
        return;
    scheduleOnce(
        [=, this](float) {
            if (relicId == m_data.id)
                m_iconRelic->RunUpgradeAnimation();
        },
        0.1f, "relic_upgrade_animation");
    scheduleOnce(
        [=, this](float) {
            // Asks for the data by id again, since what the card holds is from before the upgrade.
            // Null leaves the card as it is.
            const Data* data = relicId == m_data.id ? Artefacts().GetRelicsDataSource().GetDataById(relicId) : nullptr;
            if (data)
                SetData(*data);
        },
        2.2f, "relic_reload");
}
