/*
 * Keeps the texts of one language in a map and finds them by key. Constructing a Localization
 * settles the language, then tries a list of files in order; the first that parses replaces the
 * whole map, and the language and source are set to match. A file goes from TryReadLocale through
 * Read and FromBuffer to TableReader. The free functions reach the table through a static pointer;
 * while that is null, keys take the place of their texts. Nothing here locks, so reading a table
 * and translating must not overlap on different threads.
 */
#include "utils/Localization.h"

#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Files.h"
#include "engine/layout/Reader.h"
#include "platform/DeviceInfoManager.h"
#include "utils/Settings.h"

#include <strings.h>

namespace
{
constexpr const char* c_category = "Vorlaith:Localization";
constexpr const char* c_english = "en";

constexpr std::string_view c_spaces = " \t\n\v\f\r";

const Localization* s_current = nullptr;

std::string_view FirstLine(std::string_view text)
{
    return text.substr(0, text.find_first_of("\r\n"));
}

std::string_view WithoutLeadingSpaces(std::string_view text)
{
    return text.substr(std::min(text.find_first_not_of(c_spaces), text.size()));
}

/// What follows these words at the beginning of the text, in any case and with any spaces before each.
std::optional<std::string_view> Behind(std::string_view text, std::initializer_list<std::string_view> words)
{
    for (const std::string_view word : words)
    {
        text = WithoutLeadingSpaces(text);
        if (text.size() < word.size() || strncasecmp(text.data(), word.data(), word.size()) != 0)
            return std::nullopt;
        text.remove_prefix(word.size());
    }
    return text;
}

/// Where the text begins with <font color="…">words</font>: takes that off it and gives the words.
std::optional<std::string_view> TakeColoured(std::string_view& text)
{
    std::optional<std::string_view> inner = Behind(text, {"<", "font", "color", "=", "\""});
    if (!inner && !(inner = Behind(text, {"<", "font", "color", "=", "'"})))
        return std::nullopt;

    std::optional<std::string_view> rest; // behind the line's last closing tag
    // Goes backwards from the end of the line, first to the last closing tag, then to a quote that
    // is followed by a closing bracket. With Hi inside a font tag and an exclamation mark behind
    // it, Hi is returned and text becomes "!".
    for (size_t at = FirstLine(*inner).size(); at-- > 0;)
    {
        const char letter = (*inner)[at];
        if (!rest)
        {
            if (letter == '<' && (rest = Behind(inner->substr(at), {"<", "/", "font", ">"})))
                inner = inner->substr(0, at);
            continue;
        }
        if (letter != '"' && letter != '\'')
            continue;
        if (const std::optional<std::string_view> words = Behind(inner->substr(at + 1), {">"}))
        {
            text = *rest;
            return words;
        }
    }
    return std::nullopt;
}

std::string DeviceLanguage()
{
    return Localization::RemapLocaleId(DeviceInfoManager::Instance().GetLanguageCode());
}

/// Reads the entries of a table: KEY,text or KEY,"text with "" and line breaks".
class TableReader
{
public:
    explicit TableReader(std::string_view text) : m_text(text) {}

    std::optional<std::map<std::string, std::string>> Read()
    {
        std::map<std::string, std::string> entries;
        while (m_at < m_text.size())
        {
            const size_t comma = m_text.find(',', m_at);
            // A key without a comma, or with nothing at all behind its comma, condemns the whole
            // table. An empty text is fine as long as a line break follows it.
            if (comma == std::string_view::npos || comma + 1 == m_text.size())
                return {};
            const std::string_view key = m_text.substr(m_at, comma - m_at);
            m_at = comma + 1;

            const bool quoted = m_text[m_at] == '"';
            if (quoted && m_at + 1 == m_text.size())
                return {};
            // For a repeated key the first text stays, but the later one is still read, which
            // moves m_at past it.
            entries.emplace(key, quoted ? Quoted() : Plain());
            m_at = std::min(m_text.find_first_not_of("\r\n", m_at), m_text.size());
        }
        return entries;
    }

private:
    std::string Plain()
    {
        const size_t start = m_at;
        m_at = std::min(m_text.find_first_of("\r\n", start), m_text.size());
        return std::string(m_text.substr(start, m_at - start));
    }

    std::string Quoted()
    {
        std::string value;
        for (++m_at; m_at < m_text.size(); ++m_at)
        {
            // Two quotes in a row stand for one, and the loop goes on behind the second. Any other
            // quote ends the text and leaves m_at just behind it, so "a ""b""" gives a "b".
            if (m_text[m_at] == '"' && m_text.substr(++m_at, 1) != "\"")
                break;
            value += m_text[m_at];
        }
        return value;
    }

    std::string_view m_text;
    size_t m_at = 0;
};
} // namespace

Localization::Localization()
{
    s_current = this;
    engine::Reader::setTranslator(tr);
    // Must come before TryReadLocale, which looks the empty language up in Settings, where this
    // call may just have stored it.
    InitLanguage();
    std::vector<std::string> notLoaded;
    TryReadLocale(notLoaded, "", true);
}

Localization::~Localization()
{
    if (s_current != this)
        return;
    s_current = nullptr;
    engine::Reader::setTranslator(nullptr);
}

const Localization* Localization::Current()
{
    return s_current;
}

void Localization::InitLanguage()
{
    InitLocaleList();
    m_language = Settings::GetLanguage();
    if (m_language.empty())
    {
        const std::string device = DeviceLanguage();
        m_language = IsLanguageSupported(device) ? device : c_english;
        Settings::SetLanguage(m_language);
    }
    if (m_language == "zx")
    {
        m_language = c_english;
        Settings::SetLanguage(m_language);
    }
}

