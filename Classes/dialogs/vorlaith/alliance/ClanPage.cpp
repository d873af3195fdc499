/*
 * Reports a page's tab before it is shown and, if it stands alone, gives it sounds, a visible
 * frame and a place in the middle.
 */
#include "dialogs/vorlaith/alliance/ClanPage.h"

#include "common/ccb/Layout.h"
#include "common/utils/SoundHelper.h"
#include "dialogs/vorlaith/alliance/ClanDialog.h"
#include "engine/scene/Director.h"

#include <utility>

void ClanPage::BeforeAdded()
{
    ClanDialog::ReportTab(m_tab);
    m_nodeWindow->setVisible(m_isWindow);
    if (!m_isWindow)
        return;
    utils::sound::PlayOpenSound();
    SetIsDialog();
    // Adds the delegate only the first time, however often the page is added.
    if (!std::exchange(m_hasTouchDelegate, true))
        AddDelegateWithCloseWide();
    // The frame stands in the middle, the page in its lower part.
    setPosition(0, 0);
    const engine::Rect frame = m_nodeWindow->boundingBox();
    setPosition(engine::Vec2(engine::Director::instance().winSize()) / 2 -
                engine::Vec2(frame.x + frame.width / 2, frame.y + frame.height / 2));
}

void ClanPage::BeforeClosed()
{
    if (m_isWindow)
        utils::sound::PlayCloseSound();
}
