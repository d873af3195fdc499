/*
 * Shows the campaign one page at a time inside a clipping node and, once the player has come far
 * enough, the panel of the battles against players beside it. ShowFirstPage picks the page to open
 * from the missions reached and their stars; after that the arrows call Slide, which swaps m_page
 * for a neighbour. The arrows and the chapter texts are derived from m_page, so they are refreshed
 * after each change of it. IsFullMode decides the layout, the touch area and the reported mode
 * alike.
 */
#include "dialogs/vorlaith/attack/PvpPveDialog.h"

#include "common/ccb/Layout.h"
#include "common/engine_extras/ScissorNode.h"
#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/attack/PveDialog2.h"
#include "dialogs/vorlaith/attack/PvpDialog2.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/widgets/Motions.h"
#include "dialogs/vorlaith/widgets/Texts.h"
#include "game_logic/Tutor/GuiAccessibilityManager.h"
#include "game_logic/Tutor/ScenarioWords.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/player/BattleDialogShowModeManager.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

using namespace engine;

CCB_CLASS(PvpPveDialog);

namespace
{
uint64_t NumberOf(const MissionInfo& mission)
{
    return utils::string::toNumber<unsigned long>(mission.GetId());
}

/// The missions of the campaign that the player has come to: a joke of the fools' event isn't one.
std::vector<const MissionInfo*> GetReached()
{
    std::vector<const MissionInfo*> reached;
    for (const auto& [id, mission] : gc()->GetMissions())
        if (!gc()->GetGameLib()->IsHiddenMission(id))
            reached.push_back(&mission);
    // The order of GetMissions is kept, and callers rely on it: they take the last entry for the
    // furthest mission.
    return reached;
}

int CountPages()
{
    // Counts whole pages: 60 missions at 10 a page make 6, and so would 65.
    return int(gc()->GetGameLib()->GetMissions().size() / BattleDialogMode().GetMaxMissionsOnPage());
}
} // namespace

void PvpPveDialog::ShowDialog(const std::string& source)
{
    // Reported before the window is made, so that the previous star count in the details is read
    // before the new panel's counter can run.
    OpenStatistics(source);
    Dialogs().PushDialog(Dialogs().CreateUnlessCurrent<PvpPveDialog>("pvp_pve_dialog.ccbi"),
                         DialogAction::CloseCurrent);
}

bool PvpPveDialog::IsFullMode()
{
    const auto missions = GetReached();
    // The comparison is strict: with a limit of 20, mission 20 still gives the campaign alone and
    // mission 21 brings the second panel. The check for emptiness must come first, as back() needs
    // an element.
    return !missions.empty() && NumberOf(*missions.back()) > BattleDialogMode().GetTwoSubwindowsMissionNumber();
}

void PvpPveDialog::Report(const std::string& action, std::map<std::string, std::string> details)
{
    details["info_action"] = action;
    gc()->GetStatManager()->Event("PvpPveDialog", details);
}

void PvpPveDialog::OpenStatistics(const std::string& source)
{
    const bool unlocked = BattleDialogMode().IsPvpUnlocked();
    // The chapter is the number of whole pages that the player's missions fill, hidden ones
    // included: 25 missions at 10 a page give 2. It isn't the page that the window opens.
    StatManager::Parameters details = {
        {"source", source},
        {"mode", !IsFullMode() ? "pve"
                 : unlocked    ? "pve + pvp unlocked"
                               : "pve + pvplocked"},
        {"chapter", std::to_string(gc()->GetMissions().size() / BattleDialogMode().GetMaxMissionsOnPage())}};
    if (!unlocked)
        details["pvp progress"] = "needed = " + std::to_string(BattleDialogMode().GetAmountStarUnlockPvp()) +
                                  ", total = " + std::to_string(BattleDialogMode().GetMissionStars()) +
                                  ", prev count = " + std::to_string(PvpDialog2::GetSeenStars());
    Report("OnShow", std::move(details));
}

void PvpPveDialog::OnLoaded()
{
    // Cuts off the pages that slide past the holder's edges. It must exist before ShowFirstPage,
    // since AddPage puts each page into it.
    m_clip = ScissorNode::create();
    m_clip->setContentSize(m_nodePveHolder->contentSize());
    Layout::AddAndCenterInParent(m_nodePveHolder.GetNode(), m_clip);
    ShowFirstPage();

    if (IsFullMode())
    {
        Layout::AddAndCenterInParent(m_nodePvpDialog.GetNode(), Dialogs().Create<PvpDialog2>("pvp_dialog_new.ccbi"));
        return;
    }
    // With the campaign alone, its panel takes the middle of the window.
    m_nodePvpDialog->setVisible(false);
    Layout::CenterInParent(m_nodePve.GetNode());
}

void PvpPveDialog::AddTouchDelegate()
{
    if (IsFullMode())
        AddDelegateWithCloseWide();
    else
        AddDelegateWithClose(m_spritePveBack.GetNode());
}

void PvpPveDialog::onKeyBackPressed()
{
    // During the tutorial the back key follows the close button, so a step that bars the button
    // can't be left by the key either.
    if (!tutor::Enabled() || Sl::Get<GuiAccessibilityManager>()->GetElementState("PvpPveDialog", "m_closeButton") ==
                                 GuiElementState::Enabled)
        Close();
}

