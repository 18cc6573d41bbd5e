#include "app/core/drivers/connections.h"

#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr const char* kLines[] = {"L01", "L02", "L03", "L04", "L05",
                                  "L06", "L07", "PPS", "GND", "RLY"};
constexpr std::size_t kPinWidth = 20, kCellWidth = 45;

IspConnection Ask(const DriverHost& drivers, const std::string& signal) {
  const DriverHost::Signal answer = drivers.CntGetSignal(signal);
  return {signal, std::string(Trim(answer.name)), std::string(Trim(answer.description))};
}

std::string Padded(std::string text, std::size_t width) {
  const std::size_t length = ToUtf32(text).size();
  if (length < width) text.append(width - length, ' ');
  return text;
}

std::string ConnectorCell(const DriverHost& drivers, char connector, char row, int pin) {
  const IspConnection found = Ask(drivers, Format("%c:%c%02d", connector, row, pin));
  return Padded(Format(" %c%02d: %s", row, pin, found.name), kPinWidth) + found.description;
}

}  // namespace

std::vector<IspConnection> SiteConnections(const DriverHost& drivers, std::string_view site) {
  std::vector<IspConnection> connections;
  for (const std::string line : kLines) {
    IspConnection connection = Ask(drivers, "Sx" + line);  // the only names that drivers know
    connection.line = std::string(site) + line;
    connections.push_back(std::move(connection));
  }
  return connections;
}

IspConnection ConnectionNote(const DriverHost& drivers) {
  IspConnection note = Ask(drivers, "SxNote");
  if (EqualsIgnoreCase(note.name, "NC") || note.name == "-") note.name.clear();
  return note;
}

std::string ConnectorTable(const DriverHost& drivers) {
  const std::string header = Padded(" Pin  Target Name   Target Signal Name", kCellWidth);
  std::string table = " ISP A" + std::string(39, ' ') + " ISP B\r\n" + header + header + "\r\n" +
                      Repeat("\u00AF", 128) + "\r\n";
  for (const char row : {'A', 'B', 'C'}) {
    for (int pin = 1; pin <= 16; ++pin) {
      table += Padded(ConnectorCell(drivers, 'A', row, pin), kCellWidth) +
               ConnectorCell(drivers, 'B', row, pin) + "\r\n";
    }
  }
  return table;
}

}  // namespace qz
