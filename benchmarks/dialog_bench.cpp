/*
 * Times the opening of one window, from its file to the first step of the director that shows it.
 * OpenDialog sets up the logger, view, scene and gui layer once, outside the clock; the timed
 * function then closes the last window, makes a new one and steps. Both classes set their labels
 * in OnLoaded, so that text is part of the work.
 */
#include "Bench.h"

#include "common/ccb/CCBDialog.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "utils/Localization.h"

#include <cstdlib>

namespace
{
constexpr int c_runs = 20;

class CrowdedItem final : public CCBNode
{
    void OnLoaded() override
    {
        UpdateLabel(m_labelName, "Bread for the army");
        UpdateLabel(m_labelBuy, "1 250");
    }

    CCB_BUTTON(OnBuy);
    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelBuy);
    CCB_MEMBER(engine::Sprite, m_spriteIcon);
};

void CrowdedItem::OnBuy() {}

class CrowdedDialog final : public CCBDialog
{
    void OnLoaded() override { UpdateLabel(m_labelTitle, "Everything for the village"); }

    CCB_MEMBER(engine::Label, m_labelTitle);
};

CCB_CLASS(CrowdedItem);
CCB_CLASS(CrowdedDialog);

/// Milliseconds from making a window of 150 nodes to its first frame, without the graphics driver's part.
double OpenDialog()
{
    struct Quiet : ILogger::Initializer
    {
        void Init(ILogger::Settings& settings) override { settings.minSeverity = ILogger::Error; }
    } quiet;
    LoggerCreate(quiet);
    engine::Director& director = engine::Director::instance();
    director.view().open({.name = "bench", .width = 1366, .height = 768, .surface = false});
    director.replaceScene(engine::Scene::create());
    director.step(0.016);

    const Localization texts;
    DialogManager dialogs;
    SFLI::FrameLoader::Instance().LoadFile("InterfaceBig0_pkm.sfli");
    const engine::RefPtr<GuiLayerBase> gui = engine::make<GuiLayerBase>();
    director.runningScene()->addChild(gui.get());

    const double seconds = BestCpuSeconds(c_runs, [&] {
        // Leaves no window from the run before; from the second run on, closing that one is part
        // of the time.
        dialogs.CloseAllDialogs();
        dialogs.PushDialog(dialogs.Create<CrowdedDialog>("crowded_dialog.ccbi"));
        director.step(0.016);
    });
    // The last run's window should still be open here; without one, the time would be that of
    // opening nothing.
    if (!dialogs.GetCurrentDialog())
        std::abort(); // no content?
    // The director keeps the scene after this function, so the layer leaves it before the local
    // dialogs and texts are destroyed.
    gui->removeFromParent();
    return seconds * 1000;
}
} // namespace

int main(int argc, char** argv)
{
    return BenchMain(argc, argv, {{"dialog_open", "ms", OpenDialog}});
}