void Localization::InitLocaleList()
{
    m_languages.clear();
    for (std::string& line : utils::string::split(engine::files::readText("locale/locale.list"), '\n'))
    {
        if (!utils::string::trim(line).empty())
            m_languages.insert(line);
    }
}

const std::string& Localization::Translate(const std::string& key) const
{
    // Only the key asked for is put in capitals, so a table entry with small letters in its key is
    // not found.
    const auto found = m_texts.find(utils::string::ToUpper(key));
    if (found != m_texts.end())
        return found->second;
    LoggerComplain("General", "No localization for " + key + " in " + m_language);
    // A set doesn't move its elements, so the reference outlives both the caller's key and later
    // insertions.
    return *m_missing.insert(key).first; // callers pass temporaries
}

bool Localization::SwitchToLanguage(const std::string& language)
{
    std::vector<std::string> notLoaded;
    if (!IsLanguageSupported(language) || !TryReadLocale(notLoaded, language, false))
        return false;
    // Stores m_language rather than the argument: when only the English table could be read,
    // English is what is kept, and the result is still true.
    Settings::SetLanguage(m_language);
    return true;
}

// For "de", with a download folder and bundleOnly false, the order is the downloaded de.csv.gz and
// de.csv, the packaged pair, then the same four for "en". When all fail, the texts, language and
// source stay as they were.
bool Localization::TryReadLocale(std::vector<std::string>& notLoaded, const std::string& language, bool bundleOnly)
{
    std::string wanted = language.empty() ? Settings::GetLanguage() : language;
    if (wanted.empty())
        wanted = DeviceLanguage();

    std::vector<Candidate> candidates;
    AddCandidates(candidates, wanted, bundleOnly);
    if (wanted != c_english)
        AddCandidates(candidates, c_english, bundleOnly);

    for (const Candidate& candidate : candidates)
    {
        LoggerDoLog(ILogger::Debug, c_category, "Trying locale file %s", candidate.path.c_str());
        if (Read(candidate))
        {
            LoggerDoLog(ILogger::Debug, c_category, "Success");
            m_source = candidate.source;
            m_language = candidate.language;
            return true;
        }
        // Happens on the way to a success too, so a true result can come with paths in notLoaded.
        if (candidate.source == Download)
            notLoaded.push_back(candidate.path);
    }
    return false;
}

void Localization::AddCandidates(std::vector<Candidate>& candidates, const std::string& language, bool bundleOnly) const
{
    const std::string file = "locale/" + language + ".csv";
    if (!m_downloadFolder.empty() && !bundleOnly)
    {
        candidates.push_back({m_downloadFolder + "/" + file + ".gz", Download, language});
        candidates.push_back({m_downloadFolder + "/" + file, Download, language});
    }
    candidates.push_back({file + ".gz", Bundle, language});
    candidates.push_back({file, Bundle, language});
}

bool Localization::Read(const Candidate& candidate)
{
    const std::string path = engine::files::fullPath(candidate.path);
    if (path.empty())
        return false;

    engine::Data data;
    // A file named .gz that isn't gzip leaves data empty, and the next candidate gets its turn.
    if (!path.ends_with(".gz"))
        data = engine::files::readData(path);
    else if (engine::files::isGzip(path))
        data = engine::files::inflateGzip(path);
    return !data.empty() && FromBuffer(data.bytes(), data.size());
}

// Parses into a map of its own and moves it in at the end, so a failure keeps the old texts. The
// move ends the references to texts that Translate gave out.
bool Localization::FromBuffer(const void* bytes, size_t length)
{
    auto texts = TableReader({static_cast<const char*>(bytes), length}).Read();
    if (!texts)
    {
        LoggerDoLog(ILogger::Error, "Vorlaith:Locale", "%s", "Out of bounds!");
        return false;
    }
    m_texts = std::move(*texts);
    return true;
}

std::string Localization::RemapLocaleId(const std::string& language)
{
    return language == "ja" ? "jp" : language;
}

const std::string& tr(const std::string& key)
{
    // Without a table this is the argument itself, so the reference must not outlive a temporary
    // key.
    return s_current ? s_current->Translate(key) : key;
}

// Both take as much as a line allows: from its first tag to its last.

std::string htmlTr(const std::string& key)
{
    std::string_view rest = tr(key);
    std::string result;
    for (size_t start; (start = rest.find('<')) != rest.npos;)
    {
        result += rest.substr(0, start);
        rest.remove_prefix(start);
        if (const std::optional<std::string_view> words = TakeColoured(rest))
        {
            result += *words;
            continue;
        }
        result += '<';
        rest.remove_prefix(1);
    }
    return result += rest;
}

std::string htmlDelete(const std::string& key)
{
    std::string_view rest = tr(key);
    std::string result;
    for (size_t from = 0, start; (start = rest.find('<', from)) != rest.npos;)
    {
        const std::string_view line = FirstLine(rest.substr(start));
        const size_t end = line.rfind('>');
        // When this line has no closing bracket, the opening one stays and the search goes on at
        // the line's end.
        from = start + line.size();
        if (end == line.npos)
            continue;
        const std::string_view before = rest.substr(0, start);
        // White space on both sides of the cut goes too, line breaks included. If before is
        // nothing but spaces, npos + 1 wraps to 0 and nothing is added.
        result += before.substr(0, before.find_last_not_of(c_spaces) + 1);
        rest = WithoutLeadingSpaces(rest.substr(start + end + 1));
        from = 0;
    }
    return result += rest;
}
