/*
 * Orders header names without regard to ASCII letter case and builds requests, whose method
 * follows from the constructor: an address alone makes a GET, an address with a body a POST, even
 * for an empty body.
 */
#include "common/network/HttpMessages.h"

#include "common/utils/Time.h"

#include <algorithm>

namespace
{
// Header names are ASCII, whatever the locale.
char Lower(char c)
{
    return c >= 'A' && c <= 'Z' ? char(c + ('a' - 'A')) : c;
}
} // namespace

bool HeaderNameLess::operator()(std::string_view left, std::string_view right) const
{
    // Names that differ only in case are neither less nor greater, so "ETag" and "etag" share one
    // map entry.
    return std::lexicographical_compare(left.begin(), left.end(), right.begin(), right.end(),
                                        [](char a, char b) { return Lower(a) < Lower(b); });
}

HttpRequest::HttpRequest(const char* url) : m_url(url), m_method("GET"), m_createTime(utils::time::TimeSeconds()) {}

HttpRequest::HttpRequest(const char* url, const std::string& body)
    : m_url(url),
      m_method("POST"),
      m_postData(body),
      m_createTime(utils::time::TimeSeconds())
{
}
