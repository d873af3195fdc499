/*
 * Gathers the complaints that the engine reports and holds them against what the running test
 * declared. Note puts them into one book for the whole process, and a googletest listener judges
 * and empties that book when a test ends. FailTestsOnComplaints has to run before the tests, as it
 * hooks up both ends.
 */
#include "Complaints.h"

#include "engine/base/Log.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <mutex>

namespace
{
using Texts = std::vector<std::string>;

struct Book
{
    // Guards the complaints alone, which several threads may add; the other two lists are used
    // without it and belong to the test's thread.
    std::mutex mutex;
    Texts complaints;
    Texts expected;
    Texts allowed;
};

Book& TheBook()
{
    static Book& book = *new Book; // threads may complain while the process ends
    return book;
}

void Note(std::string_view text)
{
    const std::lock_guard lock(TheBook().mutex);
    TheBook().complaints.emplace_back(text);
}

bool Holds(const std::string& complaint, std::string_view text)
{
    return complaint.find(text) != std::string::npos;
}

std::string List(Texts complaints)
{
    std::string list;
    while (!complaints.empty())
    {
        // A copy, since the next line erases the element itself with its equals. Three equal
        // complaints become one entry with "(3 times)".
        const std::string first = complaints.front();
        const size_t times = std::erase(complaints, first);
        list += "\n  " + first.substr(0, 500) + (times > 1 ? " (" + std::to_string(times) + " times)" : "");
    }
    return list;
}

class Judge final : public testing::EmptyTestEventListener
{
    void OnTestEnd(const testing::TestInfo&) override { JudgeComplaints(); }
};
} // namespace

void ExpectComplaint(std::string text)
{
    TheBook().expected.push_back(std::move(text));
}

void AllowComplaints(std::string text)
{
    TheBook().allowed.push_back(std::move(text));
}

Texts ComplaintsOf(const std::function<void()>& function)
{
    const Texts earlier = TakeComplaints();
    function();
    const Texts complaints = TakeComplaints();
    // What was there before goes back for the judge, while the function's own complaints stay out
    // of the book.
    std::ranges::for_each(earlier, Note);
    return complaints;
}

Texts TakeComplaints(std::string_view text)
{
    const std::lock_guard lock(TheBook().mutex);
    Texts taken;
    std::erase_if(TheBook().complaints, [&](const std::string& complaint) {
        if (Holds(complaint, text))
            taken.push_back(complaint);
        return Holds(complaint, text);
    });
    return taken;
}

void ForgetComplaints()
{
    TakeComplaints();
    TheBook().expected.clear();
    TheBook().allowed.clear();
}

void ComplainOfUnknownCall(const std::string& name)
{
    engine::complain("The server doesn't know the call \"" + name + "\"");
}

void JudgeComplaints()
{
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    Texts complaints = TakeComplaints();
    Texts inOrder = std::exchange(TheBook().allowed, {});
    // Nothing is erased until all expected texts were looked for, so one complaint can satisfy two
    // of them.
    for (const std::string& text : std::exchange(TheBook().expected, {}))
    {
        if (std::ranges::none_of(complaints, [&](const std::string& one) { return Holds(one, text); }))
            ADD_FAILURE_AT(test.file(), test.line()) << "Nothing complained of \"" << text << '"';
        inOrder.push_back(text);
    }
    for (const std::string& text : inOrder)
        std::erase_if(complaints, [&](const std::string& one) { return Holds(one, text); });
    if (!complaints.empty())
        ADD_FAILURE_AT(test.file(), test.line()) << "Complaints that the test didn't expect:" << List(complaints);
}

void FailTestsOnComplaints()
{
    engine::setComplaintListener(Note);
    // Googletest owns the listener from here on and deletes it.
    testing::UnitTest::GetInstance()->listeners().Append(new Judge);
}
