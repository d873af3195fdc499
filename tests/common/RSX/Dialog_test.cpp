/*
 * Loads windows from models, either from a file or from bytes put together in the test, and checks
 * which nodes come out and how they behave. A dialog declares its members by name; the loader
 * makes the nodes, binds them to these members and then lets the dialog fill them in. The fixture
 * first loads the pictures and fonts that the windows need. Dialogs that are shown hang in the
 * stage's scene, which keeps them alive, while those only looked at are held by a counted pointer.
 * The log tells what the loader left out.
 */
#include "ModelBytes.h"
#include "common/RSX/RSXDialog.h"
#include "common/RSX/RSXDialogLoader.h"
#include "common/RSX/RSXLinkObject.h"
#include "common/RSX/RSXModel.h"
#include "common/RSX/RSXModelLoaderRSA.h"
#include "common/RSX/RSXStateNode.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/Screen.h"
#include "engine/render/NineSlice.h"
#include "engine/render/Sprite.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "engine/ui/ControlButton.h"
#include "engine/ui/TableView.h"
#include "support/Frames.h"
#include "support/LogCapture.h"
#include "support/Stage.h"

#include <gtest/gtest.h>

#ifdef __SANITIZE_ADDRESS__
// The address sanitizer brings its own allocator, so its own counter has to be asked.
extern "C" size_t __sanitizer_get_current_allocated_bytes();
#else
#include <malloc.h>
#endif

using RSX::DialogLoader;

namespace
{
constexpr const char* c_file = "Dialogs/SamplerDialog.rsa";

/// A list item or a row of the window.
struct Row : RSX::Dialog
{
    // Each member enters itself in the list of the base class under the node's name. The list
    // belongs to the base and so exists before these fields do.
    CCBMember<engine::Label> m_labelName{&m_members, "m_labelName"};
    CCBMember<engine::Sprite> m_spriteIcon{&m_members, "m_spriteIcon"};
};

// The window is also the source of its own list, so the list's rows are asked of it.
struct SamplerDialog : RSX::Dialog, engine::TableSource
{
    static SamplerDialog* create() { return engine::make<SamplerDialog>(); }

    CCBMember<engine::Label> m_labelTitle{&m_members, "m_labelTitle"};
    CCBMember<engine::Label> m_labelHint{&m_members, "m_labelHint"};
    CCBMember<engine::Label> m_labelNext{&m_members, "m_labelNext"};
    CCBMember<engine::Label> m_labelInfo{&m_members, "m_labelInfo"};
    CCBMember<label::BLLabel> m_labelText{&m_members, "m_labelText"};
    CCBMember<engine::TableView> m_tableViewList{&m_members, "m_tableViewList"};
    CCBMember<RSX::StateNode> m_stateNodeLamp{&m_members, "m_stateNodeLamp"};
    // The node's name carries the action: what follows "m_button_" is the name that
    // ResolveControlSelector is asked for.
    CCBMember<engine::ControlButton> m_buttonClose{&m_members, "m_button_OnClose"};
    CCBMember<engine::ControlButton> m_buttonNext{&m_members, "m_button_OnNext"};
    CCBMember<Row> m_row{&m_members, "m_row"};

    engine::Control::Action ResolveControlSelector(engine::Ref*, const std::string& name) override
    {
        if (name == "OnClose")
            return [this](auto*, auto) { Close(); };
        if (name == "OnNext")
            return [this](auto*, auto) { Next(); };
        // An empty action for names that this window doesn't know.
        return {};
    }

    // Three lamps in a circle: 0, 1, 2 and again 0.
    void Next() { m_stateNodeLamp.GetNode()->SetState((m_stateNodeLamp.GetNode()->GetState() + 1) % 3); }

    // Works only once the members are bound, since no node is checked for null. The nested row is
    // complete by then too, for its label is set here.
    void OnLoaded(RSX::IDialogLoader*, const RSX::Model*) override
    {
        m_labelTitle.GetNode()->setString("Model window");
        m_labelHint.GetNode()->setString("A hint in brown");
        m_labelNext.GetNode()->setString("Next");
        m_labelInfo.GetNode()->setString("Info");
        m_labelText.GetNode()->SetText("A text of the richer kind");
        m_row.GetNode()->m_labelName.GetNode()->setString("Row");
        engine::TableView* list = m_tableViewList.GetNode();
        list->setDirection(engine::ScrollView::Direction::Vertical);
        list->setFillOrder(engine::TableView::FillOrder::TopDown);
        list->setSource(this);
        // Comes last, because it needs the source, the direction and the order set above.
        list->reload();
    }

