// The first hour after the tutorial, as a newcomer spends it who tries whatever he is shown.

#include "Chief.h"

#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"

namespace
{
constexpr ResourceMap::value_type c_armyPrice{server::Resource::c_food, 500};

class Newcomer : public Chief
{
public:
    /// Each button of the home screen answers.
    void TryAllButtons()
    {
        std::set<std::string> tried;
        while (const engine::ControlButton* button = FindButton(tried))
        {
            const std::string name = screen::Describe(*button);
            const size_t texts = CountTexts();
            Game().stage.tap(screen::BoxOf(*button).center());
            Game().Wait(1s);
            EXPECT_TRUE(Dialogs().GetCurrentDialog() || CountTexts() != texts) << name << " does nothing";
            m_player.GoHome();
        }
        EXPECT_GT(tried.size(), 10u);
    }

    /// The builder isn't idle while the soldiers train.
    void BuildAndTrain()
    {
        Refill();
        for (int minute = 0; minute <= 7; ++minute)
        {
            if (minute > 0)
                Sleep(1min);
            HarvestAndBuild({c_armyPrice});
        }
        EXPECT_GT(Buildings().GetBuildersInUse(), 0)
            << "nothing to build " << Minutes() << " minutes after the tutorial";
        EXPECT_GE(Held(c_armyPrice.first), c_armyPrice.second) << "no food for the next army";
    }

    int Minutes() const { return int(gc()->GetTime(0) - m_begin) / 60; }
    void Begin() { m_begin = gc()->GetTime(0); }

private:
    const engine::ControlButton* FindButton(std::set<std::string>& tried)
    {
        for (engine::Node* node : screen::Shown(Dialogs().GetActiveGui()))
            if (const auto* button = dynamic_cast<engine::ControlButton*>(node);
                button && button->isEnabled() && screen::WholeScreen().contains(screen::BoxOf(*button).center()) &&
                tried.insert(screen::Describe(*button)).second)
                return button;
        return nullptr;
    }

    static size_t CountTexts()
    {
        return size_t(std::ranges::count_if(screen::Shown(engine::Director::instance().runningScene()),
                                            [](engine::Node* node) { return dynamic_cast<engine::Label*>(node); }));
    }

    int64_t m_begin = 0;
};
} // namespace

TEST(FirstHour, OffersSomethingAtEveryMoment)
{
    Newcomer newcomer;
    Driver& game = newcomer.Game();
    Pupil(game).Follow();
    newcomer.Begin();
    newcomer.TryAllButtons();

    newcomer.BuildAndTrain();
    newcomer.Attack("m_ccbMission2", "m_buttonAttack");
    game.Picture("camp won");

    game.Tap("m_menuBattleControl"); // six stars open the raids
    game.Tap("m_buttonUnlock");
    game.See("m_buttonSearch");
    newcomer.Sleep(0s);

    newcomer.BuildAndTrain();
    newcomer.Attack("PvpDialog2", "m_buttonSearch");
    newcomer.BuildAndTrain();
    newcomer.Attack("m_ccbMission3", "m_buttonAttack");
    newcomer.BuildAndTrain();
    newcomer.Attack("m_ccbMission4", "m_buttonAttack");
    while (newcomer.Minutes() < 60)
    {
        newcomer.BuildAndTrain();
        newcomer.Attack("PvpDialog2", "m_buttonSearch");
    }
    newcomer.TryAllButtons();
    game.Picture("an hour later");
    EXPECT_GE(newcomer.Castle().level, 2);
}
