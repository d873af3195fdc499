// Every layout and every model window of the package is loaded through its class, in the running game.

#include "Crusade/map/CrusadeIsland.h"
#include "Crusade/scenes/CrusadeGuiLayer.h"
#include "Crusade/widgets/CrusadeGuiProgress.h"
#include "common/RSX/RSXModel.h"
#include "common/engine_extras/SFLILoader.h"
#include "dialogs/vorlaith/army/ArmyTrainItem.h"
#include "dialogs/vorlaith/diamonds/DiamondWidgets.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/framework/Tooltip.h"
#include "dialogs/vorlaith/mail/PromoRewardDialog.h"
#include "dialogs/vorlaith/treasures/RouletteRewardDialogs.h"
#include "engine/base/Log.h"
#include "engine/files/Files.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "script/ScriptDialog.h"
#include "tests/support/CompiledLayout.h"
#include "tests/support/OtherFiles.h"
#include "tests/support/driver/Driver.h"
#include "top_event/TopEventTournament.h"
#include "top_event/TopEventUpsaleDialog.h"
#include "top_event/gifts/TopEventBigItem.h"

#include <filesystem>
#include <regex>
#include <set>

using namespace engine;
namespace fs = std::filesystem;

namespace
{
/// Its pictures are loaded with the letter.
Node* MakePromoReward()
{
    for (const char* sheet : {"RewardMessagesHARVEST_pkm.sfli", "RewardMessagesgift_pkm.sfli"})
        SFLI::FrameLoader::Instance().LoadFile(sheet);
    return make<PromoRewardDialog>();
}

/// A clip finds its class by its name, less a leading "common_", among those of CCB_CLASS. These are the others.
const std::map<std::string, std::function<Node*()>> c_makers = {
    {"Anim", MakePromoReward},
    {"ArmyItem", make<ArmyTrainItem>},
    {"CrusadeDailyQuestDialog", make<ScriptDialog>},
    {"CrusadeGui", make<RSXCrusadeGuiLayer>},
    {"DiamondItem2", make<DiamondItem>},
    {"GuiBattleProgressLeft", make<CrusadeGuiProgressBase>},
    {"GuiBattleProgressRight", make<CrusadeGuiProgressBase>},
    {"GuiProgress", make<CrusadeGuiProgress>},
    {"IslandMenu", make<CrusadeIsland>},
    {"ResourceInfoDialog", make<ScriptDialog>},
    {"ExpInfoDialog", make<ScriptDialog>},
    {"ShieldInfoDialog", make<ScriptDialog>},
    {"TopEventTournamentItem",
     [] { // its window brings the pictures
         DialogAtlasLoader::LoadLists("TopEventTournament");
         return make<TopEventTournamentItem>();
     }},
    {"TopEventUpsale", make<TopEventUpsaleDialog>},
    {"TopEventUpsaleAlert", make<TopEventUpsaleEnsureDialog>},
    {"common_BoostDescription", make<LabelTooltip>},
    {"common_TopEventBigItem", make<TopEventRSXBigItem>},
    {"common_TooltipWithTitle", make<LabelTooltipWithTitle>},
};

/// Their classes are those of the framework's own tests.
bool IsSample(const std::string& name)
{
    // The first letter is left out so that both "Sampler" and "sampler" match.
    return name.find("ampler") != std::string::npos || name == "crowded_dialog";
}

/// Paths below the package.
std::set<fs::path> FilesOf(const std::string& folder, const std::string& extension)
{
    // The extension is compared with its dot, as in ".ccbi". The set keeps the files in the same
    // order on each run, and a folder that doesn't exist throws and so fails the test.
    std::set<fs::path> found;
    for (const auto& entry : fs::recursive_directory_iterator(files::packagePath() + folder))
        if (entry.path().extension() == extension && !IsSample(entry.path().stem()))
            found.insert(entry.path().lexically_relative(files::packagePath()));
    return found;
}

/// The clips that stand in no other, and are neither animations nor what a link names.
std::set<std::string> WindowsOf(const RSX::Model& model)
{
    const std::vector<std::string> clips = model.GetClipNames();
    // Begins with all clips and strikes out those that aren't windows. Say "Shop" has one frame
    // that shows "Button", and "Blink" has two frames: "Button" goes as a part, "Blink" as an
    // animation, and "Shop" is left. Erasing a name twice does nothing, so the order of the clips
    // doesn't matter.
    std::set<std::string> windows(clips.begin(), clips.end());
    for (const std::string& name : clips)
    {
        const RSX::Clip& clip = *model.GetClip(name);
        windows.erase(clip.link.clip);
        if (clip.timeline.size() > 1)
            windows.erase(name);
        // A clip counts as a part if a node of any frame shows it, even in a clip that was itself
        // struck out.
        for (const RSX::TimeLineItem& item : clip.timeline)
            for (const auto& [nodeId, frame] : item.nodes)
                windows.erase(model.GetClip(model.GetNode(nodeId)->clip)->name);
    }
    return windows;
}

/// For a clip whose name ends with the number of its items.
template <class T>
Node* MakeWithPlaces(const std::string& clip)
{
    // Reads the last digit alone, so "RouletteRewardDialog_5" gets 5 places.
    Node* window = new T(size_t(clip.back() - '0'));
    // Handed to the pool before init, so that a window whose init fails is freed as well.
    window->autorelease();
    return window->init() ? window : nullptr;
}

Node* MakeFor(const std::string& clip)
{
    // The table comes first and is asked for the full name, with "common_" still on it. Next come
    // the prefixes that carry a number, and last the registered classes.
    if (const auto maker = c_makers.find(clip); maker != c_makers.end())
        return maker->second();
    if (clip.starts_with("RouletteRewardDialog_"))
        return MakeWithPlaces<RouletteRewardDialog>(clip);
    if (clip.starts_with("RouletteRewardX10_"))
        return MakeWithPlaces<RouletteRewardX10Dialog>(clip);
    Reader reader;
    // Cuts the seven letters of "common_", so a clip "common_Foo" is looked up as "Foo".
    NodeLoader* loader = reader.library()->get(clip.substr(clip.starts_with("common_") ? 7 : 0));
    return loader ? loader->createNode(nullptr, reader) : nullptr;
}

void LoadClip(const RSX::Model& model, const std::string& clip)
{
    // The cast gives null both when nothing was made and when the node is no dialog, so both end
    // in the same complaint.
    auto* window = dynamic_cast<RSX::IDialog*>(MakeFor(clip));
    if (!window)
        complain("No class for the clip: give it a CCB_CLASS, or a line in c_makers");
    else if (window->GetDialog()->childCount() == 0) // some load themselves when they are made
        RSX::DialogLoader::Instance().LoadFromModel(window, model, clip);
}

void Check(const std::string& name, const std::function<void()>& load)
{
    // Adds failures without stopping, so one run reports every complaint of every window.
    for (const std::string& complaint : ComplaintsOf(load))
        ADD_FAILURE() << name << ": " << complaint;
}

/// All that layouts can name.
std::set<std::string> ClassNames()
{
    const std::regex registration(R"(\bCCB_CLASS\((\w+)\))");
    std::set<std::string> names;
    // QZK_SOURCE must be set to the folder that holds Classes: without it getenv returns null,
    // which can't be joined to a string.
    for (const auto& entry : fs::recursive_directory_iterator(std::getenv("QZK_SOURCE") + std::string("/Classes")))
    {
        // For other files the path is empty, the stream doesn't open, and the loop below ends
        // before its first line.
        std::ifstream file(entry.path().extension() == ".cpp" ? entry.path() : fs::path());
        std::smatch found;
        for (std::string line; std::getline(file, line);)
            if (std::regex_search(line, found, registration))
                names.insert(found.str(1));
    }
    return names;
}
} // namespace

