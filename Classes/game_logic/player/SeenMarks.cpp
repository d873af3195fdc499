/*
 * Keeps marks as JSON files in the writable folder, each named by its kind followed by the
 * player's id, escaped to suit a file name.
 */
#include "game_logic/player/SeenMarks.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"
#include "game_logic/controller/GameController.h"
#include "utils/JsonArgs.h"

std::string SeenMarks::GetPath(const std::string& kind)
{
    return engine::files::writablePath() + "QXMarkers/" + kind +
           FileHelper::EscapeFileName(gc()->GetGameInfo().GetId());
}

JsonDocument SeenMarks::Read(const std::string& path)
{
    return JsonHelper::FromString(engine::files::exists(path) ? engine::files::readText(path) : std::string());
}

void SeenMarks::Save(const std::string& path, const Args& marks)
{
    // The folder must exist before the file is written; if it can't be made, nothing is saved.
    if (engine::files::createFolder(FileHelper::GetDirFromFilePath(path)))
        engine::files::write(path, JsonHelperWrite::AsString(marks, true));
}
