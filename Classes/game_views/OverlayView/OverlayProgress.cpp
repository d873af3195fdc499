/*
 * Keeps one display over a building in step with a job function that it polls once a second.
 * SetBuilding stores the building and starts the polling; each pass turns the returned Job into
 * label, bar, count and icon, then decides again whether the video button shows. AdChanged and
 * OnAd read m_building, which stays null until SetBuilding has run.
 */
#include "game_views/OverlayView/OverlayProgress.h"

#include "ads/AdController.h"
#include "common/ccb/CCBClass.h"
#include "common/utils/scene/ImageUtils.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/widgets/ProgressBars.h"
#include "game_logic/controller/GameController.h"
#include "game_views/OverlayView/OverlayKinds.h"
#include "utils/TimeFormat.h"

#include "schemas/buildings_generated.h"

CCB_CLASS(OverlayProgress);

OverlayProgress::OverlayProgress() = default;
OverlayProgress::~OverlayProgress() = default;

void OverlayProgress::OnLoaded()
{
    m_bar = std::make_unique<ProgressBarScale9>(*m_spriteProgress);
    m_bar->SetElement(m_spriteElement.GetNode());
    m_adButton->setVisible(false);
    // An empty job has end 0, so the bar, the texts and the icon frame start hidden.
    Show({});
}

bool OverlayProgress::CanShowAd(const GameBuilding& building)
{
    if (building.GetBuildingInfo().GetProcessType() == BuildingInfo::Destroy ||
        GameBuildingHelpers::BuildingHasClass(building, Lib::Buildings::Class::Region))
        return false;
    const AdController& ads = *Ad::Controller();
    return ads.GetState() == Ad::State::Ready && ads.CanBeAccelerated(&building) &&
           ads.IsPlacementAvailable(Ad::Placement::Boost);
}

void OverlayProgress::SetBuilding(const GameBuilding& building, JobOf jobOf)
{
    m_building = &building;
    const auto refresh = [this, jobOf](float) {
        Show(jobOf(*m_building));
        AdChanged();
    };
    // Called by hand as well, so that the display is filled at once and does not wait for the
    // schedule.
    refresh(0);
    schedule(refresh, "OverlayProgress::UpdateTime", 1);
}

void OverlayProgress::Show(const Job& job)
{
    // A job that has just begun still has the end of the one before, until the server tells its own.
    const int64_t left = gc()->GetTimeLeft(job.end);
    const bool runs = job.end > 0 && left > 0;
    m_label->setVisible(runs);
    // Without a duration the bar has no scale, so it stays hidden while the label still counts
    // down.
    m_nodeProgress->setVisible(runs && job.duration > 0);
    m_labelCount->setVisible(runs && job.count);
    SetIcon(runs ? job.icon : "");
    if (!runs)
        return;

    UpdateLabel(m_label, utils::timeFormat::formatTime(left));
    m_bar->SetMaxVal(job.duration);
    // With a duration of 600 and 450 left the bar stands at 150; when more is left than the
    // duration, it stays at 0.
    m_bar->SetValue(std::max<int64_t>(job.duration - left, 0));
    if (job.count)
        UpdateLabel(m_labelCount, std::to_string(*job.count));
}

void OverlayProgress::SetIcon(const std::string& icon)
{
    m_spriteFrame->setVisible(!icon.empty());
    // Stores the new name and compares the old one with it, so the picture is rebuilt on a change
    // and not on every tick.
    if (std::exchange(m_icon, icon) == icon)
        return;
    m_nodeForIcon->removeAllChildren();
    if (!icon.empty())
        utils::image::StretchImageIntoNode(m_nodeForIcon.GetNode(), icon + "_128x128.png");
}

void OverlayProgress::AdChanged()
{
    m_adButton->setVisible(CanShowAd(*m_building));
    // The button takes the space under the bar, so the whole node is lifted by its height while it
    // shows.
    setPositionY(m_adButton->isVisible() ? m_adButton->boundingBox().height : 0);
}

void OverlayProgress::OnAd()
{
    BuildingOverlayHelper::SelectBuilding(m_building->GetServerId());
}
