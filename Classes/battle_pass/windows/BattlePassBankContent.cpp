/*
 * Fills the two sections of the bank view, the bank's savings and the running bonuses, and keeps
 * both current while they are shown. OnLoaded draws everything once and then subscribes to the
 * signals, and each signal recomputes its section from the manager and the tables. Both sections
 * store their progress in m_bankProgress and m_bonusProgress, which UpdateHint reads together to
 * choose one hint. The info buttons share a single bubble, moved under whichever section asked for
 * it.
 */
#include "battle_pass/windows/BattlePassBankContent.h"

#include "battle_pass/BattlePassManager.h"
#include "common/engine_extras/RepeatScale3Sprite.h"
#include "common/utils/Assert.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/StringUtils.h"
#include "engine/input/Listener.h"
#include "game_logic/army/BoostManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/gamelib/army/BoostLib.h"
#include "utils/NumberFormat.h"
#include "utils/TextValues.h"

#include "schemas/battlePass_generated.h"

#include <cmath>

using namespace battle_pass;
using Lib::BoostScope;

// Create passes this same name to CreatePart, so the two strings have to change together.
static const CCBClass<BattlePassBankContent> s_content("BankContent");

namespace
{
// The bank's level is kept as an amount of a resource. It comes back unclamped, so callers must
// limit it to the levels of the table before they index with it.
int GetBankLevel()
{
    return int(Resources().GetResource(BattlePassTable().GetBankResource()));
}

float HeightOf(const engine::Node& node)
{
    return node.contentSize().height * node.scaleY();
}
} // namespace

BattlePassBankContent* BattlePassBankContent::Create(float width)
{
    auto* content = Dialogs().CreatePart<BattlePassBankContent>(Model("BattlePassBankContent"), "BankContent");
    if (!content)
        return nullptr;
    // The model's height stays and the width is replaced. This has to come before the wall is
    // made, since the wall takes its size from the content.
    content->setContentSize({width, content->contentSize().height});
    content->m_nodeMid->setPositionX(width / 2);
    if (TileSprite* wall = TileSprite::CreateWithName(c_wall))
    {
        wall->setAnchor({0, 0});
        wall->SetPreferredSize(content->contentSize());
        content->m_nodeForBg->addChild(wall);
    }
    return content;
}

void BattlePassBankContent::OnLoaded()
{
    m_labelBankTitle->setString(tr("T_BATTLEPASS_BANK_TITLE"));
    m_labelBankDesc->setString(tr("T_BATTLEPASS_BANK_DESC"));
    m_labelBonusTitle->setString(tr("T_BATTLEPASS_BONUS_TITLE"));
    m_labelBonusDesc->setString(tr("T_BATTLEPASS_BONUS_DESC"));
    for (const auto* ground : {&m_stateNodeBankBg, &m_stateNodeBonusBg})
        (*ground)->SetState(BattlePass().OwnsGoldPass());
    AddFlag(*m_nodeForBankFlag);
    AddFlag(*m_nodeForBonusFlag);
    m_nodePopup->setVisible(false);
    m_touches.Add(*m_nodeMid, false).began = [this](engine::Touch*, engine::Event*) {
        m_nodePopup->setVisible(false);
        return false;
    };

    // The first GetBank call inside asks the server, and the answer arrives later through the bank
    // signal. The hint is right only after both updates have run, because until then the bonus
    // progress is 0 of 0, which counts as complete.
    OnBankUpdated();
    OnBonusUpdated();
    m_connections.AddConnection(BattlePass().BankUpdateConnection().Connect([this] { OnBankUpdated(); }));
    m_connections.AddConnection(gc()->GetBoostSignal().Connect([this] { OnBonusUpdated(); }));
    m_connections.AddConnection(Resources().GetResourceChangedConnection().Connect([this](int id) {
        // A negative id names no single resource, so it is treated as a change that may include
        // the bank's level.
        if (id < 0 || id == BattlePassTable().GetBankResource())
            OnBankUpdated();
    }));
}

// The picture is chosen once, at load, and stretched to the width of its holder.
void BattlePassBankContent::AddFlag(engine::Node& holder) const
{
    constexpr int c_end = 81;
    constexpr int c_middle = 7;
    const std::string name = BattlePass().OwnsGoldPass() ? "flagGold.png" : "flag.png";
    auto* flag =
        RepeatScale3Sprite::CreateWithName("BattlePass/BattlePassBankContent/" + name, c_end, c_middle, true, false);
    if (!flag)
        return;
    flag->SetPreferredSize(int(holder.contentSize().width));
    flag->setAnchor({0, 0});
    holder.addChild(flag);
}

