#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

/// The texts of the current language by key. The game controller owns the one table; everybody else calls tr.
class Localization
{
public:
    /// Where the table came from.
    enum Source
    {
        Bundle,
        Download,
        Nothing
    };

    /// Picks the stored language, else the device's, else English, and reads its table from the app package.
    Localization();
    ~Localization();
    Localization(const Localization&) = delete;
    Localization& operator=(const Localization&) = delete;

    /// The table in use, or null.
    static const Localization* Current();

    /// The text of a key, or the key itself. Valid until another table is read.
    const std::string& Translate(const std::string& key) const;

    /// Whether there is a text for a key, which must be in capitals. Unlike Translate it reports no missing one.
    bool HasText(const std::string& key) const { return m_texts.contains(key); }
    const std::string& GetCurrentLanguage() const { return m_language; }
    Source GetSource() const { return m_source; }
    bool IsLanguageSupported(const std::string& language) const { return m_languages.contains(language); }
    std::set<std::string> GetLanguages() const { return m_languages; }

    /// False when the language is not supported or neither its table nor the English one could be read.
    bool SwitchToLanguage(const std::string& language);

    /// Downloaded tables are looked for here, before those of the app package.
    void SetDlFolder(const std::string& folder) { m_downloadFolder = folder; }
    /// Reads a language's table, or the English one; the empty language stands for the stored one. Adds the paths of
    /// the downloaded files that could not be read, so that they can be fetched again.
    bool TryReadLocale(std::vector<std::string>& notLoaded, const std::string& language, bool bundleOnly);
    /// Replaces the table by one read from text; a damaged text changes nothing.
    bool FromBuffer(const void* bytes, size_t length);

    /// Turns the device's name of a language into that of the files: "ja" becomes "jp".
    static std::string RemapLocaleId(const std::string& language);
    static bool IsLocalizationFile(std::string_view path) { return path.starts_with("locale/"); }

private:
    struct Candidate
    {
        std::string path;
        Source source;
        std::string language;
    };

    void InitLanguage();
    void InitLocaleList();
    void AddCandidates(std::vector<Candidate>& candidates, const std::string& language, bool bundleOnly) const;
    bool Read(const Candidate& candidate);

    std::map<std::string, std::string> m_texts;
    mutable std::set<std::string> m_missing; // keys without text, which stand in for it
    std::string m_language = "en";
    Source m_source = Nothing;
    std::string m_downloadFolder;
    std::set<std::string> m_languages;
};

/// The text of a key in the current language, or the key itself. Keep a copy, not the reference.
const std::string& tr(const std::string& key);

namespace utils::localization
{
inline const std::string& translate(const std::string& key)
{
    return tr(key);
}
} // namespace utils::localization

/// A translation without its colour tags.
std::string htmlTr(const std::string& key);
/// A translation without anything between angle brackets.
std::string htmlDelete(const std::string& key);
