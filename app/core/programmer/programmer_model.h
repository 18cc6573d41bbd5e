#pragma once

#include <cstdint>
#include <string>

namespace qz {

class Comm;
struct ProjectState;

// The sites present follow the model; a site that isn't present is disabled too.
void SetSitesOfModel(ProjectState& state);

// The model code for the number that the programmer answers to "#sys -o get -p model"; empty when
// this edition doesn't know it.
std::string ModelFromAnswer(std::uint32_t answer, const ProjectState& state);
// Asks over the open link; empty too when the programmer doesn't answer.
std::string QueryProgrammerModel(Comm& comm, const ProjectState& state);

// Of the configured external module: demultiplexer channels for each site, and whether it is a
// relay barrier.
int GetExtModuleChannels(const ProjectState& state);
bool GetExtModuleRelay(const ProjectState& state);

}  // namespace qz