// The text and the visibility are set first because the widths depend on them. A hidden icon takes
// no room, and the check stays hidden while the lock shows. With a lock 20 wide, a label of 100
// and no check, the row is 123 wide: the lock starts at centre - 61.5 and the label at centre -
// 38.5.
void BattlePassBankContent::SetLevelLabel(engine::Label& label, engine::Node& lock, engine::Node& check, float centre,
                                          const Progress& progress, const char* key, const char* topKey) const
{
    constexpr float c_gap = 3;
    lock.setVisible(!BattlePass().OwnsGoldPass());
    check.setVisible(!lock.isVisible() && progress.IsComplete());
    label.setString(progress.IsComplete()
                        ? tr(topKey)
                        : tr(key) + " " + std::to_string(progress.reached) + "/" + std::to_string(progress.count));
    const float lockWidth = lock.isVisible() ? lock.contentSize().width * lock.scaleX() + c_gap : 0;
    const float checkWidth = check.isVisible() ? check.contentSize().width * check.scaleX() + c_gap : 0;
    const float left = centre - (lockWidth + WidthOf(label) + checkWidth) / 2;
    lock.setPositionX(left);
    label.setPositionX(left + lockWidth);
    check.setPositionX(left + lockWidth + WidthOf(label) + c_gap);
}

// While both sections have levels left, the text depends on whether the gold pass is owned. With
// one left, it speaks of that one, and with none the hint is hidden.
void BattlePassBankContent::UpdateHint()
{
    const bool bankOpen = !m_bankProgress.IsComplete();
    const bool bonusOpen = !m_bonusProgress.IsComplete();
    m_nodeHint->setVisible(bankOpen || bonusOpen);
    if (bankOpen && bonusOpen)
        m_labelHint->SetText(tr(BattlePass().OwnsGoldPass() ? "T_BATTLEPASS_BANK_HINT_1" : "T_BATTLEPASS_BANK_HINT"));
    else if (bankOpen || bonusOpen)
        m_labelHint->SetText(tr(bonusOpen ? "T_BATTLEPASS_BANK_HINT_2" : "T_BATTLEPASS_BANK_HINT_3"));
}

/// Fits the bubble below the section's title.
void BattlePassBankContent::ShowPopup(const engine::Node& section, const std::string& title, const std::string& text)
{
    constexpr float c_margin = 20;
    utils::sound::PlayClickSound();
    m_labelPopupTitle->SetText(title);
    m_labelPopupDesc->SetText(text);
    // The height grows from the top down, so both texts must be set before it is measured. A title
    // of 30 puts the description 50 below the top; a description of 50 makes that 100, and the
    // background becomes 120 high. Without text it is 70.
    float height = c_margin + HeightOf(*m_labelPopupTitle);
    m_labelPopupDesc->setPositionY(m_nodePopup->contentSize().height - height);
    if (!text.empty())
        height += HeightOf(*m_labelPopupDesc);
    m_spritePopupBg->setPreferredSize({m_spritePopupBg->contentSize().width, height + c_margin});
    m_nodePopup->setPositionX(section.positionX());
    m_nodePopup->setVisible(true);
}

// The bank

void BattlePassBankContent::OnBankUpdated()
{
    const auto levels = BattlePassTable().GetBankLevelsForTh(BattlePass().GetTh());
    const ResourceMap& bank = BattlePass().GetBank();
    // The inner max keeps the upper bound at 0 when there are no levels, since std::clamp needs
    // bounds in order. The level is then 0.
    const int level = std::clamp(GetBankLevel(), 0, std::max(int(levels.size()) - 1, 0));
    // An empty table is accepted only while no event runs.
    QX_ASSERT(!levels.empty() || BattlePass().GetEventId() == 0, "bank error");
    for (const auto& [id, bar] : {std::pair{c_resourceGold, m_progressGold.GetNode()},
                                  {c_resourceFood, m_progressFood.GetNode()},
                                  {c_resourceSand, m_progressSand.GetNode()}})
    {
        // A resource gets a bar if the first level can already hold some of it. The emptiness test
        // must stay in front, as it guards levels[0].
        bar->setVisible(!levels.empty() && BattlePassProgressBank::GetCapacity(*levels[0], id) > 0);
        if (bar->isVisible())
            bar->SetData(id, level, bank, levels, BattlePass().OwnsGoldPass());
    }
    // The description and the sand bar are never shown together.
    m_labelBankDesc->setVisible(!m_progressSand->isVisible());

    // Levels count from 0 but are shown from 1: level 0 of five reads 1/5, and level 4 reads 5/5
    // and is complete. Without levels this is 1 of 0, which is complete too.
    m_bankProgress = {level + 1, int(levels.size())};
    SetLevelLabel(*m_labelBankLevel, *m_spriteBankLock, *m_spriteBankV, m_stateNodeBankBg->positionX(), m_bankProgress,
                  "T_BATTLEPASS_LVL", "T_BATTLEPASS_MAX_LVL");
    UpdateHint();
}

