#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>

/// Writes the game's own binary files, in the form that utils::StreamReader reads. A closed writer writes nothing.
class FileWrapper
{
public:
    FileWrapper() = default;
    explicit FileWrapper(std::string path) : m_path(std::move(path)) {}
    ~FileWrapper() { Close(); }
    FileWrapper(const FileWrapper&) = delete;
    FileWrapper& operator=(const FileWrapper&) = delete;

    /// A writer that the caller deletes.
    static FileWrapper* create(const std::string& path) { return new FileWrapper(path); }
    static std::shared_ptr<FileWrapper> Create(const std::string& path) { return std::make_shared<FileWrapper>(path); }

    /// Opens the file in a mode of fopen, with its folder made when missing. False when it was open already, or can't.
    bool Open(const char* mode);
    /// False when something that was written is not in the file.
    bool Close();
    bool IsOpen() const { return m_file != nullptr; }

    /// The count of elements written.
    size_t Write(const void* data, size_t elementSize, size_t count);
    /// The bare bytes of a text, without a length; 1 when they were written.
    size_t WriteString(const std::string& text);

    void Write(char value) { Write(&value, 1, 1); }
    void Write(unsigned char value) { Write(&value, 1, 1); }
    void Write(bool value) { Write(char(value)); }
    void Write(int16_t value);
    void Write(uint32_t value);
    void Write(float value);
    /// At most 32767 bytes; a longer text is reported and written as an empty one.
    void Write(const std::string& text);
    void Write(const char* text) = delete; // would be written as a bool

    /// True when the whole source is in the target. A missing source leaves the target alone.
    static bool CopyFile(const std::string& source, const std::string& target);

private:
    std::FILE* m_file = nullptr;
    std::string m_path;
};
