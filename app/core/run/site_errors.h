// What the programmer tells about a failed run, as text for people.
#pragma once

#include <string>

namespace qz {

class Comm;

// The messages of the error lines, such as 'h40000012 17 "No answer"', then the lines themselves.
// Site 0: the whole project.
std::string DescribeErrors(const std::string& errors, int site);

// Of the programmer and of the driver module. Empty when the programmer doesn't answer.
std::string DescribeVersions(Comm& instrument, const std::string& module);

}  // namespace qz
