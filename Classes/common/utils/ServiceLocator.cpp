#include "common/utils/ServiceLocator.h"

#include "common/utils/Assert.h"

#include <string>

namespace ServiceLocator
{
Slots::~Slots()
{
    // In order, and out of the slot first: a service that looks around while it goes never finds itself.
    for (std::shared_ptr<void>& slot : m_slots)
        std::shared_ptr<void>().swap(slot);
}

void Slots::Set(size_t index, std::shared_ptr<void> service, bool replaceable)
{
    if (m_slots[index] && !m_replaceable[index])
        QX_ASSERT(false, "Use custom deleter for services that must be re-registered during locator's lifetime!");
    m_replaceable[index] = replaceable;
    m_slots[index].swap(service);
}

void Slots::ReportMissing(const void* service, const char* pointerTypeName) const
{
    // The name of "T*" is that of T behind a "P", and is there for incomplete types too.
    const std::string message = "Service " + std::string(pointerTypeName + 1) + " is not registered";
    QX_ASSERT(service, "%s", message.c_str());
}
} // namespace ServiceLocator
