#include "app/core/programmer/associations.h"

#include "app/core/programmer/comm.h"
#include "common/format.h"
#include "common/text.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

constexpr int kSelections = 64;

}  // namespace

std::vector<AssociationSlot> AssociationSlots(std::string_view model) {
  if (FindModel(model).sockets) return {{"A", 63}};
  if (FindModel(model).hardware == Hardware::Small) return {{"START", 0}};
  std::vector<AssociationSlot> slots;
  for (int i = 0; i < kSelections; ++i) slots.push_back({Format("%02d", i), i});
  return slots;
}

std::optional<std::vector<std::string>> ReadAssociations(
    Comm& comm, const std::vector<AssociationSlot>& slots) {
  std::vector<std::string> texts;
  for (const AssociationSlot& slot : slots) {
    std::string answer;
    if (!comm.Execute(Format("#sys -o get -p lliop -s %d", slot.number), &answer)) {
      return std::nullopt;
    }
    std::erase_if(answer, [](char c) { return c == '\r' || c == '\n' || c == '"'; });
    texts.push_back(std::move(answer));
  }
  return texts;
}

std::optional<std::string> SetAssociation(Comm& comm, int slot, const std::string& project,
                                          const std::string& channel) {
  if (!IsCommandValue(project)) return std::nullopt;
  std::string text = "\\projects\\" + project + ".qzp";
  const char* option = "-f";
  if (!channel.empty()) {
    if (!IsCommandValue(channel)) return std::nullopt;
    text = Format("-f %s --dmux %s", text, channel);
    option = "--pars";
  }
  const std::string command = Format("#sys -o set -p lliop -s %d %s \"%s\"", slot, option, text);
  return comm.Execute(command) ? std::optional(text) : std::nullopt;
}

bool ClearAssociation(Comm& comm, int slot) {
  return comm.Execute(Format("#sys -o set -p lliop -s %d -f \"\"", slot));
}

}  // namespace qz
