/*
 * Writes binary files through a C stream: numbers with the high byte first, texts behind a 16-bit
 * length. Open makes the stream and, when needed, its folder; the typed writers all end in the raw
 * Write, which does nothing while no file is open. They return no result, so a failed write shows
 * in what Close returns.
 */
#include "common/utils/files/FileWrapper.h"

#include "common/utils/Assert.h"
#include "common/utils/files/FileHelper.h"
#include "engine/files/Files.h"

#include <bit>
#include <limits>

bool FileWrapper::Open(const char* mode)
{
    if (m_file)
        return false;

    const std::string folder = FileHelper::GetDirFromFilePath(m_path);
    const bool newFolder = !folder.empty() && !engine::files::folderExists(folder);
    if (newFolder)
        engine::files::createFolder(folder);

    m_file = std::fopen(m_path.c_str(), mode);
    if (m_file)
        return true;
    // Takes back the folder made above, so that a failed open doesn't leave it behind.
    if (newFolder)
        engine::files::removeFolder(folder);
    return QX_ASSERT(false, "Failed to open file! %s %s", m_path.c_str(), mode);
}

bool FileWrapper::Close()
{
    if (!m_file)
        return true;
    // Asked before fclose, which ends the stream. Both results count: this one covers earlier
    // writes, fclose the bytes still buffered.
    const bool failed = std::ferror(m_file) != 0;
    const bool closed = std::fclose(m_file) == 0;
    m_file = nullptr;
    return closed && !failed;
}

size_t FileWrapper::Write(const void* data, size_t elementSize, size_t count)
{
    return m_file ? std::fwrite(data, elementSize, count, m_file) : 0;
}

size_t FileWrapper::WriteString(const std::string& text)
{
    // One element of the whole size, so the result is 1 or 0. An empty text gives 0 as well.
    return Write(text.data(), text.size(), 1);
}

void FileWrapper::Write(int16_t value)
{
    // Shifts give the same order on any processor: 258 is written as 1, 2.
    const uint8_t bytes[] = {uint8_t(value >> 8), uint8_t(value)};
    Write(bytes, sizeof(bytes), 1);
}

void FileWrapper::Write(uint32_t value)
{
    const uint8_t bytes[] = {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
    Write(bytes, sizeof(bytes), 1);
}

void FileWrapper::Write(float value)
{
    Write(std::bit_cast<uint32_t>(value));
}

void FileWrapper::Write(const std::string& text)
{
    const bool fits = text.size() <= size_t(std::numeric_limits<int16_t>::max());
    QX_ASSERT(fits, "a text of %zu bytes is too long for %s", text.size(), m_path.c_str());
    // A text that is too long still gets a length of 0, so a reader stays in step with what
    // follows.
    Write(int16_t(fits ? text.size() : 0));
    if (fits)
        WriteString(text);
}

bool FileWrapper::CopyFile(const std::string& source, const std::string& target)
{
    if (!engine::files::exists(source))
        return false;
    // Read before the target is opened, because "wb" empties it and it may be the source itself.
    const engine::Data data = engine::files::readData(source);

    FileWrapper file(target);
    if (!file.Open("wb"))
        return QX_ASSERT(false, "Can't open file!");
    const size_t written = file.Write(data.bytes(), 1, data.size());
    return file.Close() && written == data.size();
}
