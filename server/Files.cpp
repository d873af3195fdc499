#include "server/Files.h"

#include <fstream>
#include <iterator>

#include <zlib.h>

namespace server
{

std::string ReadFile(const std::filesystem::path& path)
{
    std::ifstream file(path, std::ios::binary | std::ios::ate);
    if (!file)
        return {};
    std::string bytes(static_cast<size_t>(file.tellg()), '\0');
    file.seekg(0);
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    return bytes;
}

std::string ReadPackedFile(const std::filesystem::path& path)
{
    const gzFile file = gzopen(path.c_str(), "rb");
    if (!file)
        return {};
    std::string text;
    char buffer[65536];
    for (int size; (size = gzread(file, buffer, sizeof buffer)) > 0;)
        text.append(buffer, static_cast<size_t>(size));
    gzclose(file);
    return text;
}

} // namespace server
