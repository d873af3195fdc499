/*
 * Runs the settings window. The sound and army switches change the value where it is stored and
 * are then redrawn from there, so the dialog keeps no copy that could go stale. The account
 * buttons work in two steps: a press locks the button and starts signing in or out, and the
 * signals connected in OnAdded redraw it when the state changes. The support page opens at once or
 * as soon as its parameters arrive. OnAdded pauses the tutorial and OnCloseInternal resumes it, so
 * the two have to stay paired.
 */
#include "dialogs/vorlaith/system/Settings2Dialog.h"

#include "account/GdprManager.h"
#include "account/SignInService.h"
#include "account/SocialNetwork.h"
#include "common/utils/Assert.h"
#include "common/utils/Find.h"
#include "common/utils/Logger.h"
#include "common/utils/scene/LabelUtils.h"
#include "common/utils/scene/NodeUtils.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/system/ChangeNameDialog.h"
#include "game_logic/Tutor/TutorialProgress.h"
#include "game_logic/army/ArmyManager.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/gamelib/army/ArmyLib.h"
#include "network/CredentialsManager.h"
#include "platform/DeviceInfoManager.h"
#include "platform/PlatformUtils.h"
#include "utils/Settings.h"
#include "utils/StatManager.h"

using namespace engine;
using PlatformUtils::Platform;

namespace
{
constexpr const char* c_log = "Settings2Dialog";
constexpr const char* c_hiddenLanguage = "zx"; // for developers

// The single test for on and off, used for the switches and the statistics alike. A volume of
// exactly 0.1 still counts as off.
bool IsOn(float volume)
{
    return volume > 0.1f;
}

/// Green when on, red when off, and grey while it can't be pressed.
void ShowSwitch(const CCBMember<ControlButton>& button, const CCBMember<Label>& label, bool isOn, const char* onKey,
                const char* offKey)
{
    UpdateLabel(label, tr(isOn ? onKey : offKey));
    // One picture for all three states, so the button keeps its colour while it is pressed. The
    // grey one appears only through setEnabled(false).
    for (const uint32_t state : {ControlState::Normal, ControlState::Highlighted, ControlState::Selected})
        button->setBackgroundSpriteForState(
            NineSlice::createWithFrameName(isOn ? "settings/button_green.png" : "settings/button_red.png"), state);
    button->setBackgroundSpriteForState(NineSlice::createWithFrameName("settings/button_grey.png"),
                                        ControlState::Disabled);
}

/// Accounts are for those who have agreed to the privacy policy.
void ShowAccount(const CCBMember<ControlButton>& button, const CCBMember<Label>& label, bool isSignedIn)
{
    // Besides checking the consent, this lifts the lock that OnGoogle and OnFacebook put on their
    // buttons.
    button->setEnabled(Sl::Get<GdprManager>()->GetConsent());
    ShowSwitch(button, label, isSignedIn, "M_CONNECTED", "M_DISCONNECTED");
}

void SendSwitch(const char* name, float volume)
{
    gc()->GetStatManager()->Event("set", {{name, IsOn(volume) ? "on" : "off"}});
}
} // namespace

CCB_CLASS(Settings2Dialog);

Settings2Dialog* Settings2Dialog::Create()
{
    return Dialogs().Create<Settings2Dialog>("settings_dialog_android_2.ccbi");
}

void Settings2Dialog::OnLoaded()
{
    // The row for refilling stays hidden until the player meets the requirement from the army
    // table.
    m_nodeAutoreplenish->setVisible(ArmyTable().GetAutoReplenishRequirement().MeetsRequirements());
    const std::string version = utils::FindOrDefault(DeviceInfoManager::Instance().GetSystemInfo(), "package.version");
    m_labelVersion->setString(version.empty() ? "" : "v" + version);
    UpdateLabels();
    // Requested as soon as the window loads, to spare the player the wait in OnSupport.
    if (GdprManager* gdpr = Sl::Get<GdprManager>(); !gdpr->HaveSupportParams())
        gdpr->RequestSupportParams();
}