    engine::Size cellSizeForTable(engine::TableView*) override { return {400, 70}; }
    // Twenty rows of 70 make a list 1400 high.
    int numberOfCellsInTableView(engine::TableView*) override { return 20; }
    engine::TableCell* tableCellAtIndex(engine::TableView*, int index) override
    {
        auto* cell = engine::TableCell::create();
        auto* row = engine::make<Row>();
        RSX::Model model;
        // The label may be touched only if both the file and the clip were loaded; otherwise its
        // member has no node. The row goes into the cell in either case, so a failure leaves it
        // empty.
        if (model.InitWithFile(c_file) && DialogLoader::Instance().LoadChild(row, model, "SamplerItem"))
            row->m_labelName.GetNode()->setString("Item " + std::to_string(index));
        cell->addChild(row);
        return cell;
    }
};

size_t AllocatedBytes()
{
#ifdef __SANITIZE_ADDRESS__
    return __sanitizer_get_current_allocated_bytes();
#else
    return mallinfo2().uordblks;
#endif
}

struct Dialogs : testing::Test
{
    Dialogs()
    {
        for (const char* sheet : {"InterfaceBig0_pkm", "InterfaceShapes"})
            loadFrames(sheet);
        DialogLoader::Instance().AddFontMapping("OfficinaSerifBlackITC Regular", "fonts/officinaserifblackitc.ttf");
        DialogLoader::Instance().AddFontMapping("Oz Handicraft Win95BT", "fonts/ozhandicraft win95bt.ttf");
    }
    // The scale is global and would carry over from the test that changes it to the next.
    ~Dialogs() override { utils::SetResolutionScale(1); }

    SamplerDialog* Open()
    {
        auto* dialog = SamplerDialog::create();
        // Not an ASSERT, which can't be used in a function that returns a value.
        EXPECT_TRUE(DialogLoader::Instance().Load(dialog, c_file, "SamplerDialog"));
        stage.scene().addChild(dialog);
        return dialog;
    }

    LogCapture log;
    Stage stage{{1366, 768}};
};

/// Opens nothing but what a small model places.
engine::RefPtr<RSX::Dialog> Build(const ModelBytes& bytes, const std::string& clip)
{
    RSX::Model model;
    EXPECT_TRUE(RSX::ModelLoaderRSA::FromRSAData(bytes.File(), &model));
    // No scene holds this dialog, so the counted pointer must, and the caller has to keep it.
    const engine::RefPtr<RSX::Dialog> dialog = engine::make<RSX::Dialog>();
    EXPECT_TRUE(DialogLoader::Instance().LoadFromModel(dialog.get(), model, clip));
    return dialog;
}
} // namespace

