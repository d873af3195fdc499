#pragma once

#include "common/ccb/CCBElement.h"
#include "common/utils/Json.h"

/// Ways to invite friends by a text: a panel that stands in other layouts. The game data says which are offered.
class UniqueLinkDialog final : public CCBLayer
{
public:
    static void OnGotLib(const JsonValue& root);
    /// Whether the player can invite friends by a text. False where his network isn't Facebook.
    static bool IsEnabled();

protected:
    void OnAdded() override;
    bool onTouchBegan(engine::Touch* touch, engine::Event* event) override;
    void onTouchEnded(engine::Touch* touch, engine::Event* event) override;

private:
    CCB_MEMBER(engine::Node, m_nodeWhatsapp);
    CCB_MEMBER(engine::Label, m_labelWhatsapp);
    CCB_MEMBER(engine::Node, m_nodeCopyUrl); // offered nowhere
    CCB_MEMBER(engine::Label, m_labelCopyUrl);
    CCB_MEMBER(engine::Node, m_nodeShare);
    CCB_MEMBER(engine::Label, m_labelShare);
};
