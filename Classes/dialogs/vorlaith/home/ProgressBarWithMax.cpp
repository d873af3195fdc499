/*
 * Keeps the bar, label and icon of one resource in step with the player's amount. Update sets the
 * limit before it counts to the new amount, so the bar is measured against the current capacity,
 * and the icon throbs only if AnimateValue returns true.
 */
#include "dialogs/vorlaith/home/ProgressBarWithMax.h"

#include "common/utils/Logger.h"
#include "engine/action/Actions.h"
#include "engine/layout/Reader.h"
#include "engine/text/Label.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/village/BuildingManager.h"

using namespace engine;

namespace
{
constexpr int64_t c_fullStarMoney = 100; // no store limits it
constexpr float c_countingTime = 1;
} // namespace

ProgressBarWithMax::ProgressBarWithMax(int resourceId, NineSlice& filling, Label& label, Node* element, Node& icon)
    : ProgressBarScale9(filling),
      m_resourceId(resourceId),
      m_icon(&icon),
      m_iconScale(icon.scale()),
      m_labelY(label.positionY())
{
    SetLabel(&label);
    SetElement(element);
    SkipNextAnimation();
}

ProgressBarWithMax::~ProgressBarWithMax() = default;

void ProgressBarWithMax::UpdateLimit()
{
    const bool isPremium = m_resourceId == c_resourceStarMoney;
    SetMaxVal(isPremium ? c_fullStarMoney : Buildings().GetMaxResource(m_resourceId));
    RefreshProgress();
}

void ProgressBarWithMax::Update()
{
    UpdateLimit();
    if (AnimateValue(gc()->GetGameInfo().GetResource(m_resourceId), c_countingTime))
        AnimateIcon();
    if (m_resourceId == c_resourceStarMoney)
        LoggerDoLog(ILogger::Info, "GuiLayer", "Starmoney gui updated");
}

bool ProgressBarWithMax::UpdateLocale(int64_t value)
{
    const bool isWord = ProgressBarScale9::UpdateLocale(value);
    const std::string& language = gc()->GetLocalization()->GetCurrentLanguage();
    const bool standsLow = isWord && (language == "ko" || language == "jp");
    // Set from the height remembered at construction, not from the current one, so repeated calls
    // don't push the label further and further.
    m_label->setPositionY(m_labelY + (standsLow ? 2 * Reader::resolutionScale : 0));
    return isWord;
}

void ProgressBarWithMax::AnimateIcon()
{
    Action* beat = Sequence::create(ScaleTo::create(0.06f, m_iconScale * 1.3f), ScaleTo::create(0.09f, m_iconScale));
    // An earlier throb may have been cut off at any size. The beat scales to fixed values, so the
    // icon still ends at its resting scale, after 3 * 0.15 = 0.45 s.
    m_icon->stopAllActions();
    m_icon->runAction(Repeat::create(beat, 3));
}
