#include "common/utils/scene/ImageUtils.h"

#include "common/utils/Logger.h"
#include "engine/files/Files.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/TextureCache.h"

#include <algorithm>
#include <array>

using engine::Node;
using engine::Rect;
using engine::Size;
using engine::Sprite;

namespace utils::image
{
namespace
{
constexpr std::array<std::string_view, 2> c_extensions = {".png", ".jpg"};

bool HasArea(const Size& size)
{
    return size.width > 0 && size.height > 0;
}

Sprite* FindPicture(const std::string& name)
{
    if (engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().get(name))
        return Sprite::createWithFrame(frame);
    // Most ids are tried under several names: a file that isn't there is no error yet.
    const bool known = engine::TextureCache::instance().get(name) || engine::files::exists(name);
    return known ? Sprite::create(name) : nullptr;
}

Sprite* FindWithAnyExtension(const std::string& id)
{
    const size_t dot = id.rfind('.');
    const std::string_view extension = dot == std::string::npos ? "" : std::string_view(id).substr(dot);
    if (!extension.empty() && std::ranges::find(c_extensions, extension) == c_extensions.end())
        return FindPicture(id);

    const std::string base = id.substr(0, dot);
    for (std::string_view known : c_extensions)
    {
        if (Sprite* sprite = FindPicture(base + std::string(known)))
            return sprite;
    }
    return nullptr;
}
} // namespace

Sprite* CreateSpriteWithId(const std::string& id)
{
    Sprite* sprite = id.empty() ? nullptr : FindWithAnyExtension(id);
    if (!sprite && !id.empty())
        LoggerComplain("General", "[CreateSpriteWithIdWithAssets] Asset not found: " + id);
    return sprite;
}

bool ClipImageIntoNode(Node* target, const std::string& id)
{
    Sprite* sprite = target ? CreateSpriteWithId(id) : nullptr;
    if (!sprite)
        return false;

    sprite->setAnchor({0, 0});
    sprite->setPosition({0, 0});
    target->addChild(sprite);
    const Size box = target->contentSize();
    const Size size = sprite->contentSize();
    if (!HasArea(box) || !HasArea(size))
        return true;

    const float scale = std::max(box.width / size.width, box.height / size.height);
    Rect part = sprite->textureRect();
    if (box.width / size.width > box.height / size.height)
    {
        part.height = box.height / scale;
        part.y += (size.height - part.height) * 0.5f;
    }
    else
    {
        part.width = box.width / scale;
        part.x += (size.width - part.width) * 0.5f;
    }
    sprite->setScale(scale);
    sprite->setTextureRect(part);
    return true;
}

bool StretchImageIntoNode(Node* target, const std::string& id)
{
    Sprite* sprite = target ? CreateSpriteWithId(id) : nullptr;
    StretchIntoNode(target, sprite);
    return sprite != nullptr;
}

void StretchIntoNode(Node* target, Node* child)
{
    if (!target || !child)
        return;

    const Size box = target->contentSize();
    const Size size = child->contentSize();
    if (HasArea(box) && HasArea(size))
        child->setScale(std::min(box.width / size.width, box.height / size.height));
    child->setAnchor({0.5f, 0.5f});
    child->setPosition(engine::Vec2(box) * 0.5f);
    target->addChild(child);
}
} // namespace utils::image