void Settings2Dialog::OnStarted()
{
    Reparent(m_nodeFacebookButChild, m_buttonFacebook);
    Reparent(m_nodeGoogleButChild, m_buttonGoogle);
}

void Settings2Dialog::OnAdded()
{
    tutor::Pause();
    // The signal's argument is ignored, since UpdateFacebookButton reads the login state itself.
    m_socialConnection =
        SocialNetwork::Instance()->GetSessionSignal().Connect([this](bool) { UpdateFacebookButton(); });
    // Without a sign-in service there is nothing to connect: the button reads as disconnected and
    // OnGoogle returns at once.
    if (SignInService* google = SignInService::GetInstance())
        m_signInConnection = google->GetSignInSignal().Connect([this] { UpdateGoogleButton(); });
}

void Settings2Dialog::OnCloseInternal()
{
    tutor::Resume();
}

// Undoes the connections of OnAdded, whose slots hold a plain `this`.
void Settings2Dialog::OnRemoved()
{
    m_socialConnection.Disconnect();
    m_signInConnection.Disconnect();
}

// Sets every translated text anew, so it serves both the first display and a change of language.
void Settings2Dialog::UpdateLabels()
{
    m_labelTitle->setString(tr("M_SETTINGS_TITLE"));
    m_labelMusic->setString(tr("M_SETTINGS_MUSIC"));
    m_labelEffects->setString(tr("M_SETTINGS_EFFECTS"));
    m_labelGoogle->setString(tr("M_SETTINGS_GOOGLE"));
    m_labelFacebook->setString(tr("M_FACEBOOK"));
    m_labelLanguage->setString(tr("M_SETTINGS_LANG"));
    m_labelAutoreplenish->setString(tr("T_AUTOREPLENISH_SETTINGS"));
    UpdateLabel(m_labelButtonLanguage, tr("M_LANG"));
    UpdateLabel(m_labelRename, tr("M_RENAME"));
    UpdateLabel(m_labelSupport, tr("M_SUPPORT"));
    UpdateSwitches();
    UpdateGoogleButton();
    UpdateFacebookButton();
}

void Settings2Dialog::UpdateSwitches()
{
    ShowSwitch(m_buttonMusic, m_labelButtonMusic, IsOn(Settings::GetMusicVolume()), "M_ON", "M_OFF");
    ShowSwitch(m_buttonEffects, m_labelButtonEffects, IsOn(Settings::GetSoundVolume()), "M_ON", "M_OFF");
    ShowSwitch(m_buttonAutoreplenish, m_labelButtonAutoreplenish, Armies().GetAutoReplenish(), "T_AUTO_BTN",
               "T_MANUAL_BTN");
}

void Settings2Dialog::UpdateGoogleButton()
{
    const SignInService* google = SignInService::GetInstance();
    const bool isSignedIn = google && google->IsSignedIn();
    LoggerDoLog(ILogger::Debug, c_log, "google signed %s", isSignedIn ? "in" : "out");
    ShowAccount(m_buttonGoogle, m_labelButtonGoogle, isSignedIn);
}

void Settings2Dialog::UpdateFacebookButton()
{
    ShowAccount(m_buttonFacebook, m_labelButtonFacebook, SocialNetwork::Instance()->IsLoggedIn());
}

void Settings2Dialog::OnMusic()
{
    Settings::ToggleMusic();
    // Sent after the toggle, so the event carries the new state.
    SendSwitch("music", Settings::GetMusicVolume());
    UpdateSwitches();
}

void Settings2Dialog::OnEffects()
{
    Settings::Instance()->ToggleSound();
    SendSwitch("sound", Settings::GetSoundVolume());
    UpdateSwitches();
}

void Settings2Dialog::OnGoogle()
{
    SignInService* google = SignInService::GetInstance();
    if (!google)
        return;
    m_buttonGoogle->setEnabled(false); // until it has answered
    if (google->IsSignedIn())
        google->Signout();
    else
        google->ManualSignIn();
}

