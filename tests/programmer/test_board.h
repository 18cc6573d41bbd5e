// What the test registers of a programmer read while its test board is plugged in.
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "tests/programmer/faults.h"

namespace qz {

class TestBoard {
 public:
  // `module`: a relay or demultiplexer module sits between the programmer and the board.
  TestBoard(std::uint32_t model, bool module);

  // Registers are called by their address, "h9000001a", or by their name, "PAC_OP".
  bool Write(std::string name, std::uint32_t value);
  std::optional<std::uint32_t> Read(std::string name, const ActiveFaults& faults) const;

 private:
  using Levels = std::array<bool, 8>;  // of the lines L01 to L07; 0 is not used

  std::uint32_t Stored(const std::string& name) const;
  std::uint32_t Stored(std::uint32_t address) const;
  std::uint32_t Channel(int site) const;
  bool IsOutput(int site, int line) const;
  bool OutputLevel(int site, int line) const;
  bool HasPullUp(int site, int line) const;
  bool NetLevel(int site, const std::vector<int>& net) const;
  Levels Lines(int site, const std::vector<Fault>& cuts) const;
  std::uint32_t Inputs(std::uint32_t address, const std::vector<Fault>& cuts) const;

  std::uint32_t model_;
  bool module_;
  bool okLit_ = false;  // the single OK/ERR output of the small programmer
  std::map<std::string, std::uint32_t> registers_;
};

}  // namespace qz
