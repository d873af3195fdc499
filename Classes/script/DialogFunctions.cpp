/*
 * Gives window scripts their functions for changing labels, buttons, animations and stored
 * numbers, and gives text expressions a smaller set; both lists start with the common functions. A
 * window script passes its window's id first, and OnDialog and OnNode resolve that id, and a
 * node's name, before the action runs. Only the window on top can be reached this way. When the
 * window or node isn't found, the action is skipped without an error.
 */
#include "Crusade/CrusadeManager.h"
#include "common/RSX/RSXStateNode.h"
#include "common/engine_extras/SFLILoader.h"
#include "common/utils/SoundHelper.h"
#include "common/utils/label/BLLabel.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/ShaderUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "engine/text/Label.h"
#include "engine/ui/ControlButton.h"
#include "game_logic/perks/GuiActionKinds.h"
#include "script/ScriptCallbacks.h"
#include "script/ScriptHandlers.h"
#include "script/ScriptState.h"
#include "utils/Localization.h"

using engine::Node;
using RSX::StateNode;

namespace
{
using Args = const ScriptArguments&;

/// The window on top when it has this id, else null.
CCBLayer* FindDialog(int64_t id)
{
    // Windows below the top one aren't searched. If a script passes 7 while window 9 is on top,
    // the result is null and its call does nothing, even though window 7 may still be open.
    CCBLayer* dialog = Dialogs().GetCurrentDialog();
    return dialog && dialog->GetElementId() == id ? dialog : nullptr;
}

/// The member, else the child, that the second argument names in the window that the first one does.
template <class T>
T* GetNode(Args args)
{
    const CCBLayer* dialog = FindDialog(args.Int64(1));
    const std::string name = args.Text(2);
    if (!dialog || name.empty())
        return nullptr;
    // Members take precedence over children. A member of the wrong kind ends the search with null:
    // a child of the same name isn't tried then. The cast also passes a null child on as null.
    Node* member = dialog->GetElement(name);
    return dynamic_cast<T*>(member ? member : dialog->childByName(name));
}

/// A function whose first argument is the id of the window on top.
ScriptFunction OnDialog(const char* name, int needed, void (*act)(CCBLayer&, Args))
{
    // The action is a plain function pointer, so only lambdas without captures fit. It may rely on
    // the window being there, since it runs only after the lookup succeeds.
    return {name, needed, [act](Args args) {
                if (CCBLayer* dialog = FindDialog(args.Int64(1)))
                    act(*dialog, args);
            }};
}

/// One that names a node of that kind next.
template <class T>
ScriptFunction OnNode(const char* name, int needed, void (*act)(T&, Args))
{
    // The action gets the full argument list, not the rest of it: 1 and 2 are still the window and
    // the node, and its own values start at 3.
    return {name, needed, [act](Args args) {
                if (T* node = GetNode<T>(args))
                    act(*node, args);
            }};
}

/// The third argument is the text, or its key. A fourth other than 1 leaves a plain label without outline.
void SetLabelText(Node& node, Args args, bool translate)
{
    // Without a text in third place the label keeps what it shows.
    if (!args.IsText(3))
        return;
    const std::string text = translate ? std::string(tr(args.Text(3))) : args.Text(3);
    LabelConfig look;
    // The count is tested first, so a fourth argument is read only when there is one.
    look.outline = args.Count() < 4 || args.Int64(4) == 1;
    // The two label classes are set in different ways, and the outline choice reaches only the
    // plain one. A node that is neither is left alone.
    if (auto* plain = dynamic_cast<engine::Label*>(&node))
        UpdateLabel(plain, text, look);
    else if (auto* rich = dynamic_cast<label::BLLabel*>(&node))
        rich->SetText(text);
}

int GetNodeState(Args args)
{
    // A missing node gives 0, the same as a node that is in state 0.
    const StateNode* node = GetNode<StateNode>(args);
    return node ? node->GetState() : 0;
}

void ConnectToEndAnimation(CCBLayer& dialog, Args args)
{
    // The signal comes from the node, but the handler is created on the window, which is why this
    // goes through OnDialog and then looks the node up itself.
    if (StateNode* node = GetNode<StateNode>(args))
        ScriptConnectionHandler::CreateWithSignal(&dialog, node->GetAnimationEndedConnection(), args.Text(3),
                                                  args.Text(4));
}

void LoadAtlas(Args args, const char* ending)
{
    // The ending is added here, so scripts pass a bare name: "shop" loads "shop_pkm.sfli" or
    // "shop.png", depending on the caller. An empty name is skipped, as it would ask for a file
    // named by the ending alone.
    if (const std::string name = args.Text(1); !name.empty())
        SFLI::FrameLoader::Instance().LoadFile(name + ending);
}

int64_t GetInt(CCBLayer* dialog, Args args, int namePlace)
{
    // The name's place differs by caller: 1 when the window is implied, 2 when its id comes first.
    // Without a window or a textual name the result is 0.
    return dialog && args.IsText(namePlace) ? ScriptContextHandler::GetContext(dialog)->GetInt(args.Text(namePlace))
                                            : 0;
}

void SetContextInt(CCBLayer& dialog, Args args)
{
    // Stores into the same context that GetInt reads for this window, under the name in place 2.
    if (args.IsText(2))
        ScriptContextHandler::GetContext(&dialog)->SetInt(args.Text(2), args.Int64(3));
}

std::vector<ScriptFunction> WithCommon(std::initializer_list<ScriptFunction> own)
{
    // CommonFunctions returns a new vector each time, so adding to it here doesn't leak one
    // state's functions into the other.
    std::vector<ScriptFunction> functions = ScriptCallbacks::CommonFunctions();
    functions.insert(functions.end(), own);
    return functions;
}
} // namespace

