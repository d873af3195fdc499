#pragma once

#include "engine/base/Geometry.h"
#include "engine/base/Ref.h"
#include "engine/base/Scheduler.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace engine
{

class Action;
class Program;
class ProgramState;
class Renderer;

/// A place in the scene tree. Usable after its constructor alone; `init` and `create` are for convenience.
class Node : public Ref
{
public:
    static constexpr int InvalidTag = -1;

    static Node* create();
    Node();
    ~Node() override;
    virtual bool init();

    // Stage. Overrides call the base first: it enters the children, then resumes timers, actions and listeners.
    virtual void onEnter();
    virtual void onEnterTransitionDidFinish();
    virtual void onExitTransitionDidStart();
    virtual void onExit();
    /// Stops actions and timers of the whole subtree; touch listeners stay.
    virtual void cleanup();
    bool isRunning() const { return m_running; }
    /// Called by `onExit`, before the children's exits.
    void setOnExitCallback(std::function<void()> callback);

    // Tree. Children are drawn by local z, equal z in order of adding; those with negative z below their parent.
    /// Called by all other forms. Those without z, tag or name keep the child's own.
    virtual void addChild(Node* child, int z, int tag);
    void addChild(Node* child);
    void addChild(Node* child, int z);
    void addChild(Node* child, int z, const std::string& name);
    virtual void removeChild(Node* child, bool cleanup = true);
    void removeChildByTag(int tag, bool cleanup = true);
    void removeChildByName(const std::string& name, bool cleanup = true);
    virtual void removeAllChildren(bool cleanup = true);
    void removeFromParent(bool cleanup = true);
    Node* parent() const { return m_parent; }
    /// In drawing order.
    const std::vector<RefPtr<Node>>& children() const;
    size_t childCount() const { return m_children.size(); }
    Node* childByTag(int tag) const;
    Node* childByName(const std::string& name) const;
    /// "//name" visits that name at any depth below, "name" the direct children; the visitor returns true to stop.
    void enumerate(const std::string& pattern, const std::function<bool(Node*)>& visitor) const;
    Node* scene() const;

    int z() const { return m_z; }
    virtual void setZ(int z);
    /// Puts the node last among siblings of its z.
    void moveToFront();
    /// Tells which of two nodes was added later: it grows with each child that is added anywhere. 0 = never added.
    uint32_t arrival() const { return m_arrival; }
    float globalZ() const { return m_globalZ; }
    virtual void setGlobalZ(float z) { m_globalZ = z; }

    int tag() const { return m_tag; }
    virtual void setTag(int tag) { m_tag = tag; }
    const std::string& name() const { return m_name; }
    virtual void setName(const std::string& name) { m_name = name; }

    // Place and shape. Angles in degrees, clockwise.
    // Setters of one kind end in the one with most arguments: overriding that one catches all.
    const Vec2& position() const;
    float positionX() const { return position().x; }
    float positionY() const { return position().y; }
    virtual void setPosition(const Vec2& position) { setPosition(position.x, position.y); }
    virtual void setPosition(float x, float y);
    void setPositionX(float x) { setPosition(x, position().y); }
    void setPositionY(float y) { setPosition(position().x, y); }

    float scale() const { return scaleX(); }
    float scaleX() const;
    float scaleY() const;
    virtual void setScale(float scale) { setScale(scale, scale); }
    virtual void setScale(float x, float y);
    void setScaleX(float scale) { setScale(scale, scaleY()); }
    void setScaleY(float scale) { setScale(scaleX(), scale); }

    /// Reads back as set, never reduced to 360; sets both skews.
    float rotation() const { return skewX(); }
    virtual void setRotation(float degrees);
    /// How far each axis alone is turned: X turns the y axis, Y the x axis.
    float skewX() const;
    float skewY() const;
    virtual void setSkew(float x, float y);

    /// Normalised, not clamped.
    const Vec2& anchor() const { return m_anchor; }
    virtual void setAnchor(const Vec2& anchor);
    Vec2 anchorInPoints() const;
    /// The size that anchor and bounding box are taken from. A scroll view answers its own size, not its container's.
    virtual Size ownSize() const { return contentSize(); }
    /// Whether the position means the lower left corner. Scale and rotation still turn about the anchor.
    bool ignoresAnchorForPosition() const { return m_ignoreAnchor; }
    virtual void setIgnoreAnchorForPosition(bool ignore);

    virtual const Size& contentSize() const { return m_contentSize; }
    virtual void setContentSize(const Size& size);

    virtual bool isVisible() const { return m_visible; }
    virtual void setVisible(bool visible);
    /// Visible together with all ancestors.
    bool isVisibleOnStage() const;

    // Transforms; they work on trees that are not on stage.
    const AffineTransform& nodeToParent() const;
    /// Sets the matrix outright. Reading or changing place or shape later splits it into properties that give the same
    /// picture.
    virtual void setNodeToParent(const AffineTransform& transform);
    /// Applied on top of the node's own transform.
    void setAdditionalTransform(const std::optional<AffineTransform>& transform);
    AffineTransform nodeToWorld() const;
    AffineTransform worldToNode() const;
    Vec2 toWorld(const Vec2& nodePoint) const;
    Vec2 toNode(const Vec2& worldPoint) const;
    Vec2 toWorldFromAnchor(const Vec2& nodePoint) const;
    /// In the parent's space.
    virtual Rect boundingBox() const;

    // Colours. Displayed values carry the parent's while its cascade flag is on.
    uint8_t opacity() const { return m_opacity; }
    virtual void setOpacity(uint8_t opacity);
    const Color3B& color() const { return m_color; }
    virtual void setColor(const Color3B& color);
    const Color4B& addedColor() const { return m_addedColor; }
    virtual void setAddedColor(const Color4B& color);
    virtual void setColors(uint8_t opacity, const Color3B& color, const Color4B& added);
    uint8_t displayedOpacity() const { return m_displayedOpacity; }
    const Color3B& displayedColor() const { return m_displayedColor; }
    const Color4B& displayedAddedColor() const { return m_displayedAdded; }
    bool cascadesOpacity() const { return m_cascadeOpacity; }
    virtual void setCascadeOpacity(bool cascade);
    /// Serves the added colour too.
    bool cascadesColor() const { return m_cascadeColor; }
    virtual void setCascadeColor(bool cascade);
    virtual void updateDisplayedOpacity(uint8_t parentOpacity);
    virtual void updateDisplayedColors(const Color3B& parentColor, const Color4B& parentAdded);

    // Program. A plain node has no state; that is how it is recognised.
    Program* program() const;
    /// Gives the program's shared state, unless the node's own state already belongs to it.
    virtual void setProgram(Program* program);
    ProgramState* programState() const { return m_programState.get(); }
    virtual void setProgramState(ProgramState* state);

    // Drawing. Hidden nodes are not visited; a node without parent may be visited by hand.
    virtual void visit(Renderer& renderer, const Mat4& parentTransform, uint32_t parentFlags);
    virtual void draw(Renderer& renderer, const Mat4& transform, uint32_t flags);

    // Actions. A started action begins at once; steps follow while the node is on stage.
    Action* runAction(Action* action);
    void stopActionsByTag(int tag);
    void stopAllActions();
    Action* actionByTag(int tag) const;
    size_t runningActionCount() const;
    /// What the action `Tween` hands its value to.
    virtual void updateTweenAction(float value, const std::string& key);

    // Time. Timers start paused while the node is off stage. The node lives at least until its running timer returns.
    virtual void update(float elapsed);
    void scheduleUpdate(int priority = 0);
    void unscheduleUpdate();
    void schedule(Timer timer, const std::string& key, float interval = 0.0f, unsigned repeat = Scheduler::Forever,
                  float delay = 0.0f);
    void scheduleOnce(Timer timer, float delay, const std::string& key);
    void unschedule(const std::string& key);
    void unscheduleAll();
    bool isScheduled(const std::string& key) const;
    /// This node's timers, actions and listeners, not its children's.
    void pause();
    void resume();

protected:
    /// The matrix of this node for the current visit, recomputed only when something moved; gives the flags for `draw`.
    uint32_t updateTransform(const Mat4& parentTransform, uint32_t parentFlags);
    const Mat4& modelView() const { return m_modelView; }
    /// Visits the children: those with negative z before `draw`, the others after it.
    void visitChildren(Renderer& renderer, uint32_t flags);
    /// To be called BEFORE the content size changes by any other way than `setContentSize`.
    void sizeWillChange() { changeShape(); }
    /// Called when a displayed colour or opacity changed: drawing nodes rewrite their vertices.
    virtual void updateColor() {}

private:
    void sortChildren() const;
    void enterChild(Node* child);
    void changeShape();
    void splitMatrix() const;
    AffineTransform shape() const;
    void refreshOpacity();
    void refreshColors();

    // What an idle visit reads comes first.
    mutable std::vector<RefPtr<Node>> m_children;
    Node* m_parent = nullptr;
    int m_z = 0;
    uint32_t m_arrival = 0;
    bool m_visible = true;
    bool m_running = false;
    bool m_transitionFinished = false;
    bool m_modelViewDirty = true;
    mutable bool m_toParentDirty = true;
    mutable bool m_matrixSetOutright = false;
    mutable bool m_childrenDirty = false;
    bool m_ignoreAnchor = false;
    Mat4 m_lastParentTransform;
    Mat4 m_modelView;

    mutable AffineTransform m_toParent;
    mutable Vec2 m_position;
    mutable float m_scaleX = 1.0f;
    mutable float m_scaleY = 1.0f;
    mutable float m_skewX = 0.0f;
    mutable float m_skewY = 0.0f;
    Vec2 m_anchor;
    Size m_contentSize;
    float m_globalZ = 0.0f;
    int m_tag = InvalidTag;

    Color3B m_color = Color3B::White;
    Color3B m_displayedColor = Color3B::White;
    Color4B m_addedColor{0, 0, 0, 0};
    Color4B m_displayedAdded{0, 0, 0, 0};
    uint8_t m_opacity = 255;
    uint8_t m_displayedOpacity = 255;
    bool m_cascadeOpacity = false;
    bool m_cascadeColor = false;

    std::string m_name;
    std::function<void()> m_onExit;
    RefPtr<ProgramState> m_programState;
    std::optional<AffineTransform> m_additional;
};

} // namespace engine
