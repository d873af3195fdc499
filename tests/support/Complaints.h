#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Every test fails on a complaint that it didn't expect: a failed assertion; a member, handler, class, frame, picture,
// model, sound, file or text that is missing; a call that the server doesn't know.

/// Somewhere in this test, before or after, there has to be a complaint that holds the text; all such are in order.
void ExpectComplaint(std::string text);

/// In this test complaints that hold the text are in order. Without a text all are: for tests of damaged input.
void AllowComplaints(std::string text = {});

/// The complaints while the function runs; they are the caller's to judge.
std::vector<std::string> ComplaintsOf(const std::function<void()>& function);

/// The complaints so far that hold the text; they are the caller's to judge.
std::vector<std::string> TakeComplaints(std::string_view text = {});

/// Drops what was complained of, expected and allowed so far.
void ForgetComplaints();

/// For a server's options.
void ComplainOfUnknownCall(const std::string& name);

/// Fails the present test on what is amiss so far, and begins anew.
void JudgeComplaints();

/// Once, before the tests run: each is judged at its end.
void FailTestsOnComplaints();
