/*
 * Shows the reward cart window, whose contents an InfoDialogObject builds inside a node of the
 * layout each time the window is added.
 */
#include "dialogs/vorlaith/sales/SaleBundleRewardCartDialog.h"

#include "Crusade/CrusadeManager.h"
#include "Crusade/CrusadeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/InfoDialogObject.h"

CCB_CLASS(SaleBundleRewardCartDialog);

SaleBundleRewardCartDialog* SaleBundleRewardCartDialog::ShowDialog()
{
    return Dialogs().PushDialog(
        Dialogs().CreateAtHome<SaleBundleRewardCartDialog>("sale_bundle_reward_cart_dialog.ccbi"));
}

void SaleBundleRewardCartDialog::OnAdded()
{
    // Opening the window completes the tutorial step only once some reward has been collected;
    // before that the step stays open for a later visit.
    if (Voyage().IsAnyRewardCollected() && !Crusade::IsTutorStepCompleted(Crusade::RewardCart))
        Crusade::SetTutorStepCompleted(Crusade::RewardCart, true);

    // The body isn't kept: it goes by itself when it has nothing to show.
    m_nodeForDialogObject->removeAllChildren();
    if (InfoDialogObject* body = InfoDialogObject::CreateInside(m_nodeForDialogObject.GetNode()))
        body->SetBundleRewardCart();
}
