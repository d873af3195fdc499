#pragma once

#include "common/ccb/CCBDialog.h"

#include <set>

/// The settings: sound, accounts, language, refilling the army, and the ways to another name and to the support.
class Settings2Dialog final : public CCBDialog
{
public:
    /// Null when there is no layout for it.
    static Settings2Dialog* Create();
    /// The language that comes after `current` when the player presses the button. The same when no other is offered.
    static std::string NextLanguage(const std::set<std::string>& languages, const std::string& current);

private:
    CCB_BUTTON(OnMusic);
    CCB_BUTTON(OnEffects);
    CCB_BUTTON(OnGoogle);
    CCB_BUTTON(OnFacebook);
    CCB_BUTTON(OnLanguage);
    CCB_BUTTON(OnAutoreplenish);
    CCB_BUTTON(OnRename);
    CCB_BUTTON(OnSupport);

    void OnLoaded() override;
    void OnStarted() override;
    void OnAdded() override;
    void OnCloseInternal() override;
    void OnRemoved() override;

    void UpdateLabels();
    void UpdateSwitches();
    void UpdateGoogleButton();
    void UpdateFacebookButton();
    void OnSupportReady();

    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelMusic);
    CCB_MEMBER(engine::ControlButton, m_buttonMusic);
    CCB_MEMBER(engine::Label, m_labelButtonMusic);
    CCB_MEMBER(engine::Label, m_labelEffects);
    CCB_MEMBER(engine::ControlButton, m_buttonEffects);
    CCB_MEMBER(engine::Label, m_labelButtonEffects);
    CCB_MEMBER(engine::Label, m_labelGoogle);
    CCB_MEMBER(engine::ControlButton, m_buttonGoogle);
    CCB_MEMBER(engine::Node, m_nodeGoogleButChild);
    CCB_MEMBER(engine::Label, m_labelButtonGoogle);
    CCB_MEMBER(engine::Label, m_labelFacebook);
    CCB_MEMBER(engine::ControlButton, m_buttonFacebook);
    CCB_MEMBER(engine::Node, m_nodeFacebookButChild);
    CCB_MEMBER(engine::Label, m_labelButtonFacebook);
    CCB_MEMBER(engine::Label, m_labelLanguage);
    CCB_MEMBER(engine::Label, m_labelButtonLanguage);
    CCB_MEMBER(engine::Node, m_nodeAutoreplenish);
    CCB_MEMBER(engine::Label, m_labelAutoreplenish);
    CCB_MEMBER(engine::ControlButton, m_buttonAutoreplenish);
    CCB_MEMBER(engine::Label, m_labelButtonAutoreplenish);
    CCB_MEMBER(engine::Label, m_labelRename);
    CCB_MEMBER(engine::ControlButton, m_buttonSupport);
    CCB_MEMBER(engine::Label, m_labelSupport);
    CCB_MEMBER(engine::Label, m_labelVersion);

    ScopedConnection m_signInConnection;
    ScopedConnection m_socialConnection;
    ScopedConnection m_supportConnection; // while the support page waits for its parameters
};
