#pragma once

#include <functional>
#include <list>
#include <memory>
#include <string>

/// Something that must wait until it can start, such as a dialog that may not overlap another.
class IConditionalAction
{
public:
    virtual ~IConditionalAction() = default;

    /// Tries to start; true when it did.
    virtual bool Execute() = 0;
    /// Whether it still runs, for example while its dialog is open.
    virtual bool IsExecuting() const = 0;
    virtual bool IsBlocker() const = 0; // for the log only
    virtual const std::string& GetName() const = 0;
    virtual void SetName(const std::string& name) = 0;
    virtual bool operator<(const IConditionalAction& other) const = 0;
    virtual int GetPriority() const = 0; // for the log only
};

class ConditionalActionBase : public IConditionalAction
{
public:
    ConditionalActionBase() = default;
    ConditionalActionBase(std::string name, int priority) : m_priority(priority), m_name(std::move(name)) {}

    bool IsBlocker() const override { return false; }
    const std::string& GetName() const override { return m_name; }
    void SetName(const std::string& name) override { m_name = name; }
    bool operator<(const IConditionalAction& other) const override { return GetPriority() < other.GetPriority(); }
    int GetPriority() const override { return m_priority; }

private:
    int m_priority = 0;
    std::string m_name;
};

/// Runs a function once its condition holds.
class ConditionalAction final : public ConditionalActionBase
{
public:
    ConditionalAction(std::string name, int priority, std::function<bool()> condition, std::function<void()> action)
        : ConditionalActionBase(std::move(name), priority),
          m_condition(std::move(condition)),
          m_action(std::move(action))
    {
    }

    bool Execute() override;
    bool IsExecuting() const override { return false; }

private:
    std::function<bool()> m_condition;
    std::function<void()> m_action;
};

/// Starts waiting actions in the order of their adding, one at a time. Those that can't start yet don't hold back
/// the ones behind them.
class ConditionalActions
{
public:
    void AddAction(std::unique_ptr<IConditionalAction> action);

    /// One step: starts at most one action, or removes the one that has finished.
    void RunActions();
    void RunActions(float) { RunActions(); }
    /// Nothing waits or runs.
    bool IsIdle() const { return m_queue.empty(); }

private:
    std::list<std::unique_ptr<IConditionalAction>> m_queue;
    IConditionalAction* m_current = nullptr; // started, and not yet seen to finish
};