std::shared_ptr<ScriptContext> ScriptCallbacks::GetContext(int64_t dialogId)
{
    // An id that isn't on top is handed on as a null window.
    return ScriptContextHandler::GetContext(FindDialog(dialogId));
}

std::vector<ScriptFunction> ScriptCallbacks::LocaleFunctions()
{
    // An expression in a text has no window id to pass, so the window on top at the moment of
    // evaluation is used, and the name moves to place 1.
    return WithCommon(
        {{"GetCurrentContextInt", 1, [](Args args) { return GetInt(Dialogs().GetCurrentDialog(), args, 1); }}});
}

std::vector<ScriptFunction> ScriptCallbacks::DialogFunctions()
{
    return WithCommon({
        OnDialog("SetButtonCallback", 3,
                 [](CCBLayer& dialog, Args args) { ScriptButtonHandler::Create(&dialog, args.Text(2), args.Text(3)); }),
        OnNode<Node>("SetLabelLocale", 3, [](Node& node, Args args) { SetLabelText(node, args, true); }),
        OnNode<Node>("SetLabel", 3, [](Node& node, Args args) { SetLabelText(node, args, false); }),
        OnDialog("FillBackground", 2,
                 [](CCBLayer& dialog, Args args) {
                     // Unlike the OnNode entries, this looks among the members only, so a mere
                     // child's name has no effect.
                     if (Node* member = dialog.GetElement(args.Text(2)))
                         dialog.FillBackgound(member);
                 }),
        {"GetNodeState", 2, GetNodeState},
        OnNode<StateNode>("SetNodeState", 3, [](StateNode& node, Args args) { node.SetState(args.Int(3)); }),
        OnNode<StateNode>(
            "PlayStateNode", 5,
            [](StateNode& node, Args args) { node.Play(args.Int(3), args.Int(4), args.Int64(5) == 1, 30); }),
        OnDialog("CloseDialog", 1, [](CCBLayer& dialog, Args) { dialog.Close(); }),
        {"Schedule", 0, [](Args) {}},
        OnDialog("Connect", 3,
                 [](CCBLayer& dialog, Args args) {
                     ScriptConnectionHandler::Create(&dialog, args.Text(2), args.Text(3), args.Text(4));
                 }),
        OnNode<ScriptConnectionHandler>("Disconnect", 2,
                                        [](ScriptConnectionHandler& node, Args) { node.Disconnect(); }),
        OnDialog("ConnectToEndAnimation", 3, ConnectToEndAnimation),
        {"LoadAtlas", 1, [](Args args) { LoadAtlas(args, "_pkm.sfli"); }},
        {"LoadAtlasPng", 1, [](Args args) { LoadAtlas(args, ".png"); }},
        {"PlayClickSound", 0, [](Args) { utils::sound::PlayClickSound(); }},
        {"PlayOpenSound", 0, [](Args) { utils::sound::PlayOpenSound(); }},
        {"PlayCloseSound", 0, [](Args) { utils::sound::PlayCloseSound(); }},
        OnNode<engine::ControlButton>("DisableButton", 2,
                                      [](engine::ControlButton& node, Args) { node.setEnabled(false); }),
        OnNode<Node>("RenderGrey", 2, [](Node& node, Args) { renderGrey(&node, true); }),
        {"GetContextInt", 2, [](Args args) { return GetInt(FindDialog(args.Int64(1)), args, 2); }},
        OnDialog("SetContextInt", 3, SetContextInt),
        {"ShopAction", 0, [](Args args) { ShopAction(args.Int(1), args.Int(2)).DoAction(); }},
        {"CrusadeFarmDailyQuest", 0, [](Args) { Voyage().FarmDailyQuest(); }},
    });
}
