/*
 * Replaces the loader that the library keeps under a class name by one that hands its work to the
 * original and then spoils the node. The destructor puts the original back, so layouts read
 * afterwards get sound nodes.
 */
#pragma once

#include "engine/layout/Reader.h"

/// While it lives, layouts make faulty nodes of a class: the function spoils each. Without one none can be made.
class FaultyClass
{
public:
    using Spoil = std::function<void(engine::Node&)>;

    explicit FaultyClass(std::string name, Spoil spoil = {}) : m_name(std::move(name)), m_sound(Library().get(m_name))
    {
        const auto faulty = engine::RefPtr<Loader>::adopt(new Loader);
        // A plain pointer is enough, since m_sound keeps the original alive until the destructor
        // has put it back.
        faulty->sound = m_sound.get();
        faulty->spoil = std::move(spoil);
        Library().add(m_name, faulty.get());
    }
    ~FaultyClass() { Library().add(m_name, m_sound.get()); }

private:
    struct Loader final : engine::NodeLoader
    {
        using Node = engine::Node;
        using Reader = engine::Reader;

        Node* createNode(Node* parent, Reader& reader) override
        {
            return spoil ? sound->createNode(parent, reader) : nullptr;
        }
        void onText(Node* node, Node* parent, const std::string& name, const std::string& value,
                    Reader& reader) override
        {
            sound->onText(node, parent, name, value, reader);
        }
        void onFields(Node* node, Node* parent, const engine::layout::Fields& fields, Reader& reader) override
        {
            sound->onFields(node, parent, fields, reader);
            // Comes after the original has applied the fields, which could otherwise overwrite the
            // damage.
            spoil(*node);
        }

        engine::NodeLoader* sound = nullptr;
        Spoil spoil;
    };

    static engine::LoaderLibrary& Library() { return *engine::LoaderLibrary::defaultLibrary(); }

    // Has to stay declared before m_sound, whose initializer looks the loader up by this name.
    std::string m_name;
    engine::RefPtr<engine::NodeLoader> m_sound;
};
