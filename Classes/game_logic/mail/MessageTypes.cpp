/*
 * Reads the text by which a notice's kind is told.
 */
#include "game_logic/mail/MessageTypes.h"

#include "common/utils/JsonHelper.h"

std::string MessageTypes::Of(const JsonValue& notice)
{
    std::string type;
    JsonHelper::ReadString(notice, "type", type);
    return type;
}
