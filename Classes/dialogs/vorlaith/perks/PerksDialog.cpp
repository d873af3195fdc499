#include "dialogs/vorlaith/perks/PerksDialog.h"

#include "common/engine_extras/actions/CustomActions.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/perks/PageTurn.h"
#include "dialogs/vorlaith/perks/PerksCompare.h"
#include "dialogs/vorlaith/perks/PerksDialogPage.h"
#include "engine/render/ClippingRectNode.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/perks/PerksManager.h"
#include "game_logic/player/UserSettingKeys.h"
#include "game_logic/player/UserSettingsManager.h"
#include "utils/StatManager.h"

#include <algorithm>
#include <utility>

using namespace engine;
using std::to_string;

CCB_CLASS(PerksDialog);
CCB_CLASS(PerksDialogWelcome);

namespace
{
constexpr const char* c_layout = "perks_dialog.ccbi";

void Report(const char* window, const StatManager::Parameters& parameters)
{
    gc()->GetStatManager()->Event(window, parameters);
}

void PlaySound(const char* name)
{
    SoundHelper::GetDension()->PlaySound(name);
}
} // namespace

PerksDialog* PerksDialog::ShowDialog(const std::string& source, int tab, int taskId)
{
    auto* book = Dialogs().CreateUnlessCurrent<PerksDialog>(c_layout);
    if (!book)
        return nullptr;
    Report("PerksDialog", {{"info_action", "show_window"}, {"info_source", source}});
    UserSettingsManager& settings = UserSettings();
    if (!settings.GetBoolSetting(UserSettingKeys::PerksWelcomeShown, false)) // who has found it needs no introduction
        settings.SetSetting(UserSettingKeys::PerksWelcomeShown, true);
    book->ShowTab(tab > 0 ? tab : Perks().GetCurrentTab(), taskId);
    return Dialogs().PushDialog(book, DialogAction::CloseCurrent);
}

PerksDialog* PerksDialog::GetWelcomeDialog()
{
    auto* book = Dialogs().Create<PerksDialog>(c_layout);
    if (book)
        book->ShowSinglePage(Dialogs().Create<PerksDialogWelcome>("perks_dialog_welcome.ccbi"));
    return book;
}

PerksDialog* PerksDialog::ShowCompareDialog(const std::string& source, const std::string& userName,
                                            const std::string& userId, std::shared_ptr<PerksInfo> perks)
{
    auto* book = Dialogs().CreateUnlessCurrent<PerksDialog>(c_layout);
    if (!book)
        return nullptr;
    Report("PerksDialogCompare", {{"info_action", "show_window"}, {"info_source", source}});
    auto* page = Dialogs().Create<PerksCompare>("perks_compare.ccbi");
    if (page)
        page->SetUser(userName, userId, std::move(perks));
    book->ShowSinglePage(page);
    return Dialogs().PushDialog(book);
}

void PerksDialog::OnLoaded()
{
    m_sidePlace = m_nodeSide->position();
    for (int tab = 1; PerksTab * bookmark : {m_perksTab1.GetNode(), m_perksTab2.GetNode(), m_perksTab3.GetNode()})
    {
        bookmark->SetTab(tab, [=, this] { ShowTab(tab); });
        ++tab;
    }
}

void PerksDialog::OnCloseInternal()
{
    if (m_tab != c_closed)
        Perks().SetLastTab(m_tab);
}

/// Reports that the player closed the book. Tasks that close it to lead elsewhere report that themselves.
void PerksDialog::onKeyBackPressed()
{
    Report("PerksDialog", {{"info_action", "close_window"}, {"info_source", "close"}});
    Close();
}

void PerksDialog::ShowSinglePage(Node* page)
{
    SetOpenness(1);
    for (Node* node : {static_cast<Node*>(m_perksTab1.GetNode()), static_cast<Node*>(m_perksTab2.GetNode()),
                       static_cast<Node*>(m_perksTab3.GetNode()), m_nodeBack.GetNode()})
        node->setVisible(false);
    if (page)
        m_nodePages->addChild(page);
}

PerksDialog::Page& PerksDialog::GetPage(int tab)
{
    Page& page = m_pages[size_t(tab)];
    if (page.page || !(page.page = CreatePage(tab)))
        return page;
    page.frame = ClippingRectNode::create({{}, page.page->contentSize()});
    page.frame->setContentSize(page.page->contentSize());
    page.frame->setClippingEnabled(false);
    page.frame->addChild(page.page);
    if (tab == c_cover)
        m_nodeCover->addChild(page.frame.get());
    else
        m_nodePages->addChild(page.frame.get(), c_pageCount - tab); // earlier pages lie on later ones
    return page;
}

