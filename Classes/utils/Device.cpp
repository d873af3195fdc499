/*
 * Reads a stored number as text and lets toNumber parse it.
 */
#include "utils/Device.h"

#include "common/utils/StringUtils.h"
#include "engine/files/Store.h"

uint64_t ReadPropertyFromUserDefaults(const std::string& key)
{
    return utils::string::toNumber<uint64_t>(engine::store::get(key, ""));
}
