#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/shop/ShopTabs.h"
#include "engine/ui/ScrollView.h"
#include "game_logic/economy/Gift.h"
#include "utils/StatManager.h"

/// A card in a tab of the shop: a name, a picture and a price, and a description on its back. What is bought leaves
/// the shop and flies to where it belongs.
class ShopDialogTabElement : public CCBNode, public engine::ScrollItem
{
public:
    /// The id of the building type, the pack or the shield on the card.
    int GetTypeId() const { return m_typeId; }
    float GetOffset() const { return positionX(); }
    bool IsAvailable() const { return m_available; }
    virtual bool IsFree() const { return false; }
    virtual bool IsBuilder() const { return false; }

    /// Turns the card over. Does nothing while it is moving.
    void Switch();
    /// Fired when the card's special offer is over: a plain card has to take its place.
    Connectable<>& GetActionCanceledSignal() { return m_actionCanceled; }
    /// Fired when the info button turns the card over.
    Connectable<>& GetInfoConnection() { return m_info; }

    bool isTouchInsideControl(engine::Touch* touch) override;
    void onClick(engine::Touch* touch) override;

protected:
    explicit ShopDialogTabElement(float halfFlipTime = 0.3f) : m_halfFlipTime(halfFlipTime) {}

    virtual ShopTab GetTab() const = 0;
    /// Called by a tap on the front of the card.
    virtual void OnTap() = 0;

    void Report(const char* action, StatManager::Parameters parameters = {}) const;
    void ShowArt(const std::string& picture);
    void ShowPrice(const ResourceMap& price, const ResourceMap* available = nullptr);
    /// Changes the look of the whole card but the info button.
    void SetGrey(bool grey);

    /// Swells for a moment, and calls the function in the next frame.
    void PressThen(std::function<void()> next);
    /// Asks for a purchase with premium currency, and reports a refusal. False when the question can't be put.
    bool Confirm(const std::string& message, const CostPair& price, const StatManager::Parameters& lot,
                 std::function<void()> accept, std::function<void()> decline = {});

    /// Moves over to another parent, without moving on the screen.
    void LeaveShop(engine::Node& newParent, int z);
    /// The start of every flight: the card swells, and fades but for its picture.
    engine::Action* TakeOff();
    /// Moves the card until its `point` lies on `target`, in the parent's space. `scale`: that of the card at the end.
    void FlyTo(const engine::Vec2& target, const engine::Vec2& point, float scale);
    /// Closes the shop, and lets the card fly into the node of that name on the home screen. Does nothing on other
    /// screens.
    void FlyToHud(const std::string& nodeName, float scale);

    CCB_MEMBER(engine::Label, m_labelName);
    CCB_MEMBER(engine::Label, m_labelInfo);
    CCB_MEMBER(engine::Node, m_nodeArtHolder);
    CCB_MEMBER(engine::Node, m_nodePriceHolder);
    CCB_MEMBER(engine::Node, m_nodeObverse);
    CCB_MEMBER(engine::Node, m_nodeReverse);
    CCB_MEMBER(engine::Node, m_nodeInfo);
    CCB_MEMBER(engine::Node, m_spriteBack);
    CCB_MEMBER(engine::ControlButton, m_buttonInfo);

    int m_typeId = -1;
    bool m_available = false;
    bool m_busy = false; // turning, or on its way out
    bool m_infoShown = false;
    SafeSignal<> m_actionCanceled;

private:
    CCB_BUTTON(OnInfo);

    const float m_halfFlipTime;
    Signal<> m_info;
};
