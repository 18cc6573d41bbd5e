#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace qz {

class Comm;
struct ProjectState;

// The sites present follow the model; a site that isn't present is disabled too.
void SetSitesOfModel(ProjectState& state);

// The model code for the number that the programmer answers to "#sys -o get -p model"; empty when
// this edition doesn't know it.
std::string ModelFromAnswer(std::uint32_t answer, int edition, std::string_view configured);
// Asks over the open link; empty too when the programmer doesn't answer.
std::string QueryProgrammerModel(Comm& comm, const ProjectState& state);

}  // namespace qz
