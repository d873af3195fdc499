#pragma once

#include "LogCapture.h"
#include "Stage.h"

#include "common/RSX/RSXDialogLoader.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/scene/TextStyle.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/GuiLayerBase.h"
#include "engine/layout/Reader.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "utils/Localization.h"

/// A stage with what windows need: texts, the skin, the dialog manager and a screen's GUI. Link the game.
class WindowStage : public Stage
{
public:
    explicit WindowStage(const engine::Size& size = {1366, 768}, Surface surface = Drawn) : Stage(size, surface)
    {
        engine::Reader::resolutionScale = size.height / 768;
        scene().addChild(engine::ColorLayer::create({96, 140, 70, 255})); // so that dimmers and gaps show
        RSX::DialogLoader::Instance().AddFontMapping("OfficinaSerifBlackITC Regular", c_labelFont);
        RSX::DialogLoader::Instance().AddFontMapping("Oz Handicraft Win95BT", c_titleFont);
        SFLI::FrameLoader::Instance().LoadFile("InterfaceBig0_pkm.sfli");
        ShowGui();
    }
    ~WindowStage()
    {
        gui->removeFromParent();
        gui.reset();
        engine::Reader::resolutionScale = 1;
    }

    /// Replaces the GUI by another screen's.
    void ShowGui()
    {
        if (gui)
            gui->removeFromParent();
        gui = engine::make<GuiLayerBase>();
        scene().addChild(gui.get());
    }

    /// Pushes a window and lets it open.
    template <class T>
    engine::RefPtr<T> open(T* dialog)
    {
        const engine::RefPtr<T> keep(dialog);
        dialogs.PushDialog(dialog);
        step(2);
        return keep;
    }

    LogCapture log;
    Localization texts;
    DialogManager dialogs;
    engine::RefPtr<GuiLayerBase> gui;
};
