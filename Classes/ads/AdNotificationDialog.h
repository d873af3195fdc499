#pragma once

#include "common/ccb/CCBElement.h"
#include "dialogs/vorlaith/framework/DialogManager.h"

/// Tells what a video has gained: a figure with a speech bubble that rises from the lower edge and leaves by itself.
class AdNotificationDialog final : public CCBLayer
{
public:
    enum class Person : int32_t
    {
        Builder,
        Elf
    };

    /// The bubble grows with the text.
    void SetInfo(Person person, const std::string& text);
    void SetAsset(const std::string& pictureId);
    void SetBuildingAsset(int typeId, int level);

    bool onTouchBegan(engine::Touch* touch, engine::Event*) override;

protected:
    void OnLoaded() override;
    void OnAdded() override;

private:
    CCB_BUTTON(OnClose);
    void ShowFrame(bool round);

    CCB_MEMBER(engine::Sprite, m_spriteBuilder);
    CCB_MEMBER(engine::Sprite, m_spriteElf);
    CCB_MEMBER(engine::NineSlice, m_spriteBubble);
    CCB_MEMBER(engine::ControlButton, m_buttonClose);
    CCB_MEMBER(engine::Node, m_nodeContent);
    CCB_MEMBER(engine::Label, m_labelTitle);
    CCB_MEMBER(engine::Label, m_labelDescription);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::NineSlice, m_spriteCircle);
    CCB_MEMBER(engine::NineSlice, m_spriteSquare);
};

/// An AdNotificationDialog that waits for its turn to be shown.
class AdNotificationPopup final : public DialogPopup
{
public:
    using Person = AdNotificationDialog::Person;

    AdNotificationPopup(Person person, std::string text, std::string pictureId)
        : m_person(person),
          m_text(std::move(text)),
          m_assetId(std::move(pictureId))
    {
    }
    AdNotificationPopup(Person person, std::string text, int buildingTypeId, int level)
        : m_person(person),
          m_text(std::move(text)),
          m_buildingTypeId(buildingTypeId),
          m_buildingLevel(level)
    {
    }

    CCBLayer* CreatePopup() const override;
    int GetPriority() const override { return DialogManager::Normal; }

private:
    Person m_person;
    std::string m_text;
    std::string m_assetId;
    int m_buildingTypeId = -1; // -1 when a picture is shown instead of a building
    int m_buildingLevel = -1;
};