TEST_F(Dialogs, IsUsedByTouches)
{
    // Held here as well, because closing takes the window out of the scene and its parent is asked
    // for afterwards.
    const engine::RefPtr<SamplerDialog> dialog = Open();
    stage.step();
    stage.shot("opened");
    stage.tap(*dialog->m_buttonNext.GetNode());
    EXPECT_EQ(dialog->m_stateNodeLamp.GetNode()->GetState(), 1);
    const engine::Vec2 list = Stage::middleOf(*dialog->m_tableViewList.GetNode());
    stage.drag(list, list + engine::Vec2(0, 80));
    stage.shot("next lamp, list dragged");
    stage.tap(*dialog->m_buttonClose.GetNode());
    EXPECT_FALSE(dialog->parent());
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(Dialogs, GrowWithTheScreen)
{
    // Must be set before the window is opened, as the check below is on what loading made of it.
    utils::SetResolutionScale(540.0f / 768);
    engine::Director::instance().view().resize(960, 540);
    SamplerDialog* dialog = Open();
    stage.step();
    stage.shot("small screen");
    // The label grows by the inverse of the scale, 768 / 540 or about 1.42.
    EXPECT_FLOAT_EQ(dialog->m_labelHint.GetNode()->scaleX(), 768 / 540.0f);
}

TEST_F(Dialogs, LeaveNothingBehind)
{
    const auto openAndClose = [&](int times) {
        for (int i = 0; i < times; ++i)
        {
            Open()->Close();
            engine::ReleasePool::drain(); // without drawing: the graphics driver keeps memory of its own
        }
        return AllocatedBytes();
    };
    // The first twenty rounds fill whatever is loaded once and kept, so that it doesn't count as a
    // loss.
    const size_t before = openAndClose(20);
    // 20000 bytes over 1000 windows leave 20 for each, so even a small object lost per window
    // would show.
    EXPECT_NEAR(double(openAndClose(1000)), double(before), 20000);
}

TEST_F(Dialogs, LeaveOutWhatTheModelLacksAndWhatContainsItself)
{
    // The window places a missing node, itself, a good leaf, and a clip that contains itself through a state node.
    const Bytes window = ModelBytes::Nodes({99, 1, 2, 3});
    const auto dialog =
        Build(ModelBytes()
                  .Clip(1, "window", 1, window)
                  .Clip(2, "leaf", 0, {}, true)
                  .Clip(3, "states", 2, Bytes(ModelBytes::Nodes({3, 99})).Append(ModelBytes::Nodes({2})))
                  .Node(1, 1, 1, "m_self")
                  .Node(2, 2, 1, "m_leaf", 30, 20)
                  .Node(3, 3, 1, "m_stateRound"),
              "window");
    // The leaf and the state node remain; the missing node and the window within itself are left
    // out.
    EXPECT_EQ(dialog->childCount(), 2u);
    ASSERT_TRUE(dialog->GetMember("m_leaf"));
    EXPECT_EQ(dialog->GetMember("m_leaf")->GetNode()->position(), engine::Vec2(30, 70));
    // Once for the window and once for the first state of the state node, which lists 99 as well.
    EXPECT_EQ(log.Count("No node 99"), 2);
    // Once for the window and once for the state node's clip, each stopped at its first
    // repetition.
    EXPECT_EQ(log.Count("contains itself"), 2);
}

TEST_F(Dialogs, ChooseNodesByNameAndClip)
{
    const Bytes pictures = ModelBytes::Picture(0);
    // Nodes 12 to 15 all place the same clip, so only their names can make them a button, a touch
    // area, a state node or a plain node. Nodes 11 and 16 show the other half: there the clip
    // counts too.
    const auto dialog = Build(ModelBytes()
                                  .Frame(0, 40, 20, "white")
                                  .Clip(1, "dot", 1, pictures)
                                  .Clip(2, "face", 2, ModelBytes::Nodes({10}).Append(ModelBytes::Nodes({10})))
                                  .Clip(3, "point", 0, {}, true)
                                  .Clip(4, "window", 1, ModelBytes::Nodes({11, 12, 13, 14, 15, 16}))
                                  .Node(10, 1, 1, "m_dot")
                                  .Node(11, 1, 1, "m_picture")
                                  .Node(12, 2, 1, "m_button_OnOk")
                                  .Node(13, 2, 1, "m_touch_Area")
                                  .Node(14, 2, 1, "m_state_loopStars")
                                  .Node(15, 2, 1, "m_face")
                                  .Node(16, 3, 1, "m_stateMark"),
                              "window");
    // Gives null for an unknown name as well as for a member without a node, so the casts below
    // simply fail.
    const auto get = [&dialog](const char* name) {
        const CCBMemberBase* member = dialog->GetMember(name);
        return member ? member->GetNode() : nullptr;
    };
    EXPECT_TRUE(dynamic_cast<engine::Sprite*>(get("m_picture")));
    const auto* button = dynamic_cast<engine::ControlButton*>(get("m_button_OnOk"));
    ASSERT_TRUE(button && button->currentTitle());
    EXPECT_EQ(button->currentTitle()->childCount(), 1u);
    EXPECT_EQ(button->contentSize(), engine::Size(100, 50));
    const auto* area = dynamic_cast<engine::ControlButton*>(get("m_touch_Area"));
    // A touch area is a button too, but one that doesn't grow under the finger.
    EXPECT_TRUE(area && !area->zoomsOnTouchDown());

    auto* stars = dynamic_cast<RSX::StateNode*>(get("m_state_loopStars"));
    ASSERT_TRUE(stars);
    // One state for each of the two frames of the clip.
    EXPECT_EQ(stars->GetStateCount(), 2);
    stage.scene().addChild(dialog.get());
    EXPECT_TRUE(stars->IsPlaying());
    // The clip has two frames with one node each, yet a plain node shows only one of them.
    EXPECT_EQ(get("m_face")->childCount(), 1u);
    EXPECT_EQ(get("m_stateMark")->childCount(), 0u);
    // The name alone doesn't make a state node: this clip is a mere point without frames.
    EXPECT_FALSE(dynamic_cast<RSX::StateNode*>(get("m_stateMark")));
    EXPECT_EQ(log.Count("ASSERT"), 0);
}

TEST_F(Dialogs, PlayTheirOwnClipsWhenShown)
{
    struct Lamp : RSX::Dialog
    {
        // Both nodes place the same clip and have no telling prefix, so the declared types decide
        // what is made of them.
        CCBMember<RSX::StateNodeRSXLoopedAnim> m_anim{&m_members, "m_anim"};
        CCBMember<engine::ScrollView> m_scroll{&m_members, "m_scroll"};
    };
    RSX::Model model;
    ASSERT_TRUE(RSX::ModelLoaderRSA::FromRSAData(ModelBytes()
                                                     .Frame(0, 40, 20, "white")
                                                     .Clip(1, "blink", 1, ModelBytes::Picture(0))
                                                     .Clip(2, "window", 1, ModelBytes::Nodes({1, 2}))
                                                     .Node(1, 1, 1, "m_anim")
                                                     .Node(2, 1, 1, "m_scroll")
                                                     .File(),
                                                 &model));
    auto* lamp = engine::make<Lamp>();
    ASSERT_TRUE(DialogLoader::Instance().LoadFromModel(lamp, model, "window"));
    stage.scene().addChild(lamp);
    RSX::StateNodeRSXLoopedAnim* anim = lamp->m_anim.GetNode();
    // It starts hidden; showing it sets the clip going and hiding it stops the player, without any
    // call to play or stop.
    EXPECT_FALSE(anim->isVisible());
    anim->setVisible(true);
    stage.step(10);
    EXPECT_TRUE(anim->IsPlayingAnimation());
    anim->setVisible(false);
    EXPECT_EQ(anim->GetState(), RSX::Player::Stopped);
    EXPECT_EQ(lamp->m_scroll.GetNode()->viewSize(), engine::Size(100, 50));
}
