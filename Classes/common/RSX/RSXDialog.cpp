/*
 * Binds loaded nodes to the dialog's members and closes the dialog in such an order that it is
 * still alive when the close signal is called.
 */
#include "common/RSX/RSXDialog.h"

#include "common/utils/Assert.h"
#include "engine/render/TextureCache.h"

namespace RSX
{
bool Dialog::AssignMemberVariable(engine::Ref* target, const std::string& name, engine::Node* node)
{
    return m_members.InitVariable(target, this, name, node);
}

void Dialog::OnDialogLoaded(IDialogLoader* loader, const Model* model)
{
    QX_ASSERT(m_members.IsAllInit(), "Not all CCB member are init!");
    engine::TextureCache::instance().removeUnused();
    OnLoaded(loader, model);
}

void Dialog::Close()
{
    const engine::RefPtr<Dialog> kept(this);
    OnCloseInternal();
    if (parent())
    {
        // The pool's reference outlasts `kept`, so callers further up may still use the dialog.
        if (!inReleasePool())
        {
            retain();
            autorelease();
        }
        removeFromParent();
    }
    m_closeSignal.Call(this);
}
} // namespace RSX
