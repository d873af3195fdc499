#pragma once

#include "common/ccb/CCBDialog.h"
#include "engine/ui/ScrollView.h"
#include "game_logic/mail/NewsScrollDialogContent.h"

/// A section of the news: pictures with texts, and buttons that lead to what they tell of.
class NewsScrollDialogItem final : public CCBNode
{
public:
    using Section = NewsScrollDialogContent::NewsScrollDialogSection;

    /// Leaves out what the player doesn't meet the requirements of. Its height is that of the contents.
    void SetSection(const Section& section);

private:
    void AddIcon(const Section::Line::Icon& icon);
    void AddButton(const Section::Line::Button& button);
    void DoLayout();

    CCB_MEMBER(engine::Label, m_labelCaptionSelectedProto);
    CCB_MEMBER(engine::Node, m_nodeContentControl); // the buttons
    CCB_MEMBER(engine::Node, m_nodeContentInfo);    // the pictures with their texts
    CCB_MEMBER(engine::Node, m_mainNode);           // the head
    CCB_MEMBER(engine::Node, m_nodeHeaderIconHolder);
    CCB_MEMBER(engine::NineSlice, m_spriteBorder); // around the pictures
    CCB_MEMBER(engine::NineSlice, m_spriteButtonProto);
    CCB_MEMBER(engine::Label, m_labelButtonProto);
    CCB_MEMBER(engine::Label, m_labelInfoProto);
};

/// An item of the news, to be scrolled through. It counts as read once it is on the screen.
class NewsScrollDialog final : public CCBDialog, private engine::ScrollDelegate
{
public:
    /// Opens news from the player's mail. Does nothing when the design data has no such news, or while some are read.
    static void Show(const std::string& ident);
    /// Makes the window that greets the player, without showing it. Null when there is nothing to show.
    static NewsScrollDialog* CreateForGreeting(const std::string& ident);

private:
    static NewsScrollDialog* Create(const std::string& ident, const char* source);
    void SetData(std::shared_ptr<NewsScrollDialogContent> content);
    void OnLoaded() override;
    void OnStarted() override;
    void AddSections();
    void scrollViewDidScroll(engine::ScrollView*) override;

    CCB_MEMBER(engine::Label, m_labelWindowTitle);
    CCB_MEMBER(engine::Label, m_labelProto); // of the button
    CCB_MEMBER(engine::Label, m_labelDate);
    CCB_MEMBER(engine::ScrollView, m_scroll);
    CCB_MEMBER(engine::Sprite, m_spriteBackSun);
    CCB_MEMBER(engine::Sprite, m_spriteArrowDown);
    CCB_MEMBER(engine::Sprite, m_spriteArrowUp);

    std::shared_ptr<NewsScrollDialogContent> m_content;
};
