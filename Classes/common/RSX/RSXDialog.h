#pragma once

#include "common/RSX/RSXIDialog.h"
#include "common/ccb/CCBMember.h"
#include "common/utils/Signals.h"

namespace RSX
{
/// A plain layer that is built from a model.
class Dialog : public engine::Layer, public IDialog
{
public:
    /// Takes the dialog off its parent; it lives on to the end of the frame.
    void Close();
    Connectable<Dialog*>& GetCloseSignal() { return m_closeSignal; }

    CCBMemberBase* GetMember(const std::string& name) const override { return m_members.GetMemberByName(name); }
    bool AssignMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node) override;
    engine::Control::Action ResolveControlSelector(engine::Ref*, const std::string&) override { return {}; }
    engine::Node* GetDialog() override { return this; }
    void OnDialogLoaded(IDialogLoader* loader, const Model* model) override;

protected:
    virtual void OnCloseInternal() {}
    /// All members are there.
    virtual void OnLoaded(IDialogLoader*, const Model*) {}

    CCBMemberHolder m_members;

private:
    Signal<Dialog*> m_closeSignal;
};
} // namespace RSX
