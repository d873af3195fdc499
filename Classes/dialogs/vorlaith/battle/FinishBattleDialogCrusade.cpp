// What the window does after a crusade's battle: it watches for the event's end, and notes what the tutorial needs.

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "Crusade/widgets/CrusadeAdviserDialog.h"
#include "dialogs/vorlaith/battle/FinishBattleDialog.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/economy/ResourceManager.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "promo_actions/PromoActionsManager.h"
#include "utils/JsonHelperWrite.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

#include <algorithm>
#include <rapidjson/document.h>

using namespace Crusade;
using SlotType = CrusadeManager::SlotType;

namespace
{
constexpr const char* c_endTimer = "endTimerTag";
constexpr int64_t c_watchedSeconds = 3600; // before the event's end

// The player's settings.
constexpr const char* c_streakMap = "tutor_lose_streak_idx";
constexpr const char* c_streakLength = "tutor_lose_streak_amount";
constexpr const char* c_hintedMaps = "tutor_FoodWastedOnWin_mapIds";
constexpr const char* c_hintCount = "tutor_FoodWastedOnWin";

int64_t GetSetting(const char* key)
{
    int64_t value = 0;
    GetIntUserSetting(key, value);
    return value;
}

/// Null while no event runs.
const Lib::CrusadeLib::Event* GetRules()
{
    const int eventId = Voyage().GetCurrentEventId();
    return eventId < 0 ? nullptr : &CrusadeTable().GetEvent(eventId);
}

/// Its place among the event's islands; 0 when it is none of them.
int GetMapIndex(int mapId)
{
    const auto* rules = GetRules();
    if (!rules)
        return 0;
    const auto found = std::ranges::find(rules->missionMaps, mapId);
    return found == rules->missionMaps.end() ? 0 : int(found - rules->missionMaps.begin());
}

bool LacksSlot(SlotType type, int wanted)
{
    const CrusadeManager& crusade = Voyage();
    return crusade.GetUnlockedSlots(type) < wanted && !Resources().CheckResources(crusade.GetSlotUnlockCost(type));
}

/// Plans hints at more slots, for a player who keeps losing on an island where he should have them.
void PlanSlotHints(const Lib::CrusadeLib::Event& rules, int mapIndex)
{
    if (mapIndex >= rules.check4thUnitSlotAtMapIndex && !IsTutorStepCompleted(UnitSlot) && LacksSlot(SlotType::Unit, 4))
        SetBoolUserSetting("tutor_silver_slot", true);
    if (mapIndex < rules.checkHeroOrSpellSlotAtMapIndex || IsTutorStepCompleted(HeroSlot))
        return;
    if (LacksSlot(SlotType::Spell, 1) || LacksSlot(SlotType::Hero, 1))
        SetBoolUserSetting("tutor_gold_slot", true);
    else
        SetTutorStepCompleted(HeroSlot, true);
}

/// Notes that the hint was given on this island. False when it had been already.
bool AddToHintedMaps(int mapId)
{
    JVal maps;
    bool isNew = true;
    const auto append = [&maps](int id) { JsonHelperWrite::PushBack(maps, JVal(id)); };
    JsonHelperWrite::EnumerateArr(GetJsonUserSetting(c_hintedMaps), [&](uint64_t, const JVal& element) {
        if (!element.IsInt())
            return;
        isNew &= element.GetInt() != mapId;
        append(element.GetInt());
    });
    append(mapId);
    if (isNew)
        SetJsonUserSetting(c_hintedMaps, maps);
    return isNew;
}
} // namespace

void FinishBattleDialog::CommitBattle()
{
    gc()->GetStatManager()->Event("BattleLogBattleCommit");
    m_commitPending = false;
    PrepareCommit(); // anew: a refused second attempt, or a new login, has dropped it
    Voyage().BattleCommit(m_battleId);
}

void FinishBattleDialog::ScheduleEndCommit()
{
    if (!IsCrusade() || !m_leaveBattleOnClose)
        return;
    if (const EventScheduleInfo* event = PromoCalendar().GetCurrentEvent("crusade"); event && event->eventId > 0)
        m_crusadeEventEnd = event->end;
    if (gc()->GetTimeLeft(m_crusadeEventEnd) >= c_watchedSeconds)
        return;
    m_nodeShareWrapper->setVisible(false);
    schedule([this](float) { CheckEndCommit(); }, c_endTimer, 1);
    CheckEndCommit();
}

/// A result that waits for the player is committed for him when the event ends. Then there is only the way home.
void FinishBattleDialog::CheckEndCommit()
{
    if (m_closing || gc()->GetTimeLeft(m_crusadeEventEnd) > 0)
        return;
    unschedule(c_endTimer);
    const bool commits =
        std::exchange(m_commitPending, false) && m_result.stars < 3 && m_canAcceptResources && !m_battleId.empty();
    if (commits)
        CommitBattle();
    m_labelTimeOver->setString(commits ? tr("T_CRUSADE_LAST_COMMIT") : tr("T_CRUSADE_NO_LAST_COMMIT"));
    m_labelTimeOver->setVisible(true);
    m_nodeButtonsWrapper->setVisible(false);
    m_nodeNetworkWrapper->setVisible(false);
    m_button->setEnabled(false);
    m_homeAction = std::make_shared<CrusadeEndAction>();
}

void FinishBattleDialog::ShowCrusadeAdviser()
{
    if (!IsCrusade() || !m_leaveBattleOnClose)
        return ShowReward();
    if (!IsTutorStepCompleted(LoseRetry | ChangeUnits))
        SetIntUserSetting("tutor_LastBattleResult", m_result.stars);
    CountLosingStreak();
    if (IsWon() && m_result.stars < 3 && !IsTutorStepCompleted(WinRetry) && AddToHintedMaps(m_mapId))
        ShowReplayHint();
    else
        ShowReward();
}

void FinishBattleDialog::CountLosingStreak() const
{
    if (IsWon() || IsTutorStepCompleted(UnitSlot | HeroSlot))
    {
        DeleteUserSetting(c_streakMap);
        return DeleteUserSetting(c_streakLength);
    }
    const int mapIndex = GetMapIndex(m_mapId);
    const int64_t losses = GetSetting(c_streakMap) == mapIndex ? GetSetting(c_streakLength) + 1 : 1;
    SetIntUserSetting(c_streakMap, mapIndex);
    SetIntUserSetting(c_streakLength, losses);
    if (const auto* rules = GetRules(); rules && losses >= 3)
        PlanSlotHints(*rules, mapIndex);
}

/// Tells the player, three times at most, that he may attack the island again for more stars.
void FinishBattleDialog::ShowReplayHint()
{
    const auto onAnswer = [] {
        const int64_t answers = GetSetting(c_hintCount) + 1;
        SetIntUserSetting(c_hintCount, answers);
        if (answers >= 3)
            SetTutorStepCompleted(WinRetry, true);
    };
    auto* adviser = CrusadeAdviserDialog::Show(tr("T_CRUSADE_TUTOR_WIN_RETRY"), tr("T_UNDERSTAND"), onAnswer, false);
    if (!adviser)
        return ShowReward();
    adviser->Animate();
    adviser->SetCloseOnTouch(true);
    adviser->ShowBackground(false);
    adviser->SetOffset({0, -275});
    m_adviserConnection = adviser->GetCloseSignal().Connect([this] { ShowReward(); });
}
