#pragma once

#include "dialogs/vorlaith/tutorial/AdviserDialog.h"

/// The adviser tells that the player's stars can unlock the battles against players, and leads there.
class UnlockPvpDialog final : public CCBLayer
{
public:
    /// Makes the window without showing it. Null when its layout can't be read.
    static UnlockPvpDialog* Create();

private:
    void OnLoaded() override;
    void OnAdded() override;
    void OnButton();

    CCB_MEMBER(tutor::AdviserDialog, m_adviser);
    ScopedConnection m_clicked;
};