PerksPage* PerksDialog::CreatePage(int tab)
{
    if (tab == c_cover)
        return Dialogs().Create<PerksDialogCover>("perks_dialog_cover.ccbi");
    auto* page = Dialogs().Create<PerksDialogPage>("perks_dialog_page.ccbi");
    PerksTab* const bookmarks[] = {m_perksTab1.GetNode(), m_perksTab2.GetNode(), m_perksTab3.GetNode()};
    if (page)
        page->SetTab(tab, *bookmarks[tab - 1]);
    return page;
}

void PerksDialog::ShowTab(int tab, int taskId)
{
    tab = std::clamp(tab, c_cover, c_pageCount - 1);
    m_wantedTab = tab;
    for (int i = 1; const auto* bookmark : {&m_perksTab1, &m_perksTab2, &m_perksTab3})
        (*bookmark)->SetEnabled(i++ == tab);
    if (m_turn || tab == m_tab)
        return;
    PerksPage* page = GetPage(tab).page;
    if (!page)
        return;
    Report("PerksDialogPage",
           {{"info_action", "show_page"}, {"info_source", to_string(m_tab)}, {"info_tab", to_string(tab)}});
    page->Start(taskId);
    TurnTo(tab, std::exchange(m_tab, tab));
}

void PerksDialog::TurnTo(int tab, int from)
{
    constexpr float c_swing = 0.7f, c_curl = 0.6f; // seconds
    if (from == c_closed)
        return EndTurn();
    m_pages[size_t(from)].page->SetActive(false);
    const bool isForward = tab > from;
    const int upper = std::min(tab, from);
    const bool isCover = upper == c_cover;
    m_pages[size_t(tab)].ShowLeft(1); // it was cut off when it was left
    PlaySound(isCover ? "sound/perks_cover.mp3" : "sound/perks_page.mp3");
    m_turn = isCover ? PageTurn::Create(*m_pages[c_cover].frame, PageTurn::Kind::Cover)
                     : PageTurn::Create(*m_spritePaper, PageTurn::Kind::Paper);
    if (!m_turn)
        return EndTurn();
    (isCover ? m_nodeCover : m_nodePages)->addChild(m_turn.get(), c_pageCount);

    // The upper page leaves, or comes back, and the lower one lies still.
    m_pages[c_cover].ShowLeft(0); // its picture moves in its place
    const auto show = [=, this](float part) {
        const float progress = isForward ? part : 1 - part;
        m_turn->SetProgress(progress);
        if (isCover)
            SetOpenness(progress);
        else
            m_pages[size_t(upper)].ShowLeft(1 - 2 * progress);
    };
    show(0);
    Action* turn = FuncAnimation::create(show, isCover ? c_swing : c_curl);
    m_turn->runAction(Sequence::create(easeInOut(turn, 2), Call::create([this] { EndTurn(); })));
}

void PerksDialog::EndTurn()
{
    if (m_turn)
        m_turn->removeFromParent();
    m_turn = nullptr;
    for (int tab = 0; Page & page : m_pages)
        page.ShowLeft(tab++ == m_tab ? 1 : 0);
    SetOpenness(m_tab == c_cover ? 0 : 1);
    m_pages[size_t(m_tab)].page->SetActive(true);
    if (m_wantedTab != m_tab)
        ShowTab(m_wantedTab);
}

/// Opens the book from 0, shut, to 1. In the second half the inside of the cover comes into view.
void PerksDialog::SetOpenness(float openness)
{
    const float side = std::max(2 * openness - 1, 0.0f);
    m_nodeSide->setVisible(side > 0);
    m_nodeSide->setScaleX(side);
    m_nodeSide->setPosition(m_sidePlace + Vec2((1 - openness) * m_nodeCover->contentSize().width, 0));
    m_nodeBack->setScaleY(ease::backOut(side));
}

void PerksDialog::Page::ShowLeft(float share)
{
    if (!frame)
        return;
    const Size size = frame->contentSize();
    frame->setVisible(share > 0);
    frame->setClippingEnabled(share < 1);
    frame->setClippingRegion({0, 0, size.width * share, size.height});
}

void PerksDialog::OnBack()
{
    ShowTab(c_cover);
}

void PerksDialogWelcome::OnLoaded()
{
    Report("PerksDialogWelcome", {{"info_action", "show_window"}});
}

void PerksDialogWelcome::OnFollow()
{
    Report("PerksDialogWelcome", {{"info_action", "button_follow"}});
    Dialogs().CloseAllDialogs();
    PerksDialog::ShowDialog("welcome");
}
