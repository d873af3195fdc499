// Lists whose items can't be made.

#include "dialogs/vorlaith/diamonds/DiamondDialog.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/traps/CreateChargesDialog.h"
#include "dialogs/vorlaith/treasures/RelicsMainDialog.h"
#include "tests/support/OtherFiles.h"
#include "tests/support/driver/Driver.h"

namespace
{
constexpr const char* c_artefacts = "Dialogs/ArtefactFilterDialog/";

// One gap: the model to spoil, the window that must open all the same, and the call that opens it.
struct Case
{
    std::string model;
    std::string clip; // the only one that is missing; empty: the whole model is
    const char* window;
    std::function<void()> open;
};

void ShowArtefacts()
{
    RelicsMainDialog::ShowDialog("artefacts", false);
}

const Case c_cases[] = {
    {std::string(c_artefacts) + "ArtefactFilterItem.rsa", "", "RelicsMainDialog", ShowArtefacts},
    {std::string(c_artefacts) + "ArtefactCategoryTitle.rsa", "", "RelicsMainDialog", ShowArtefacts},
    {"Dialogs/Diamonds/DiamondDialog.rsa", "DiamondItem2", "DiamondDialog", [] { DiamondDialog::Show(true); }},
    {"Dialogs/Trap/ChargeItem.rsa", "", "CreateChargesDialog", [] { CreateChargesDialog::Show("test"); }},
};

/// The model, in which a clip goes by another name.
std::string Without(const std::string& clip, std::string model)
{
    // Changes the last letter wherever the name occurs, also inside a longer one: "DiamondItem2"
    // becomes "DiamondItem_", and the text keeps its length. An empty name would be found
    // everywhere and have no last letter, so it skips the loop.
    for (size_t at = 0; !clip.empty() && (at = model.find(clip, at)) != std::string::npos; at += clip.size())
        model[at + clip.size() - 1] = '_';
    return model;
}
} // namespace

TEST(ListWithGaps, StillServesThePlayer)
{
    for (const Case& one : c_cases)
    {
        SCOPED_TRACE(one.model + one.clip);
        // Declared before the driver and so destroyed after it: the game is gone before the files
        // are.
        const OtherFiles files;
        Driver game("grown");
        AllowComplaints();
        // The file is replaced before the window opens. Without gets the text read beforehand; a
        // wholly missing model is stood in for by an empty text.
        files.Put(one.model, one.clip.empty() ? "" : Without(one.clip, engine::files::readText(one.model)));
        one.open();
        game.See(one.window);
        game.Wait(1s);
        game.stage.shot("gaps");
        game.Back();
        // Opening isn't enough: the player must also be able to leave the window.
        game.SeeNo(one.window);
    }
}
