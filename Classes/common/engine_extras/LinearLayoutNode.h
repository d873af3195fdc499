#pragma once

#include "engine/scene/Node.h"
#include "engine/text/Label.h"

#include <map>
#include <vector>

/// Keeps its children in the row that a designer placed, while texts change and children are hidden.
class LinearLayoutNode : public engine::Node
{
public:
    static LinearLayoutNode* create();

    /// Tells how wide a label's text was when the row was designed. To be called before `Initialize`.
    void SetLabelLayout(engine::Label* label, float width);
    /// Takes the row from where the children stand now. To be called once.
    void Initialize();
    /// Lines up what is visible.
    void UpdateLayout(engine::HAlign alignment = engine::HAlign::Center);

    /// Puts the left edge of a label's text, or of any other node, at x.
    static void RepositionLabel(engine::Label* label, float x);
    static void RepositionNode(engine::Node* node, float x);
    /// Frames each member of the row as it stands, for debugging.
    void DrawRects();

private:
    struct Text
    {
        float offset; // from the left edge of the label's box
        float width;
    };
    struct Entry
    {
        engine::Node* node;
        engine::Label* label; // the same node, or null
        float left;
        float width;
        float gap; // to the next one
    };

    std::map<const engine::Node*, Text> m_texts; // as designed
    std::vector<Entry> m_row;
    float m_centreOffset = 0; // from the anchor to the row's middle
};