// Makes each registered class from a layout that holds nothing but its name, so no child or label
// that the class may look for is there. Being shown, run for a frame and removed must not crash
// it.
TEST(AllWindows, SurviveALayoutThatLacksAllTheyNeed)
{
    AllowComplaints();
    Driver game("grown");
    const std::set<std::string> names = ClassNames();
    // Guards against a wrong folder or pattern, with which the loop would check nothing and pass.
    ASSERT_GT(names.size(), 100u);
    const TemporaryFolder folder;
    files::addSearchPath(folder.path());
    for (const std::string& name : names)
    {
        folder.write(name + ".ccbi", CompiledLayout("{class_name: \"" + name + "\"}"));
        // The reference keeps the window alive even if it has left its parent before the removal
        // below.
        const RefPtr<Node> window(Dialogs().CreateDialog(name + ".ccbi", name)); // some leave by themselves
        ASSERT_TRUE(window) << name;
        Director::instance().runningScene()->addChild(window.get());
        game.Step();
        window->removeFromParent();
    }
}

TEST(AllWindows, SurviveDamagedModelsOfTheirParts)
{
    AllowComplaints();
    // Declared before the Driver and so destroyed after it: the game is gone before the
    // replacements are.
    const OtherFiles damaged;
    Driver game("grown");
    TavernAction action;
    const std::pair<const char*, int> windows[] = {{"TavernDialog", -1}, {"TavernHeroInfo", 11}};
    // Spoils the models in the tavern's folder except those of the two windows themselves, which
    // must still open and close with their parts missing.
    for (const fs::path& file : FilesOf("Dialogs/TavernDialog", ".rsa"))
        if (std::ranges::find(windows, file.stem(), [](const auto& window) { return window.first; }) ==
            std::end(windows))
            damaged.Put(file.string(), "damaged");
    for (const auto& [window, heroId] : windows)
    {
        action.heroId = heroId;
        action.DoAction();
        game.See(window);
        game.Wait(1s);
        game.Back();
        game.SeeNo(window);
    }
}

// Layouts are made by the dialog manager. Models go another way: WindowsOf picks their windows,
// MakeFor finds a class for each, and LoadClip fills it unless it has filled itself. Check turns
// complaints from either way into failures that carry the name.
TEST(AllWindows, LoadThroughTheirClasses)
{
    Driver game("grown");
    const std::set<fs::path> layouts = FilesOf("", ".ccbi");
    std::set<fs::path> models = FilesOf("Dialogs", ".rsa");
    models.merge(FilesOf("festival/Dialogs", ".rsa"));
    // Empty sets would let both loops pass without loading anything.
    ASSERT_FALSE(layouts.empty() || models.empty());

    for (const fs::path& file : layouts)
    {
        Check(file.stem(), [&] { Dialogs().CreateDialog(file, file.stem()); });
        // A frame lets go of the windows just made, so they don't pile up over the whole package.
        game.Step();
    }
    for (const fs::path& file : models)
    {
        RSX::Model model;
        ASSERT_TRUE(model.InitWithFile(file)) << file;
        for (const std::string& clip : WindowsOf(model))
            Check(clip, [&] { LoadClip(model, clip); });
        game.Step();
    }
}
