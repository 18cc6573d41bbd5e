// V850, 78K0, 78K0R, RL78 and RH850 controllers on their serial programming interface.
#include "drivers/renesas/read_back.h"
#include "drivers/renesas/serial_programming.h"

namespace qz::driver {
namespace {

// The key declarations, the list of names and the search for entry pulses all count to this
// number, from Protocol1 to Protocol6. They have to share it, or a protocol could be offered whose
// keys were never declared.
constexpr std::uint32_t kProtocols = 6;

// Devices are told apart by the letter of their programming flow.
Condition IsFlow(const char* letters) {
  // The lambda keeps only the pointer, so the letters must outlive it; the string literals passed
  // in this driver do.
  return [=](const Device& device) {
    // FLOW is stored as a number and compared as a character: 88 is 'X', so IsFlow("AVX") holds
    // for it. One letter out of the text is enough. An empty text matches no flow, and neither
    // does a FLOW of 0, because the view leaves out the terminator.
    return std::string_view(letters).find(static_cast<char>(device["FLOW"])) !=
           std::string_view::npos;
  };
}

// The end address alone decides: 0 means no data flash, whatever DATA_SA holds.
bool HasData(const Device& device) {
  return device["DATA_EA"] != 0;
}
// Only a leading '-' stands for "none". An empty text therefore counts as having a kernel.
bool HasDataKernel(const Device& device) {
  return !device.Text("DATA_KERNELFILE").starts_with('-');
}

// What the programmer must know about a kind of device: 16 bytes. This driver looks at some, too.
struct DeviceType {
  // Compared with SIGN2_3. Because 0 is the wildcard, a device whose own signature is 0 can match
  // only wildcard rows.
  std::uint32_t signature;  // 0: any
  // The comparison with FamilyName is exact, including upper and lower case.
  std::string_view family;  // "": any
  // This field has no wildcard; a row fits its own flow alone.
  char flow;
  // The text goes unchanged into TypeVector. Counted from 0, this driver tests bytes 3, 7 and 13
  // through HasTypeByte.
  const char* bytes;
};
// clang-format off
constexpr DeviceType kTypes[] = {
    {0x7F20, "V850", 'A', "1,1,1,1,1,0,1,1,1,1,1,1,1,0,1,1"},
    {0x7F40, "V850", 'A', "1,1,1,1,1,0,1,1,1,1,1,1,1,0,1,1"},
    {0xEF40, "V850", 'A', "1,1,1,1,1,0,1,1,1,1,1,3,1,1,1,1"},
    {0x4F40, "V850", 'A', "1,1,1,1,1,0,1,1,1,1,1,3,1,1,1,1"},
    {0xDF40, "V850", 'A', "1,1,1,1,1,0,1,1,1,1,1,1,1,0,1,1"},
    {0x7F02, "V850", 'A', "1,1,1,1,2,0,2,1,2,1,1,2,1,1,1,1"},
    {0xEF02, "V850", 'A', "1,1,1,1,3,0,2,1,2,1,1,4,1,1,1,1"},
    {0x7F01, "78K0", 'A', "1,1,1,1,1,0,1,1,1,1,1,1,1,0,1,1"},
    {0x7F01, "V850", 'A', "1,1,1,1,2,0,2,1,2,1,1,2,1,1,1,0"},
    {0x7F04, "78K0", 'A', "1,1,1,0,2,0,2,1,2,1,1,2,1,0,1,0"},
    {0x7F04, "V850", 'A', "1,1,1,1,3,0,2,1,2,1,1,4,1,1,1,1"},
    {0x7F04, "78K0R", 'C', "1,0,0,1,1,0,1,1,1,1,1,1,1,0,1,0"},
    {0xEF04, "78K0R", 'C', "1,0,0,2,2,0,1,1,1,1,1,2,1,0,1,0"},
    {0x0004, "V850", 'E', "1,0,1,1,1,1,1,0,2,1,1,2,0,1,0,0"},
    {0x0001, "V850", 'E', "1,0,1,1,1,1,1,1,1,1,1,1,0,1,0,0"},
    {0, "", 'B', "0,0,0,0,0,1,1,1,1,1,0,1,1,0,0,0"},
    {0, "", 'D', "1,0,0,1,1,0,1,1,1,1,1,1,1,0,1,0"},
    {0, "", 'F', "1,1,0,1,1,0,1,0,1,1,1,5,1,0,0,0"},
    {0, "", 'X', "1,1,1,1,2,0,2,1,2,1,1,0,1,1,0,0"},
    {0x617F, "78K0", 'V', "1,1,1,1,1,1,0,1,0,1,1,0,0,0,0,0"},
};
// clang-format on

bool FindType(Device& device) {
  // The first row that fits on all three points wins. Signature 0x7F01 with flow A occurs twice
  // and is settled by the family. The wildcard rows belong to flows B, D, F and X, which have no
  // specific rows; a specific row added for one of these has to go above its wildcard row.
  const auto* type = std::ranges::find_if(kTypes, [&](const DeviceType& candidate) {
    return (candidate.signature == 0 || candidate.signature == device["SIGN2_3"]) &&
           (candidate.family.empty() || candidate.family == device.Text("FamilyName")) &&
           static_cast<std::uint32_t>(candidate.flow) == device["FLOW"];
  });
  // An unknown combination, such as flow C with family V850, makes the driver refuse the device.
  if (type == std::end(kTypes)) return false;
  // The result is kept with the device, where HasTypeByte and the "type" setting read it. So
  // FindType has to succeed before either of them is used.
  device.Set("TypeVector", std::string(type->bytes));
  return true;
}

// Counted from 0.
Condition HasTypeByte(std::size_t index) {
  // ListByte gets positions that start at 1, hence the addition: HasTypeByte(7) reads the eighth
  // number of the list. The reader is built once and kept in the lambda.
  return [byte = ListByte("TypeVector", index + 1)](const Device& device) {
    return byte(device) != 0;
  };
}

// UART and clocked protocols each have their own source key, and 0 in it means the internal
// oscillator. The answer depends on the "protocol" setting, so that must be set first and the
// clock checked again whenever it changes.
bool OscillatorIsInternal(const Device& device) {
  return device[IsUart(device.Conf("protocol")) ? "UART_OSC_SOURCE" : "CSI_OSC_SOURCE"] == 0;
}
// With the internal oscillator this limit and the upper one are both INTERNAL_OSC, which leaves a
// single valid value. An external oscillator may go down to 1 MHz, even where RANSET_CLK_MIN is
// higher; BusFrequencies then raises the result.
std::uint32_t SlowestOscillator(const Device& device) {
  return OscillatorIsInternal(device) ? device["INTERNAL_OSC"] : 1000000;
}
std::uint32_t FastestOscillator(const Device& device) {
  return device[OscillatorIsInternal(device) ? "INTERNAL_OSC" : "RANSET_CLK_MAX"];
}
// The starting value for an external oscillator is RANSET_CLK_MIN, not the 1 MHz that the range
// would allow.
std::uint32_t UsualOscillator(const Device& device) {
  return device[OscillatorIsInternal(device) ? "INTERNAL_OSC" : "RANSET_CLK_MIN"];
}

// The highest multiple of the oscillator's frequency that the processor can bear.
std::vector<std::string> BusFrequencies(const Device& device) {
  // The arithmetic is in 64 bits because a product can pass 32 bits: with factor 32 this happens
  // from 134217728 Hz upward.
  const std::uint64_t oscillator = device.ConfNumber("osc_freq");
  const std::uint64_t lowest = device["RANSET_CLK_MIN"], highest = device["RANSET_CLK_MAX"];
  std::uint64_t frequency = oscillator;
  // The factors rise, so the last one that fits is the largest. With 8 MHz and a limit of 64 MHz
  // the results are 16, 32 and 64 MHz, while 128 MHz is passed over. A PLL_MAX of 1 keeps the
  // oscillator's own frequency.
  for (const unsigned factor : {2, 4, 8, 16, 32}) {
    if (device["PLL_MAX"] != 1 && oscillator * factor <= highest) frequency = oscillator * factor;
  }
  // If no factor fits, the oscillator's frequency may still lie outside the limits and is pulled
  // in here. Should the limits be the wrong way round, the upper one wins, a case that std::clamp
  // doesn't allow.
  frequency = std::min(std::max(frequency, lowest), highest);
  // Flow X may also run at the limit itself, and that choice comes first because callers take
  // front(). With 16 MHz and a limit of 120 MHz the list is 120000000, 64000000. If both values
  // are equal, the entry below stays the only one.
  if (IsFlow("X")(device) && frequency != highest) {
    return {std::to_string(highest), std::to_string(frequency)};
  }
  return {std::to_string(frequency)};
}

// The rates depend on the protocol, the flow, the type bytes and, in flow B, the oscillator.
// Whoever changes one of these has to refresh the "bitrate" setting. For some flows the list can
// be empty, which the acceptance test relies on.
std::vector<std::string> Bitrates(const Device& device) {
  // Lists passed through here are tied to the device's RANSET_SCK limits; lists returned directly
  // are the same for all devices of that flow.
  const auto possible = [&device](std::vector<std::uint32_t> rates) {
    return Rates(std::move(rates), "RANSET_SCK_MIN", "RANSET_SCK_MAX")(device);
  };
  // Clocked protocols leave here with one list for all flows, so the cases below concern UART
  // alone.
  if (!IsUart(device.Conf("protocol"))) {
    return possible({10000000, 5000000, 2500000, 1250000, 750000, 250000});
  }
  switch (device["FLOW"]) {
    case 'A':
      // A zero in this byte leaves a single rate. It applies, for example, to 78K0 with signature
      // 0x7F04.
      if (!HasTypeByte(3)(device)) return {"115200"};
      // Other families get 500000 in addition, but their list is checked against the device's
      // limits, while that of V850 is fixed.
      if (device.Text("FamilyName") != "V850") {
        return possible(
            {500000, 153600, 128000, 115200, 76800, 57600, 38400, 31250, 19200, 9600, 4800, 2400});
      }
      return {"153600", "128000", "115200", "76800", "57600", "38400",
              "31250",  "19200",  "9600",   "4800",  "2400"};
    case 'B':
      // The rate follows the clock: 8000000 / 10000 * 144 gives 115200, 10000000 gives 144000 and
      // 6000000 gives 86400. All three listed clocks divide by 10000 without a remainder.
      return {std::to_string(device.ConfNumber("osc_freq") / 10000 * 144)};
    case 'C':
      return possible({2000000, 1000000, 500000, 250000, 115200});
    case 'D':
      return {"500000", "250000", "125000"};
    case 'E':
      return {"2000000", "1000000", "500000", "115200", "9600"};
    case 'F':
      return possible({1000000, 500000, 250000, 115200});
    case 'V':
      return {"76800", "38400", "31250", "19200", "9600", "4800"};
    case 'X':
      return {"2000000", "1500000", "1000000", "500000", "250000", "115200", "38400", "9600"};
    default:
      // A flow without a case has no UART rate, and the acceptance test turns an empty list into a
      // refusal.
      return {};
  }
}

std::vector<Control> MakeControls() {
  const Choices protocols = [](const Device& device) { return ProtocolNames(device, kProtocols); };
  std::vector<Control> controls = SerialControls(protocols, EntryPulses(kProtocols), Bitrates);

  // These flows get a field with a range for the oscillator. The protocol hook uses the same
  // condition, so it leaves the listed clocks of the other flows alone.
  const Condition hasOscillatorField = IsFlow("AEVX");
  // The first entry is the preferred one. The oscillator has to be stored beforehand, since
  // BusFrequencies reads it from the settings.
  const auto updateBus = [](Device& device) {
    device.SetConf("bus_freq", BusFrequencies(device).front());
  };
  // This reference points into the vector and is valid only until the clock controls are inserted
  // below. Nothing may use it after that.
  Control& protocol = Find(controls, "protocol");
  // The hook from SerialControls is copied into the new one before it is overwritten, and it runs
  // first. Without it, a new protocol would no longer update the bitrate and the entry pulses.
  protocol.afterSet = [=, refresh = protocol.afterSet](Device& device) {
    refresh(device);
    if (!hasOscillatorField(device)) return;
    // Another protocol may need the other oscillator.
    const std::uint32_t oscillator = device.ConfNumber("osc_freq");
    // A value that still fits is kept. If an external 5 MHz was set and the new protocol uses an
    // internal 8 MHz, both limits are 8000000, so 5000000 fails and is replaced.
    if (oscillator >= SlowestOscillator(device) && oscillator <= FastestOscillator(device)) return;
    // The oscillator goes first, because the bus frequency is calculated from it. Setting it here
    // directly is why updateBus is called explicitly as well.
    device.SetConf("osc_freq", std::to_string(UsualOscillator(device)));
    updateBus(device);
  };
  const auto fieldCaption = [](const Device& device) {
    return OscillatorIsInternal(device) ? "Internal oscillator frequency (Hz)"
                                        : "External oscillator frequency (Hz)";
  };
  const auto listCaption = [](const Device& device) {
    return IsFlow("B")(device) ? "DGCLK frequency" : "Internal oscillator frequency (Hz)";
  };
  // Flow B offers three clocks; any other flow has just its internal frequency, so index 0 is
  // always present.
  const auto listed = [](const Device& device) -> std::vector<std::string> {
    if (IsFlow("B")(device)) return {"10000000", "8000000", "6000000"};
    return {std::to_string(device["INTERNAL_OSC"])};
  };
  // Two controls share the name "osc_freq", but their conditions never hold together: A, E, V and
  // X get the range, B, C and F the list, and D gets neither. Flow B starts at index 1, 8000000,
  // which leads to 115200 baud. Its hook must refresh the bitrate, because that rate is calculated
  // from the clock.
  const std::vector<Control> clocks = {
      {.group = kCommunication,
       .name = "osc_freq",
       .caption = fieldCaption,
       .rule = Range(SlowestOscillator, FastestOscillator),
       .initial = Decimal(UsualOscillator),
       .afterSet = updateBus,
       .when = hasOscillatorField},
      {.group = kCommunication,
       .name = "osc_freq",
       .caption = listCaption,
       .rule = OneOfOrFirst(listed),
       .initial = [=](const Device& device) { return listed(device)[IsFlow("B")(device) ? 1 : 0]; },
       .afterSet = [](Device& device) { KeepOrSelect(device, "bitrate", Bitrates(device)); },
       .when = Not(IsFlow("ADEVX"))},
      {.group = kCommunication,
       .name = "bus_freq",
       .caption = "CPU Bus frequency (Hz)",
       .rule = OneOfOrFirst(BusFrequencies),
       .when = IsFlow("AVX")}};
  // The bitrate is the last control that SerialControls adds, so this puts the clocks just ahead
  // of it. That order matters for flow B, whose bitrate needs the clock. A control appended there
  // later would shift the place.
  controls.insert(controls.end() - 1, clocks.begin(), clocks.end());

  // The same name is declared as a group in DefineDriver, also for flow X alone; the two have to
  // stay equal.
  const char* special = "Special Options";
  return Join(
      controls,
      {{special,
        "idcode_security_mode",
        "ID code security mode",
        OneOf({"command_protection", "ID_authentication"}),
        {},
        "For the serial programming interface the default mode is the 'command protection' mode "
        "(2AH), where the read,the write and the erase command can be disabled independently (via "
        "security command).When 'ID Authentication Mode' (28H) is set, the programmer needs to "
        "transmit the ID code before any other operation is possible.Note: For the P1x-C family, "
        "the ID authentication mode should not be used.",
        {},
        IsFlow("X")},
       {special,
        "idcode_src",
        "ID code for authentication",
        OneOf({"FILE", "COSTANT"}),
        "COSTANT",
        "This MCU function prevents the Flash memory from being read out by anyone other than the "
        "user.\nIf the code the user inputs does not match the ID code written to the "
        "microcontroller, the flash memory cannot be accessed.\nThe ID code for authentication is "
        "mapped in the image file at h01002000.\nThe ID code for setting is mapped in the image "
        "file at h01001000.",
        {},
        IsFlow("X")},
       {special,
        "idcode_value",
        "ID code value",
        IdCode("[ID1 ID2 ID3 ID4 .. ID14 ID15]"),
        "[hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF]",
        {},
        {},
        IsFlow("X")}});
}

// Both addresses are used for flow X only. The first one ends the code flash and begins the user
// boot area, so the two can't overlap.
constexpr std::uint32_t kUserBoot = 0x01000000, kSecondData = 0xFF300000;

// Only an exact start counts: a row that merely contains the address is dropped. The result is
// empty if no row starts there.
std::vector<SectorRange> RowAt(const Device& device, std::uint32_t start) {
  std::vector<SectorRange> rows = BlockRows(device);
  std::erase_if(rows, [start](const SectorRange& row) { return row.start != start; });
  return rows;
}

// All rows before the user boot area and the data flash. Only flow X programs around gaps.
std::vector<SectorRange> CodeFlash(const Device& device) {
  // Flow X ends its code flash at the fixed boot address, the others at the start of the data
  // flash.
  const bool isX = IsFlow("X")(device);
  const std::uint32_t end = isX ? kUserBoot : device["DATA_SA"];
  std::vector<SectorRange> rows = BlockRows(device);
  // Without data flash DATA_SA means nothing as a border, so all rows stay. The cut runs from the
  // first row at or past the border to the end and therefore expects rows in ascending order. If
  // no row lies there, nothing is erased.
  if (isX || HasData(device)) {
    rows.erase(
        std::ranges::find_if(rows, [end](const SectorRange& row) { return row.start >= end; }),
        rows.end());
  }
  // Merged returns a function, which is called at once, so the reference to the local rows is
  // still valid.
  if (isX) return Merged([&](const Device&) { return rows; })(device);
  // All rows may have been cut off, and front() and back() need at least one.
  if (rows.empty()) return {};
  // One range covers everything from the first row to the last, gaps included: rows 0 to 3FFF and
  // 8000 to FFFF become 0 to FFFF.
  return {{rows.front().start, rows.front().start, rows.back().end}};
}

// Other flows get no user boot area even if one of their rows starts at that address.
std::vector<SectorRange> UserBoot(const Device& device) {
  if (!IsFlow("X")(device)) return {};
  return RowAt(device, kUserBoot);
}
bool HasUserBoot(const Device& device) {
  return !UserBoot(device).empty();
}

// DATA_EA is the last address itself, not the one behind it. Flow X can have a second area, taken
// from the block rows, but it too is left out when DATA_EA is 0.
std::vector<SectorRange> DataFlash(const Device& device) {
  if (!HasData(device)) return {};
  std::vector<SectorRange> areas = {{device["DATA_SA"], device["DATA_SA"], device["DATA_EA"]}};
  return IsFlow("X")(device) ? Join(areas, RowAt(device, kSecondData)) : areas;
}

// In the programmer's volatile memory the host leaves this place behind the code flash's checksums.
std::vector<SectorRange> UserBootChecksum(const Device& device) {
  // Start and end remain those of the user boot area; only the place on the host's side changes.
  std::vector<SectorRange> areas = UserBoot(device);
  for (SectorRange& area : areas) {
    // Each range of the code flash takes 4 bytes of checksum. With two merged ranges the user boot
    // checksum follows at offset 8. The count must come from CodeFlash itself, so that it stays
    // right when the merging changes.
    area.source = 4 * static_cast<std::uint32_t>(CodeFlash(device).size());
  }
  return areas;
}

// A small area with an address of its own in the image.
struct SmallArea {
  // Commands and answers both take the name from here, so they can't differ.
  const char* name;
  // The source is the address in the image, while the device side counts from 0. Either value may
  // be a constant or a function of the device.
  Value source, length;

