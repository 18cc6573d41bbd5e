// Which project the programmer runs on its own, without a PC.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

class Comm;

struct AssociationSlot {
  std::string selection;  // what the user sets on the programmer to choose this project
  int number = 0;
};
std::vector<AssociationSlot> AssociationSlots(std::string_view model);

// One text a slot, in their order; nothing after the first slot that can't be read.
std::optional<std::vector<std::string>> ReadAssociations(Comm& comm,
                                                         const std::vector<AssociationSlot>& slots);

// The project's name has no folder and no extension; `channel` is that of a demultiplexer, or
// empty. Answers the new text of the slot, or nothing when the programmer refuses.
std::optional<std::string> SetAssociation(Comm& comm, int slot, const std::string& project,
                                          const std::string& channel);
bool ClearAssociation(Comm& comm, int slot);

}  // namespace qz
