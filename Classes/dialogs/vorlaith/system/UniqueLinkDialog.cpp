/*
 * Offers buttons that send an invitation text by WhatsApp or by the general sharing of the
 * platform. A connection made at program start passes the loaded game data to OnGotLib, which
 * fills s_options, shared by all panels. OnAdded shows the buttons by these options, and a touch
 * that ends on a visible one records a statistic and sends the translated texts. A panel reads the
 * switches when it is added, so data that comes later doesn't change the buttons it shows.
 */
#include "dialogs/vorlaith/system/UniqueLinkDialog.h"

#include "account/SocialNetwork.h"
#include "common/ccb/CCBClass.h"
#include "common/ccb/Layout.h"
#include "common/utils/JsonHelper.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/NodeUtils.h"
#include "game_logic/controller/GameController.h"
#include "platform/Sharing.h"
#include "utils/EventBus.h"
#include "utils/Localization.h"
#include "utils/StatManager.h"

using namespace engine;

CCB_CLASS(UniqueLinkDialog);

namespace
{
// These must match the tags of the buttons in the layout, as onTouchEnded tells the buttons apart
// by nothing else.
enum Tag
{
    Whatsapp = 3,
    Share = 5
};

/// The texts are keys of the locale.
struct Options
{
    bool isEnabled = false;
    bool hasWhatsapp = false;
    std::string whatsappMessage;
    bool hasShare = false;
    std::string shareTitle;
    std::string shareSubject;
    std::string shareMessage;
} s_options;

// Stands below s_options on purpose: it is then made later and destroyed earlier, so the signal
// can't reach options that don't exist.
const ScopedConnection s_libConnection = EventBus::Instance()->m_libLoaded.Connect(&UniqueLinkDialog::OnGotLib);
} // namespace

void UniqueLinkDialog::OnGotLib(const JsonValue& root)
{
    const JsonValue* options = JsonHelper::TryGetValue(JsonHelper::GetValue(root, "rule"), "uniqueLinkOptions");
    // Data without this section leaves the former options in force.
    if (!options)
        return;
    const auto isOn = [&](const char* name) { return JsonHelper::ReadBool(JsonHelper::GetValue(*options, name)); };
    s_options.isEnabled = isOn("enabled");
    s_options.hasWhatsapp = isOn("whatsappEnabled");
    s_options.hasShare = isOn("shareIntentEnabled");
    JsonHelper::ReadString(*options, "whatsappMessage", s_options.whatsappMessage);
    JsonHelper::ReadString(*options, "shareIntentTitle", s_options.shareTitle);
    JsonHelper::ReadString(*options, "shareIntentSubject", s_options.shareSubject);
    JsonHelper::ReadString(*options, "shareIntentMessage", s_options.shareMessage);
    LoggerDoLog(ILogger::Debug, "UniqueLinks", "Unique links %sabled", s_options.isEnabled ? "en" : "dis");
}

bool UniqueLinkDialog::IsEnabled()
{
    return s_options.isEnabled && SocialNetwork::Instance()->IsFacebook();
}

void UniqueLinkDialog::OnAdded()
{
    m_labelWhatsapp->setString(tr("T_WHATSAPP"));
    m_labelShare->setString(tr("T_SHARE_INTENT"));
    m_nodeWhatsapp->setVisible(s_options.hasWhatsapp &&
                               Sharing::Instance().CanOpenWhatsappWithText(s_options.whatsappMessage));
    m_nodeCopyUrl->setVisible(false);
    m_nodeShare->setVisible(s_options.hasShare);
    Layout::LinearLayoutChildrenInParentArea(this, 12, true);
    AddTargetedDelegate(this);
}

bool UniqueLinkDialog::onTouchBegan(Touch* touch, Event*)
{
    // The panel stands in other layouts, so it may be hidden through a parent while its own flag
    // still says visible.
    return IsVisibleRecursive(this) && IsTouched(this, touch);
}

void UniqueLinkDialog::onTouchEnded(Touch* touch, Event*)
{
    for (const auto& child : children())
    {
        // A way that isn't offered is hidden, not removed, so its button is still among the
        // children and must be passed over.
        if (!child->isVisible() || !IsTouched(child.get(), touch))
            continue;
        if (child->tag() == Whatsapp)
        {
            gc()->GetStatManager()->Event("unique.link.whatsapp");
            Sharing::Instance().OpenWhatsappWithText(tr(s_options.whatsappMessage));
        }
        else if (child->tag() == Share)
        {
            gc()->GetStatManager()->Event("unique.link.share");
            Sharing::Instance().Share(tr(s_options.shareTitle), tr(s_options.shareSubject), tr(s_options.shareMessage));
        }
    }
}