  // The range starts at 0 in the device's memory and at source in the image. Group tells the host
  // the same pair, so both must change together.
  CommandMemory Memory() const { return {name, OneRange(source, 0, length)}; }
  MemoryGroup Group(const char* description, Condition when) const {
    return {.name = name,
            .runs = OneRun(0, length),
            .description = description,
            .sourceAddress = HexText(source),
            .when = std::move(when)};
  }
};

// A number or text for each of some flows, and one for all others.
template <typename Type>
auto ByFlow(std::vector<std::pair<const char*, std::type_identity_t<Type>>> choices, Type other) {
  // The type comes from the last argument alone, which lets the choices be written as a plain
  // braced list. Everything is captured by value, because the function is called long after the
  // list is gone.
  return [=](const Device& device) {
    // The first entry that contains the flow wins. For {"AX", 1}, {"E", 20} and otherwise 8, flow
    // A gives 1, flow E gives 20 and flow F gives 8.
    for (const auto& [flows, choice] : choices) {
      if (IsFlow(flows)(device)) return choice;
    }
    return other;
  };
}

// The length varies with the flow as well as the place: one byte for A and X, 20 for E and 8 for
// the rest.
const SmallArea kSecurity{"sec", ByFlow({{"X", 0x3000000}, {"E", 0xF00000}}, 0x100000),
                          ByFlow({{"AX", 1}, {"E", 20}}, 8)};
const SmallArea kOptionByte{"opb", ByFlow({{"E", 0xF00028}, {"X", 0x2000000}}, 0),
                            [](const Device& device) {
                              // Flow E depends on the type: signature 0x0001 has byte 7 set and
                              // gets 36 bytes, while 0x0004 has a zero there and gets 4. FindType
                              // must have run by then.
                              if (!IsFlow("E")(device)) return 32;
                              return HasTypeByte(7)(device) ? 36 : 4;
                            }};
// In flow E this area lies between two others: security ends at F00013, this one covers F00018 to
// F00023, and the option bytes begin at F00028. A longer length would run into them.
const SmallArea kDebugId{"ocd", 0xF00018, 12};
// This is the place of the ID code for setting. The one for authentication lies at h01002000, as
// the help text of "idcode_src" says.
const SmallArea kIdCode{"idcode", 0x1001000, 16};
// The length is repeated in words in the description of the answer group.
const SmallArea kOtp{"otp", 0x10000000, 98};

std::vector<CommandRow> MakeCommands() {
  const CommandMemory flash{"flash", CodeFlash};
  CommandMemory data{"ee", DataFlash};
  // Ties every row built from this memory to the presence of data flash.
  data.when = HasData;
  // The commands address user boot as "flash", just like the code flash; the ranges alone tell the
  // two apart.
  CommandMemory boot{"flash", UserBoot};
  boot.word = "uboot";  // to the host alone
  // Copied after the word is set, so that the checksum row also appears as "uboot" to the host.
  // Only the ranges differ.
  CommandMemory bootChecksum = boot;
  bootChecksum.ranges = UserBootChecksum;
  const CommandMemory security = kSecurity.Memory(), option = kOptionByte.Memory(),
                      debugId = kDebugId.Memory(), idCode = kIdCode.Memory(), otp = kOtp.Memory();
  // The checksums land in the programmer's volatile memory, so these rows share the same leading
  // comment and output and differ only in their own comment.
  const auto checksum = [](const char* comment) {
    return MemoryStep{{kVolatileComment, kVolatileOut, comment}, "read -v chks"};
  };
  // Goes to READ_FLASH and READ_EE, whose memory can't be read back on every type. Signature
  // 0x7F20, for example, has a zero here.
  const Condition canRead = HasTypeByte(13);
  const Text readFlash =
      ByFlow({{"X", "Read Program memory (readout method)"}}, "Read Program memory");
  // clang-format off
  std::vector<CommandRow> rows = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      {"PROTECT", 1, "protect", "-", kEveryGroup, "flash", false, "Disable serial programming interface",
       {"// Disables the serial programming interface ", Command("protect")}},
      {"RUN_DATAPROG", 0, "run", "dataprog", kEveryGroup, "flash", false, "Execute Dataflash programming code",
       {"// Execute Dataflash programming code", Command("run -v dataprog")}},
      {"ERASE_ALL", 0, "erase", "all", kEraseGroup, "flash", false, "Chip Erase",
       {"// Chip Erase", Ranges("erase", "flash", CodeFlash, NoSource), Ranges("erase", "flash", UserBoot, NoSource),
        Ranges("erase", "ee", DataFlash, NoSource), Command("erase -m all")}, IsFlow("X")},
      EraseAllRow("flash", ByFlow({{"E", "Erase all memories (Program,Data and Option)"}, {"V", "Chip Erase"}}, "Unprotect and Erase all memories"), false,
                  "// Unprotect and Erase all memories"),

      Row("ERASE_FLASH", {{"// Erases memory"}, "erase", NoSource}, flash, "Erase Program memory"),
      Row("BLANKCHECK_FLASH", {{"// Blank Check memory"}, "blankcheck", NoSource}, flash, "Blank Check Program memory"),
      Row("PROGRAM_FLASH", {{"// Programs memory"}, "program"}, flash, "Program Program memory"),
      Row("VERIFY_FLASH_READ", {{"// Verifies memory (readout method)"}, "verify -v read"}, flash,
          ByFlow({{"V", "Verify Program memory"}}, "Verify Program memory (readout method)")),
      Row("VERIFY_FLASH_CHKS", {{"// Verifies  memory (checksum method)"}, "verify -v chks"}, flash, "Verify Program memory (checksum method)"),
      Row("READ_FLASH", {{"// Reads back memory"}, "read"}, flash, readFlash, false, canRead),
      Row("VERIFY_READ_F_CHKS", checksum("// Reads back checksum memory"), flash, "Read Program memory (checksum method)"),

      Row("ERASE_UB", {{"// Erases User Boot memory"}, "erase", NoSource}, boot, "Erase User Boot memory"),
      Row("BLANKCHECK_UB", {{"// Blank Check User Boot memory"}, "blankcheck", NoSource}, boot, "Blank Check User Boot memory"),
      Row("PROGRAM_UB", {{"// Programs User Boot memory"}, "program"}, boot, "Program User Boot memory"),
      Row("VERIFY_UB_READ", {{"// Verifies User Boot memory (readout method)"}, "verify -v read"}, boot, "Verify User Boot memory (readout method)"),
      Row("READ_UB", {{"// Reads back User Boot memory"}, "read"}, boot, "Read User Boot memory (readout method)"),
      Row("VERIFY_READ_UB_CHKS", checksum("// Reads back checksum User Boot memory"), bootChecksum, "Read User Boot memory (checksum method)"),

      Row("ERASE_EE", {{"// Erases Data memory"}, "erase", NoSource}, data, "Erase Data memory"),
      Row("BLANKCHECK_EE", {{"// Blank Check Data memory"}, "blankcheck", NoSource}, data, "Blank Check Data memory"),
      Row("PROGRAM_EE", {{"// Programs Data memory"}, "program"}, data, "Program Data memory"),
      Row("VERIFY_EE_READ", {{"// Verifies Data memory (readout method)"}, "verify -v read"}, data, "Verify Data memory (readout method)"),
      Row("VERIFY_EE_CHKS", {{"// Verifies Data memory (checksum method)"}, "verify -v chks"}, data, "Verify Data memory (checksum method)"),
      Row("READ_EE", {{"// Reads back Data memory"}, "read"}, ReadBack(data), "Read Data memory", false, canRead),
      Row("VERIFY_READ_EE_CHKS", checksum("// Reads back checksum memory"), ReadBack(data, Result::Checksum), "Read Data memory (checksum method)"),

      Row("PROGRAM_OPB", {{"// Programs Option byte"}, "program"}, option, ByFlow({{"E", "Program Option byte (@F00028h)"}}, "Program Option byte")),
      Row("VERIFY_OPB_READ", {{"// Verifies Option byte"}, "verify -v read"}, option, ByFlow({{"E", "Verify Option byte (@F00028h)"}}, "Verify Option byte")),
      Row("READ_OPB", {{"// Reads back Option byte"}, "read", ZeroSource}, option, "Read Option byte"),
      Row("PROGRAM_OCD", {{"// Programs OCD Security ID"}, "program"}, debugId, "Program OCD Security (@F00018h)"),
      Row("VERIFY_OCD_READ", {{"// Verifies OCD Security ID"}, "verify -v read"}, debugId, "Verify OCD Security (@F00018h)"),
      Row("READ_OCD", {{"// Reads back OCD Security ID"}, "read", ZeroSource}, debugId, "Read OCD Security"),
      Row("PROGRAM_SEC", {{"// Programs Security memory"}, "program"}, security,
          ByFlow({{"E", "Program Security Data (@F00000h)"}, {"X", "Program Security (command protection)"}, {"A", "Security set"}}, "Program Security")),
      Row("VERIFY_SEC_READ", {{"// Verifies Security memory (readout method)"}, "verify -v read"}, security,
          ByFlow({{"E", "Verify Security Data (@F00000h)"}, {"X", "Verify Security (command protection)"}}, "Verify Security")),
      Row("READ_SEC", {{"// Reads back Security memory"}, "read", ZeroSource}, security,
          ByFlow({{"E", "Read Security data"}, {"X", "Read Security byte"}}, "Read Security")),
      Row("PROGRAM_IDCODE", {{"// Set ID code."}, "program"}, idCode, "Set ID code"),
      Row("VERIFY_IDCODE", {{"// Verify ID code."}, "verify -v read"}, idCode, "Verify ID code (command protection only)"),
      Row("READ_IDCODE", {{"// Read ID code."}, "read", ZeroSource}, idCode, "Read ID code (command protection only)"),
      Row("PROGRAM_OTP", {{"// Programs OTP information"}, "program"}, otp, "Program OTP information"),
      Row("VERIFY_OTP_READ", {{"// Verifies OTP information"}, "verify -v read"}, otp, "Verify OTP information"),
      Row("READ_OTP", {{"// Reads back OTP"}, "read", ZeroSource}, otp, "Read OTP memory"),
      {"PROGRAM_ICU_S", 0, "program", "-", kProgramGroup, "icu_s", false, "Set ICU-S",
       {"// Set ICU_S and verify ", Command("program -m icu_s -s h0000 -t h0000 -l h0001")}},
  };
  // clang-format on
  for (const char* name : {"READ_UB", "VERIFY_READ_UB_CHKS"}) Find(rows, name).hostWrites = 0;
  // The reference stays valid because no row is added after this point.
  Lines& readBoot = Find(rows, "READ_UB").lines;
  // The lines that name the file have to come before the read command. Join builds a new list from
  // the old lines before the assignment replaces them.
  readBoot = Join(ReadIntoFile("dump_uboot.bin"), readBoot);
  for (const char* name : {"PROGRAM_SEC", "VERIFY_SEC_READ", "READ_SEC"}) {
    Lines& lines = Find(rows, name).lines;
    // Inserted behind the first line, so the row's own comment stays on top and the explanation
    // stands ahead of the command. Flows other than X and E get no extra lines.
    lines.insert(lines.begin() + 1,
                 {When(IsFlow("X"), {"// Security flag -- (command protection)",
                                     "// Bit7: 0->Read Disable, 1->Read Enable",
                                     "// Bit6: 0->Write Disable, 1->Write Enable",
                                     "// Bit5: 0->Erase Disable, 1->Erase Enable",
                                     "// Bit4-0: Reserved (fixed 1)"}),
                  When(IsFlow("E"), {"// F00000h - SEC", "// F00004h - BOT", "// F0000Ch - FSWS",
                                     "// F00010h - FSWE"})});
  }
  return rows;
}

// clang-format off
const std::vector<CommandTable> kTables = {
    {IsFlow("B"), "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_CHKS*"},
    {IsFlow("E"),
     "PPS_ON* CONNECT* ERASE_ALL ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* "
     "ERASE_EE* BLANKCHECK_EE* PROGRAM_EE* VERIFY_EE_READ* PROGRAM_OPB VERIFY_OPB_READ PROGRAM_OCD VERIFY_OCD_READ "
     "PROGRAM_SEC VERIFY_SEC_READ READ_FLASH READ_EE READ_OPB READ_OCD READ_SEC"},
    {IsFlow("D"), "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ VERIFY_FLASH_CHKS* READ_FLASH"},
    {Both(IsFlow("F"), HasData),
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CHKS* "
     "BLANKCHECK_EE* PROGRAM_EE* VERIFY_EE_READ VERIFY_EE_CHKS* PROGRAM_SEC* VERIFY_SEC_READ* READ_SEC "
     "VERIFY_READ_F_CHKS VERIFY_READ_EE_CHKS"},
    {IsFlow("F"),
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CHKS* "
     "PROGRAM_SEC* VERIFY_SEC_READ* READ_SEC VERIFY_READ_F_CHKS"},
    {HasUserBoot,
     "PPS_ON* CONNECT* ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CHKS "
     "ERASE_UB BLANKCHECK_UB PROGRAM_UB VERIFY_UB_READ "
     "ERASE_EE BLANKCHECK_EE* PROGRAM_EE* VERIFY_EE_READ* VERIFY_EE_CHKS PROGRAM_OPB VERIFY_OPB_READ "
     "PROGRAM_IDCODE VERIFY_IDCODE PROGRAM_SEC VERIFY_SEC_READ PROGRAM_OTP VERIFY_OTP_READ PROGRAM_ICU_S "
     "READ_FLASH READ_UB READ_EE READ_OTP READ_OPB READ_SEC READ_IDCODE "
     "VERIFY_READ_F_CHKS VERIFY_READ_UB_CHKS VERIFY_READ_EE_CHKS PROTECT"},
    {IsFlow("X"),
     "PPS_ON* CONNECT* ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CHKS "
     "ERASE_EE BLANKCHECK_EE* PROGRAM_EE* VERIFY_EE_READ* VERIFY_EE_CHKS PROGRAM_OPB VERIFY_OPB_READ "
     "PROGRAM_IDCODE VERIFY_IDCODE PROGRAM_SEC VERIFY_SEC_READ PROGRAM_OTP VERIFY_OTP_READ "
     "READ_FLASH READ_EE READ_OTP READ_OPB READ_SEC READ_IDCODE VERIFY_READ_F_CHKS VERIFY_READ_EE_CHKS PROTECT"},
    {IsFlow("V"),
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ VERIFY_FLASH_CHKS* VERIFY_READ_F_CHKS"},
    {HasData,
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CHKS* "
     "PROGRAM_EE* VERIFY_EE_READ READ_FLASH READ_EE VERIFY_READ_F_CHKS"},
    {HasDataKernel,
     "PPS_ON* CONNECT* ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ VERIFY_FLASH_CHKS* "
     "RUN_DATAPROG READ_FLASH"},
    {IsFlow("A"),
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ VERIFY_FLASH_CHKS* PROGRAM_SEC READ_FLASH"},
    {{},
     "PPS_ON* CONNECT* ERASE_ALL* BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ VERIFY_FLASH_CHKS* READ_FLASH"},
};

// SignalsByMode takes the first entry whose text occurs in the protocol's name. "SIO" also occurs
// in "SIO-HS" and "SIO-CH0", so it has to stay last; likewise the SIO-HS entry for flow V must
// precede the one for any flow.
const std::vector<ConnectorMode> kConnectorModes = {
    {"UART", IsFlow("C"), {"FLMD0", "NC", "NC", "TOOL0", "NC", "RESET"}},
    {"UART", IsFlow("D"), {"TOOLC", "NC", "NC", "TOOLD", "NC", "RESET"}},
    {"UART", IsFlow("F"), {"NC", "NC", "NC", "TOOL0", "NC", "RESET"}},
    {"UART", IsFlow("B"), {"DGCLK", "NC", "NC", "DGDATA", "NC", "RESET"}},
    {"UART", IsFlow("AX"), {"FLMD", "TXD", "NC", "NC", "RXD", "RESET"}},
    {"UART", IsFlow("V"), {"VPP", "TXD", "NC", "NC", "RXD", "RESET"}},
    {"UART", IsFlow("E"), {"FLMD0", "FLMD1;FLMD1/P0_1", "", "FLUR0RTX;FLUR0RTX/JP0_0", "", "RESET"}},
    {"SIO-HS", IsFlow("V"), {"VPP;VPP (10V))", "SCK;Serial Clock", "SO;Serial Data Output", "HS;HS Handshake Signal", "SI;Serial Data Input", "RESET"}},
    {"SIO-HS", {}, {"FLMD", "SCK;Serial Clock", "SO;Serial Data Output", "HS;HS Handshake Signal", "SI;Serial Data Input", "RESET"}},
    {"SIO-CH0", IsFlow("X"), {"FLMD0", "JP0.1/SO;Serial Data Output", "JP0.2/SCK;Serial Clock", "NC", "JP0.0/SI;Serial Data Input", "RESET"}},
    {"SIO", {}, {"FLMD", "SCK;Serial Clock", "SO;Serial Data Output", "NC", "SI;Serial Data Input", "RESET"}},
};
// clang-format on

// The texts of parameter set `set`, in the order in which the programmer gets them.
std::vector<std::string> ParameterKeys(const std::string& set) {
  // A set has 20 texts: PRC with 10 to 15, then 14 commands. The set may also be the text "%d":
  // Format then yields "PRC%d_10", a pattern that the key declaration fills in itself.
  std::vector<std::string> keys;
  for (int i = 10; i <= 15; ++i) keys.push_back(Format("PRC%s_%d", set, i));
  // The indices 8 and A are left out. A std::string is needed here, since a loop over the bare
  // literal would also visit its terminating zero.
  for (const char index : std::string("012345679BCDEF")) {
    keys.push_back(Format("Commands%s_%c", set, index));
  }
  return keys;
}

std::vector<SettingBlock> MakeSettings() {
  std::vector<SettingBlock> settings = {{"ver", {Hex({0x10000})}}, {"nprc", {Bytes(4, {"nPRC"})}}};
  // The four sets match the room of 4 in the key declaration. Every text gets a block, but its own
  // condition drops it if the text is empty or starts with '-'.
  for (const char* set : {"0", "1", "2", "3"}) {
    for (const std::string& key : ParameterKeys(set)) {
      settings.push_back(ParameterSetting(key));
    }
  }
  // The count goes first and tells how many triples follow: two blocks make 7 numbers.
  const auto blocks = [](const Device& device, SettingValues& out) {
    out.Hex(device["BLK_TOT"]);
    for (std::uint32_t i = 0; i < device["BLK_TOT"]; ++i) {
      // The order here is start, number, size, unlike in the key declaration, where the size comes
      // second.
      for (const char* key : {"BLK%u_START", "BLK%u_NUM", "BLK%u_SIZE"}) {
        out.Hex(device[Format(key, i)]);
      }
    }
  };
  // The "flow" entry adds up to 1 + 2 + 1 + 12 = 16 bytes, with a zero as filler before the text.
  // The memory map goes out for flow B and the block list for E, F and X.
  return Join(
      settings,
      {{"flow", {Bytes(1, {"FLOW"}), Bytes(2, {"SIGN2_3"}), Bytes(1, {0}), Chars("SIGN_DEV", 12)}},
       {"type", {ListBytes("TypeVector", 1, 16)}},
       {"map", {Bytes(4, {"FLASH_EA", "DATA_SA", "DATA_EA"})}, IsFlow("B")},
       {"blk", {blocks}, IsFlow("EFX")}});
}

DeviceAnswers MakeAnswers() {
  // For flow A this follows the command tables: PROGRAM_SEC is listed there only when there is
  // neither data flash nor a data kernel. A change in one place needs the same change in the
  // other.
  const Condition hasSecurity = [](const Device& device) {
    return IsFlow("EFX")(device) ||
           (IsFlow("A")(device) && !HasData(device) && !HasDataKernel(device));
  };
  // E and X list the group even without data flash, and DataFlash then returns no range. Flows B,
  // D and V never list it, as their tables have no data rows.
  const Condition listsData = [](const Device& device) {
    return IsFlow("EX")(device) || (HasData(device) && !IsFlow("BDV")(device));
  };
  // The runs come from the same functions as the command ranges, so the host sees what the
  // commands work on. A group's own runEnd stands beside the general one: flash uses a blank for
  // X, and data uses a blank throughout.
  return {
      .groups = {{.name = "flash",
                  .runs = RunsOf(CodeFlash),
                  .description = "Program memory",
                  .sourceAddress = HexText("BLK0_START"),
                  .runEnd = ByFlow({{"X", " "}}, ";")},
                 {.name = "uboot",
                  .runs = RunsOf(UserBoot),
                  .description = "User Boot memory",
                  .sourceAddress = HexText(
                      [](const Device& device) { return HasUserBoot(device) ? kUserBoot : 0; }),
                  .when = HasUserBoot},
                 {.name = "ee",
                  .runs = RunsOf(DataFlash),
                  .description = "Data memory",
                  .sourceAddress = HexText("DATA_SA"),
                  .runEnd = " ",
                  .when = listsData},
                 kOptionByte.Group("Option byte", IsFlow("EX")),
                 kDebugId.Group("OCD Security ID", IsFlow("E")),
                 kIdCode.Group("ID code", IsFlow("X")),
                 kSecurity.Group("Security", hasSecurity),
                 kOtp.Group("OTP buffer information for Code Flash and User Boot Area (98 bytes)",
                            IsFlow("X")),
                 SmallArea{"icu_s", 0, 1}.Group("ICU-S", IsFlow(""))},
      .runEnd = ";"};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  // The blocks have room for 15 rows, the same as the ARA rows below.
  driver.keys = Join(BlockKeys(15), ProtocolKeys(kProtocols));
  // TypeVector is missing here on purpose of the flow of data: it isn't read from the device
  // section but set by FindType during acceptance.
  driver.keys =
      Join(driver.keys,
           {{'S', {"DeviceCode", "Manufacturer", "FamilyName", "DATA_KERNELFILE", "SIGN_DEV"}},
            {'W', {"VddMin", "VddMax", "VddDef", "Vdd2Min", "Vdd2Max", "Vdd2Def", "SIGN2_3"}},
            {'L',
             {"RANSET_SCK_MIN", "RANSET_SCK_MAX", "RANSET_CLK_MIN", "RANSET_CLK_MAX",
              "INTERNAL_OSC", "FLASH_EA", "DATA_SA", "DATA_EA", "ARA_TOT", "nPRC"}},
            {'B', {"RANSET_MODE", "PLL_MAX", "UART_OSC_SOURCE", "CSI_OSC_SOURCE"}},
            {'C', {"FLOW"}},
            {.type = 'L',
             .names = {"ARA%d_START", "ARA%d_SIZE", "ARA%d_NUM"},
             .count = "ARA_TOT",
             .room = 15},
            {.type = 'S', .names = ParameterKeys("%d"), .count = "nPRC", .room = 4}});
  driver.accept = [](Device& device) {
    const std::vector<std::string> protocols = ProtocolNames(device, kProtocols);
    // The order counts. Back() below needs a protocol, and Bitrates needs the type bytes that
    // FindType stores. The addresses are compared only when there is data flash, because DATA_EA
    // is 0 otherwise.
    if (protocols.empty() || device["BLK_TOT"] == 0 || !FindType(device) ||
        (HasData(device) && !Ascending({{"DATA_SA", "DATA_EA"}})(device))) {
      return false;
    }
    // The last name is also the default of the protocol control. It has to be set before Bitrates
    // runs, which reads it to tell UART from clocked protocols.
    device.SetConf("protocol", protocols.back());
    // Flow B is exempt, because its UART rate is calculated from the oscillator setting and not
    // chosen from a list.
    return IsFlow("B")(device) || !Bitrates(device).empty();
  };

  driver.groups = Join(kStandardGroups, {{"Special Options", "", IsFlow("X")}});
  driver.controls = MakeControls();
  driver.commands = MakeCommands();
  // The tables name rows from MakeCommands, so a renamed row must be changed in both. HasUserBoot
  // implies flow X and stands ahead of it, as flow F with data does ahead of plain F; the empty
  // condition comes last.
  driver.commandTables = kTables;
  driver.settings = MakeSettings();
  driver.answers = MakeAnswers();
  driver.signals = SignalsByMode(kConnectorModes);
  return driver;
}

}  // namespace qz::driver
