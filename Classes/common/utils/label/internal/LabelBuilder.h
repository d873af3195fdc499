#pragma once

#include "common/utils/label/BLLabel.h"

namespace label::internal
{
class Element;

/// Fills lines with the words, pictures and animations of a text.
class LabelBuilder
{
public:
    LabelBuilder(const TextSettings& settings, const ObjectFactory* factory);

    // In the order of the text.
    void AddElement(const std::string& name, const Element& element);
    void AddLabel(const std::string& text, const Element& element);

    /// The text as one node, its lines from top to bottom.
    engine::Node* Finish();

private:
    /// Words of one look, or a picture.
    struct Item
    {
        engine::RefPtr<engine::Label> look; // of words: a label that lends them its style
        std::string words;
        engine::RefPtr<engine::Node> node; // of words only once their line is complete
        bool definesHeight = true;         // of its line
    };
    using Line = std::vector<Item>;

    engine::RefPtr<engine::Label> MakeLook(float size, const engine::Color4B& color) const;
    engine::RefPtr<engine::Label> MakeLook(const Element& element) const;
    void AddBreak(const Element& element);
    void AddPicture(engine::Node* node, float width, const Element& element);
    void AddWord(const engine::RefPtr<engine::Label>& look, std::string word);
    void HangMark(const engine::RefPtr<engine::Label>& look, const std::string& mark);
    void PutWords(const engine::RefPtr<engine::Label>& look, const std::string& words);
    /// Takes up room for an item, in a new line when it doesn't fit any more. False when the text is over.
    bool TakeRoom(float width);
    void EndLine();

    engine::Node* LayOut(Line& line) const;

    const TextSettings& m_settings;
    const ObjectFactory* m_factory;
    std::vector<Line> m_lines{1};
    float m_usedWidth = 0;
    bool m_isOver = false; // the rest is left out
};
} // namespace label::internal