void Settings2Dialog::OnFacebook()
{
    m_buttonFacebook->setEnabled(false); // until it has answered
    if (SocialNetwork* network = SocialNetwork::Instance(); network->IsLoggedIn())
        network->Logout();
    else
        network->Login();
}

// Goes through the languages in the sorted order of the set and starts over after the last. With
// "de", "en" and "ru", "en" leads to "ru" and "ru" to "de". A language that isn't in the set leads
// to the first one offered.
std::string Settings2Dialog::NextLanguage(const std::set<std::string>& languages, const std::string& current)
{
    std::set<std::string> offered = languages;
    offered.erase(c_hiddenLanguage);
    if (offered.empty())
        return current;
    // The test looks in the full set, so a developer on the hidden language also moves on from its
    // place in the order: with "de", "en" and "ru" offered, nothing comes after "zx" and the next
    // is "de".
    const auto next = languages.contains(current) ? offered.upper_bound(current) : offered.begin();
    return next == offered.end() ? *offered.begin() : *next;
}

void Settings2Dialog::OnLanguage()
{
    const Localization& texts = *gc()->GetLocalization();
    // An unsupported language is reported but doesn't stop the change; NextLanguage then picks the
    // first one offered.
    if (!QX_ASSERT(texts.IsLanguageSupported(texts.GetCurrentLanguage()), "langIt != languages.end()"))
        LoggerDoLog(ILogger::Error, c_log, "Language \"%s\" is not", texts.GetCurrentLanguage().c_str());
    const std::string language = NextLanguage(texts.GetLanguages(), texts.GetCurrentLanguage());
    LoggerDoLog(ILogger::Debug, c_log, "Select \"%s\" language", language.c_str());
    gc()->SetLanguage(language);
    // OnSupportReady reads the language from Settings, so it has to be set here too. UpdateLabels
    // comes last because it fetches the texts again.
    Settings::SetLanguage(language);
    UpdateLabels();
}

void Settings2Dialog::OnAutoreplenish()
{
    using Status = ArmyManager::Status;
    ArmyManager& armies = Armies();
    const Status status = armies.SetAutoReplenish(!armies.GetAutoReplenish());
    // A lack of resources brings a notification and leaves the switch as it was drawn. NothingToDo
    // counts as success, like Ok; any other status trips the assertion.
    if (status == Status::NoResources)
        gc()->AddNotification(tr("T_ERROR_NOT_ENOUGH_RESOURCES"));
    else if (QX_ASSERT(status == Status::Ok || status == Status::NothingToDo, "unknown state"))
        UpdateSwitches();
}

void Settings2Dialog::OnRename()
{
    ChangeNameDialog::Show();
}

void Settings2Dialog::OnSupport()
{
    gc()->GetStatManager()->Event("supportWindow.show", {{"why", "user"}});
    GdprManager& gdpr = *Sl::Get<GdprManager>();
    if (gdpr.HaveSupportParams())
        return OnSupportReady();
    // Hidden while the parameters are on their way, so the player can't press again and wait
    // twice.
    m_buttonSupport->setVisible(false);
    m_supportConnection = gdpr.GetSupportParamsSignal().Connect([this] { OnSupportReady(); });
}

// Called straight from OnSupport or by the signal. Disconnecting makes one press open the page
// once, even if the signal fires again later.
void Settings2Dialog::OnSupportReady()
{
    m_buttonSupport->setVisible(true);
    m_supportConnection.Disconnect();
    // The support page is asked for in two languages only: "ru" stays "ru", and anything else,
    // such as "de", becomes "en".
    const char* language = Settings::GetLanguage() == "ru" ? "ru" : "en";
    Platform::Instance()->OpenUrl(Platform::GetSupportUrl(CredentialsManager::Instance()->GetUserId(), language) +
                                  Sl::Get<GdprManager>()->GetSuportParams());
}
