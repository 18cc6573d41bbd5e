// The volatile memory of each programming site, a data source of projects.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

namespace qz {

class Comm;

constexpr std::uint32_t kVolatileSize = 512;

// Sites count from 1. Nothing when the programmer doesn't give all bytes.
std::optional<std::vector<std::uint8_t>> VolatileRead(Comm& comm, int site, std::uint32_t address,
                                                      std::uint32_t length);
bool VolatileWrite(Comm& comm, int site, std::uint32_t address, std::span<const std::uint8_t> data);

// "h00 h0F", as the programmer and the user write bytes.
std::string DataPatternText(std::span<const std::uint8_t> bytes);

}  // namespace qz
