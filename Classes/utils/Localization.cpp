#include "utils/Localization.h"

#include "common/utils/Logger.h"
#include "common/utils/StringUtils.h"
#include "engine/files/Files.h"
#include "platform/DeviceInfoManager.h"
#include "utils/Settings.h"

#include <regex>

namespace
{
constexpr const char* c_category = "Vorlaith:Localization";
constexpr const char* c_english = "en";

const Localization* s_current = nullptr;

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
            if (comma == std::string_view::npos || comma + 1 == m_text.size())
                return {};
            const std::string_view key = m_text.substr(m_at, comma - m_at);
            m_at = comma + 1;

            const bool quoted = m_text[m_at] == '"';
            if (quoted && m_at + 1 == m_text.size())
                return {};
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
    InitLanguage();
    std::vector<std::string> notLoaded;
    TryReadLocale(notLoaded, "", true);
}

Localization::~Localization()
{
    if (s_current == this)
        s_current = nullptr;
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
    const auto found = m_texts.find(utils::string::ToUpper(key));
    if (found != m_texts.end())
        return found->second;
    LoggerComplain("General", "No localization for " + key + " in " + m_language);
    return *m_missing.insert(key).first; // callers pass temporaries
}

bool Localization::SwitchToLanguage(const std::string& language)
{
    std::vector<std::string> notLoaded;
    if (!IsLanguageSupported(language) || !TryReadLocale(notLoaded, language, false))
        return false;
    Settings::SetLanguage(m_language);
    return true;
}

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
    if (!path.ends_with(".gz"))
        data = engine::files::readData(path);
    else if (engine::files::isGzip(path))
        data = engine::files::inflateGzip(path);
    return !data.empty() && FromBuffer(data.bytes(), data.size());
}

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
    return s_current ? s_current->Translate(key) : key;
}

std::string htmlTr(const std::string& key)
{
    static const std::regex c_colour(
        R"re(<[\s]*font[\s]*color[\s]*=[\s]*["'].*["'][\s]*>(.*)<[\s]*\/[\s]*font[\s]*>)re", std::regex::icase);
    return std::regex_replace(tr(key), c_colour, "$1");
}

std::string htmlDelete(const std::string& key)
{
    static const std::regex c_tags(R"(\s*<.*>\s*)");
    return std::regex_replace(tr(key), c_tags, "");
}
