/*
 * Offers two villages and checks that the one marked last is kept, once with the left and once
 * with the right. Each round first marks the other village by its button, then the wanted one by a
 * tap on its card. Only the button of the dialog itself confirms the choice, which runs one
 * callback and closes the window.
 */
#include "dialogs/vorlaith/system/VillageSyncDialog.h"

#include "support/WindowStage.h"

#include <gtest/gtest.h>

TEST(VillageSyncDialog, KeepsTheVillageThatThePlayerChose)
{
    WindowStage stage;
    VillageSyncData hills{"1001", "Green Hills", "Local", 12, 4, 350, false, VillageSyncData::Found};
    VillageSyncData coast{"1002", "Silver Coast", "Google", 31, 8, 2100, true, VillageSyncData::Found};

    for (const bool choosesRight : {false, true})
    {
        std::string kept;
        const auto dialog = stage.open(VillageSyncDialog::Create(
            hills, coast, [&] { kept = "hills"; }, [&] { kept = "coast"; }));
        ASSERT_TRUE(dialog);
        stage.run(0.5);
        // The back key must not get round the choice.
        stage.pressBack();
        EXPECT_TRUE(dialog->isRunning());

        // Changes of mind, by the button and by the card.
        const auto item = [&](bool right) {
            // The card is the first child of its placeholder, and the cast relies on that.
            return static_cast<VillageSyncDialogItem*>(
                dialog->GetElement(right ? "m_nodeVillage2" : "m_nodeVillage1")->children().front().get());
        };
        stage.tap(*item(!choosesRight)->GetElement("m_button_OnSelect"));
        stage.run(0.6);
        stage.tap(*item(choosesRight));
        stage.run(0.6);
        EXPECT_TRUE(item(choosesRight)->isSelected());
        EXPECT_FALSE(item(!choosesRight)->isSelected());
        stage.shot(choosesRight ? "right" : "left");

        stage.tap(*dialog->GetElement("m_button_onSelect"));
        EXPECT_EQ(kept, choosesRight ? "coast" : "hills");
        EXPECT_FALSE(dialog->isRunning());
    }
}
