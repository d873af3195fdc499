#pragma once

#include "common/utils/Json.h"

#include <functional>
#include <memory>
#include <string>
#include <type_traits>

class GameProtocol;

/// The handlers that one owner has for the answers of the server. Keep it as a member: they end with it. An ident has
/// one handler, the last one given; a handler that another owner has put in the place of ours is left alone.
class Subscriptions
{
public:
    explicit Subscriptions(GameProtocol* protocol);
    ~Subscriptions() { Clear(); }
    Subscriptions(const Subscriptions&) = delete;
    Subscriptions& operator=(const Subscriptions&) = delete;

    /// The result is valid only during the call.
    void Add(const std::string& ident, std::function<void(const JsonValue& result)> handler);

    template <class Owner>
    void Add(const std::string& ident, std::type_identity_t<Owner>* owner, void (Owner::*method)(const JsonValue&))
    {
        Add(ident, [owner, method](const JsonValue& result) { (owner->*method)(result); });
    }

    void Remove(const std::string& ident);
    void Clear();

private:
    std::weak_ptr<GameProtocol> m_protocol; // a window may outlive it
};