/// Opens the page of the last mission with a star left to win; without one, that of the last mission reached.
void PvpPveDialog::ShowFirstPage()
{
    const auto missions = GetReached();
    // Searches from the end: if missions 1 to 12 are reached, 12 has all its stars and 11 doesn't,
    // it finds 11.
    auto focus = std::find_if(missions.rbegin(), missions.rend(),
                              [](const auto* mission) { return mission->GetStars() < MissionElement::c_maxStars; });
    // Set before the fallback below: when no star is left to win, the last mission picks the page
    // but isn't pointed to.
    m_focusId = focus == missions.rend() ? PveDialog2::c_noFocus : (*focus)->GetId();
    if (focus == missions.rend())
        focus = missions.rbegin();
    // Missions count from 1 and pages from 0: at 10 a page, mission 10 gives (10 - 1) / 10 = 0 and
    // mission 11 gives 1. The minimum of 1 keeps the unsigned subtraction from wrapping round, and
    // without any mission the first page opens.
    const uint64_t number = missions.empty() ? 1 : std::max<uint64_t>(NumberOf(**focus), 1);

    m_page = AddPage(int((number - 1) / BattleDialogMode().GetMaxMissionsOnPage()));
    if (!m_page)
        return;
    FadeArrows(0);
    UpdateChapterProgress();
}

PveDialog2* PvpPveDialog::AddPage(int index)
{
    auto* page = Dialogs().Create<PveDialog2>("pve_dialog_new.ccbi");
    if (!page)
        return nullptr;
    Layout::AddAndCenterInParent(m_clip, page);
    page->SetPage(index, m_focusId);
    return page;
}

void PvpPveDialog::OnLeft()
{
    Report("OnLeft");
    Slide(-1);
}

void PvpPveDialog::OnRight()
{
    Report("OnRight");
    Slide(1);
}

void PvpPveDialog::Slide(int step)
{
    // A second slide during the first would change m_page, and the first one's final call would
    // then unlock the wrong page.
    if (!m_page || m_isSliding)
        return;
    const int index = m_page->GetPage() + step;
    // The right side is limited by the page count, the left one by index 0. If there is no page to
    // show, the current one stays untouched.
    PveDialog2* next = index >= 0 && (step < 0 || index < CountPages()) ? AddPage(index) : nullptr;
    if (!next)
        return;
    SoundHelper::GetDension()->PlaySound("sound/Bullet1Fire1.mp3");

    // A step to the right on a page 600 wide gives -600: the old page leaves to the left, while
    // the new one starts 600 to the right of its place and ends in the middle.
    const Vec2 way(-float(step) * m_page->contentSize().width, 0);
    // Makes a new action at each call, because both pages need one of their own.
    const auto move = [&] { return easeIn(MoveBy::create(0.7f, way), 1.2f); };
    m_page->runAction(Sequence::create(move(), RemoveSelf::create()));
    m_page = next;
    m_isSliding = true;
    // The page stays locked until it stands still.
    m_page->SetLock(true);
    m_page->setPosition(m_page->position() - way);
    m_page->runAction(Sequence::create(move(), Call::create([this] {
                                           m_page->SetLock(false);
                                           m_isSliding = false;
                                       })));

    // The borders start to fade out after 0.15 + 0.55 = 0.7 seconds, just as the pages stop.
    for (Node* border : {m_spriteLeftBorder.GetNode(), m_spriteRightBorder.GetNode()})
        motion::Restart(border, Sequence::create(FadeIn::create(0.15f), Delay::create(0.55f), FadeOut::create(0.15f)));
    FadeArrows(0.5f);
    UpdateChapterProgress();
}

/// An arrow shows while there is a page on its side.
void PvpPveDialog::FadeArrows(float duration)
{
    // Only the opacity changes, so it is the check in Slide that stops a step beyond the first or
    // last page. A duration of 0 sets the look at once, for the opening of the window.
    const auto fade = [duration](Node* arrow, bool show) {
        const uint8_t opacity = show ? 255 : 0;
        if (duration > 0)
            motion::Restart(arrow, RecursiveFadeTo::create(duration, opacity));
        else
            RecursiveSetOpacity(arrow, opacity);
    };
    fade(m_nodeLeft.GetNode(), m_page->GetPage() > 0);
    // The index counts from 0: of 6 pages the last is 5, and 5 + 1 < 6 fails, so the right arrow
    // goes.
    fade(m_nodeRight.GetNode(), m_page->GetPage() + 1 < CountPages());
}

void PvpPveDialog::UpdateChapterProgress()
{
    m_labelMission->setString(tr("T_CHAPTER_" + std::to_string(m_page->GetPage() + 1)));
    m_labelProgress->setString(std::to_string(m_page->GetStarsEarned()) + "/" +
                               std::to_string(m_page->GetStarsTotal()));
    // The label's width changes with its text, so the row is centred anew each time.
    CentreRow(m_spriteStar.GetNode(), m_labelProgress.GetNode());
}