void BattlePassBankContent::OnBankInfo()
{
    const auto levels = BattlePassTable().GetBankLevelsForTh(BattlePass().GetTh());
    if (levels.empty())
        return;
    // The title tells the percentage of the current level, while the amounts below come from the
    // last level, the most that can be reached. A share of 0.15 is shown as 15.
    const auto* open = levels[size_t(std::clamp(GetBankLevel(), 0, int(levels.size()) - 1))];
    std::string most = tr("T_BATTLEPASS_BANK_POPUP_MAX");
    for (const int id : {c_resourceGold, c_resourceFood, c_resourceSand})
    {
        // Resources that the last level cannot hold are left out of the list.
        if (const int64_t cap = BattlePassProgressBank::GetCapacity(*levels.back(), id); cap >= 1)
            most +=
                "<br/><img src='base_resource_s2_" + std::to_string(id) + ".png' inline='true'/>" + FormatShortK(cap);
    }
    ShowPopup(*m_stateNodeBankBg, tr("T_BATTLEPASS_BANK_POPUP_TITLE", std::lround(open->percent() * 100)), most);
}

// Bonuses

BattlePassBankContent::Bonus BattlePassBankContent::GetBonus(BoostScope scope)
{
    // Progress is the number of the track's boosts for this scope that are running now, out of all
    // of them. A scope without boosts gives 0 of 0 and so counts as complete.
    const std::vector<int> boosts = BattlePass().GetBoostRewards(scope);
    const auto running = std::ranges::count_if(boosts, [](int id) { return Boosts().IsBoosted(id); });
    return {Boosts().GetHomeBoostMultiplier(scope),
            BattlePass().GetBoostRewardLevels(scope),
            {int(running), int(boosts.size())}};
}

void BattlePassBankContent::OnBonusUpdated()
{
    const Bonus build = GetBonus(BoostScope::BuildTime);
    const Bonus research = GetBonus(BoostScope::ArmyResearchTime);
    m_progressBuild->SetData(BattlePassProgressBoost::Type::Build, build.multiplier, build.levels,
                             BattlePass().OwnsGoldPass());
    m_progressResearch->SetData(BattlePassProgressBoost::Type::Research, research.multiplier, research.levels,
                                BattlePass().OwnsGoldPass());

    // Both kinds share one label: 1 of 3 and 2 of 2 are shown as 3/5, and the check mark waits
    // until both are full.
    m_bonusProgress = {build.progress.reached + research.progress.reached,
                       build.progress.count + research.progress.count};
    SetLevelLabel(*m_labelBonusLevel, *m_spriteBonusLock, *m_spriteBoostV, m_stateNodeBonusBg->positionX(),
                  m_bonusProgress, "T_BATTLEPASS_LVL_BOOST", "T_BATTLEPASS_MAX_LVL_BOOST");
    UpdateHint();
}

// Works the percentages out afresh from the multipliers at each press. The empty text makes
// ShowPopup shrink the bubble to its title.
void BattlePassBankContent::OnBonusInfo()
{
    const auto percent = [](BoostScope scope) { return GetSavedPercent(GetBonus(scope).multiplier); };
    ShowPopup(
        *m_stateNodeBonusBg,
        tr("T_BATTLEPASS_BONUS_POPUP_TITLE", percent(BoostScope::BuildTime), percent(BoostScope::ArmyResearchTime)),
        "");
}

const BattlePassProgressBoost* BattlePassBankContent::GetProgressBarFromTouch(const engine::Touch* touch) const
{
    for (const auto* bar : {&m_progressBuild, &m_progressResearch})
    {
        if ((*bar)->IsTouchInside(touch))
            return bar->GetNode();
    }
    return nullptr;
}
