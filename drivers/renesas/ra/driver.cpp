// RA and Synergy controllers, on a UART or on SWD.
#include "drivers/renesas/boot_mode.h"
#include "drivers/renesas/read_back.h"

namespace qz::driver {
namespace {

constexpr char kSecurity[] = "Security", kTransitions[] = "DLM transitions",
               kBoundary[] = "Boundary";
const Condition kHasTrustZone = KeyIs("IdFamily", {20});

struct UartRates {
  std::uint32_t fastest;
  std::size_t usual;  // the rate that is selected at first
  std::vector<std::string> rates;
};
const UartRates kUartRates[] = {
    {6000000,
     1,
     {"6000000", "4000000", "2000000", "1500000", "1000000", "500000", "115200", "9600"}},
    {3750000,
     3,
     {"3750000", "3000000", "2500000", "2000000", "1500000", "1000000", "500000", "115200",
      "9600"}},
    {2000000, 1, {"2000000", "1500000", "1000000", "500000", "115200", "9600"}},
    {1500000, 0, {"1500000", "1000000", "500000", "115200", "9600"}}};

bool IsOnUart(const Device& device) {
  return EqualsIgnoreCase(device.Conf("protocol"), "uart");
}

const UartRates* FindUartRates(const Device& device) {
  const auto* found = std::ranges::find(kUartRates, device["MaxUartBps"], &UartRates::fastest);
  return found != std::end(kUartRates) ? found : nullptr;
}

std::vector<std::string> Bitrates(const Device& device) {
  if (IsOnUart(device)) return FindUartRates(device)->rates;
  if (device["SWD_Freq_Max"] > 12500000) {
    return {"20000000", "15000000", "10000000", "4000000", "2000000", "1000000"};
  }
  return {"10000000", "4000000", "2000000", "1000000"};
}

std::string UsualBitrate(const Device& device) {
  return Bitrates(device)[IsOnUart(device) ? FindUartRates(device)->usual : 0];
}

std::vector<std::string> Protocols(const Device& device) {
  std::vector<std::string> protocols;
  if (device.Text("Protocol1_Name") == "UART") protocols.push_back("uart");
  if (device.Text("Protocol2_Name") == "SWD") protocols.push_back("swd");
  return protocols;
}

std::vector<std::string> EntryModes(const Device& device) {
  if (IsOnUart(device)) return {"reset"};
  return {"reset", "por", "hotplug"};
}

// There must be a protocol, and rates for it.
bool CanCommunicate(const Device& device) {
  const std::vector<std::string> protocols = Protocols(device);
  return !protocols.empty() && (protocols.front() != "uart" || FindUartRates(device) != nullptr);
}

std::vector<Control> MakeControls() {
  std::vector<Control> controls = MakeStandardControls(
      {.resetDriveDefault = "opendrain",
       .clockDriveCaption = kSxL04Drive,
       .clockFrequencyCaption = kSxL04Frequency,
       .clockMin = 10,
       .protocols = Protocols,
       .entryModes = EntryModes,
       .entryNotes = "reset: use the RESET line\n"
                     "por: drive the PPS and RESET lines to perform a Power On Reset\n"
                     "hotplug: not use the RESET line",
       .emptySelectsFirst = true});
  Find(controls, "protocol").afterSet = [](Device& device) {
    device.SetConf("bitrate", UsualBitrate(device));
    device.SetConf("entry_mode", "reset");
  };
  InsertAfter(controls, "protocol",
              BitrateBy(OneOfElse(Bitrates, 0), UsualBitrate, "Baudrate (bps)"));
  controls = Join(
      controls,
      {{kSecurity, "idcode_mode", "ID code mode", OneOfOrFirst({"disable", "enable"})},
       // The last one stands for the code that erases everything.
       {kSecurity,
        "idcode_src",
        "ID code source",
        OneOfOrFirst({"file", "constant", "BUnTOKY"}),
        {},
        "If 'ID code mode' field is enabled: \nfile: the ID code is taken from .qzi image; \n"
        "constant: the ID code is the value edited in \n"
        "                 ID code constant value' field; \nBUnTOKY: the ID code is BUnTOKY code."},
       {kSecurity, "idcode_value", "ID code constant value",
        Bracketed("Wrong ID Code string: the right syntax is [B1 B2 B3 ... B16]", 2,
                  AllowInnerBrackets),
        "[hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF hFF]"},
       {kTransitions,
        "working_dlm_state",
        "Working DLM state",
        OneOfOrFirst({"NONE", "SSD", "NSECSD"}),
        {},
        "DLM state for erase, blank check, program, verify and read commands:\n\n"
        "NONE: erase, blank check, program, verify and read commands not available;\n"
        "SSD: Secure Software Development;\nNSECSD: Non-Secure Software Development."},
       {kTransitions,
        "target_dlm_state",
        "Target DLM state",
        OneOfOrFirst({"NONE", "SSD", "NSECSD", "DPL", "LCK_DBG", "LCK_BOOT"}),
        {},
        "Destination DLM state for \"DLM transition to target state\" command:\n\n"
        "NONE: no DLM state transition;\n"
        "SSD: transition to Secure Software Development state;\n"
        "NSECSD: transition to Non-Secure Software Development state;\n"
        "DPL: transition to Deployed state;\nLCK_DBG: transition to Locked Debug state;\n"
        "LCK_BOOT: transition to Locked Boot interface state."}});
  const auto boundary = [&controls](const char* name, const char* caption, const char* notes = "") {
    controls.push_back({kBoundary, name, caption, Range(0, 65535), "0", notes});
  };
  boundary("boundary_CFS1", "Code Flash Secure (KB)");
  boundary("boundary_CFS2", "Code Flash Non-Secure Callable (KB)",
           "32 KB align. \nIf it does not comply with the alignment, the boot firmwware rounds it "
           "down.");
  boundary("boundary_DFS1", "Data Flash Secure (KB)");
  boundary("boundary_SRS1", "SRAM Secure (KB)");
  boundary("boundary_SRS2", "SRAM Non-Secure Callable (KB)",
           "8 KB align.\nIf it does not comply with the alignment, the boot firmwware rounds it "
           "down.");
  return controls;
}

// In dual mode the code flash is two banks of half the size.
std::vector<SectorRange> CodeFlash(const Device& device) {
  std::vector<SectorRange> ranges = BootRanges("CF")(device);
  if (device["Dual Mode"] == 0 || ranges.empty()) return ranges;
  constexpr std::uint32_t kSecondBank = 0x200000;
  const std::uint32_t start = ranges.front().start;
  const std::uint32_t half = (ranges.front().end - start + 1) / 2;
  const std::uint32_t second = start + kSecondBank;
  return {{start, start, start + half - 1}, {second, second, second + half - 1}};
}

std::vector<CommandRow> MakeCommands() {
  const CommandMemory code{"flash", CodeFlash}, data{"dflash", BootRanges("DF")},
      configuration{"cfg", BootRanges("CFG")};
  const auto checksum = [](const char* comment, const char* keyword) {
    return MemoryStep{{kVolatileComment, kVolatileOut, comment}, keyword};
  };
  // clang-format off
  return {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      BootEraseAllRow("flash", "Initialize (Chip Erase)", "//Unprotect and Erase all memories"),
      {"SET_BOUNDARY", 1, "set_boundary", "-", kEveryGroup, "flash", false, "Set Boundary", {"// Set boundary", Command("set_boundary")}},
      Row("ERASE_UA", {{}, "erase", NoSource}, code, "Erase Code Flash memory"),
      Row("BLANKCHECK_UA", {{}, "blankcheck", NoSource}, code, "Blank Check Code Flash memory"),
      Row("PROGRAM_UA", {{}, "program"}, code, "Program Code Flash memory"),
      Row("VERIFY_UA_READ", {{}, "verify -v read"}, code, "Verify Code Flash memory (readout method)"),
      Row("READ_UA", {{}, "read"}, ReadBack(code), "Read Code Flash memory"),
      Row("ERASE_DA", {{}, "erase", NoSource}, data, "Erase Data Flash memory"),
      Row("BLANKCHECK_DA", {{}, "blankcheck", NoSource}, data, "Blank Check Data Flash memory", false, Not(KeyIs("BlankCheck_DF", {0}))),
      Row("PROGRAM_DA", {{}, "program"}, data, "Program Data Flash memory"),
      Row("VERIFY_DA_READ", {{"// Verify DATA Flash memory (readout method)"}, "verify -v read"}, data, "Verify Data Flash memory (readout method)"),
      Row("READ_DA", {{"// Read back Data Flash memory"}, "read"}, ReadBack(data), "Read Data Flash memory"),
      Row("PROGRAM_CFG", {{}, "program"}, configuration, "Program Config Area"),
      Row("VERIFY_CFG_READ", {{}, "verify -v read"}, configuration, "Verify Config Area (readout method)"),
      Row("READ_CFG", {{"// Read back Config Area"}, "read"}, ReadBack(configuration), "Read Config Area memory"),
      Row("READ_UA_CRC", checksum("// Read Code Flash (CRC method)", "read -v crc"), ReadBack(code, Result::Checksum), "Read Code Flash memory (CRC method)"),
      Row("READ_DA_CRC", checksum("// Read back Data Flash (CRC method)", "read -v crc"), ReadBack(data, Result::Checksum), "Read Data Flash memory (CRC method)"),
      Row("READ_CFG_CRC", checksum("// Read back Config Area (CRC method)", "read -v crc"), ReadBack(configuration, Result::Checksum), "Read Config Area memory (CRC method)"),
      Row("READ_UA_CHKS", checksum("// Read Code Flash (checksum method)", "read -v chks"), ReadBack(code, Result::Checksum), "Read Code Flash memory (checksum method)"),
      {"DLM_TRANSITION", 1, "dlm_transition", "-", kEveryGroup, "flash", false, "DLM transition to target state", {"// DLM transition to target state", Command("dlm_transition")}},
  };
  // clang-format on
}

// The programmer gets each group of four bytes of an identification list in reverse.
SettingItem ReversedWords(const char* key) {
  std::vector<Value> bytes;
  for (std::size_t word = 0; word < 16; word += 4) {
    for (std::size_t byte = 4; byte > 0; --byte) bytes.push_back(ListByte(key, word + byte));
  }
  return Bytes(1, std::move(bytes));
}

}  // namespace

DriverDefinition DefineDriver() {
  const BootMode mode{.kinds = {"CF", "DF", "CFG"}};
  const std::vector<std::string> abilities = {"BlankCheck Supported",
                                              "Checksum Supported",
                                              "Block Erase Supported",
                                              "Erase All Blocks Supported",
                                              "Dual Mode",
                                              "CRC Supported",
                                              "SWD Bootloader"};
  DriverDefinition driver;
  driver.keys =
      Join(BootAreaKeys(mode),
           {{'B', {"ma0_Block_N", "IdFamily"}},
            {'X',
             {"ma0_Block_Type1_Size", "ma0_Block_Type2_SA", "ma0_Block_Type2_Size",
              "ma1_Block_Size", "IdCodeAddr0", "IdCodeAddr1", "IdCodeAddr2", "IdCodeAddr3"}},
            {'F', abilities},
            {'L',
             {"BusClockMax", "MaxUartBps", "BlankCheck_DF", "SWD_Freq_Max", "SWD_Freq_Min",
              "DRV_OP_ID", "DRV_OP_ENTRY", "DRV_OP_UNSECURE", "ID_CPU_DATA", "ID_CPU_MASK"}},
            {'A', {"ID_MCU_DATA", "ID_MCU_MASK"}},
            {'L', kKernelKeys},
            {'S', {"PKC_Filename", "Protocol1_Name", "Protocol2_Name"}}});
  driver.accept = [accept = AcceptBootAreas(mode)](Device& device) {
    return accept(device) && CanCommunicate(device);
  };

  driver.groups = Join(kStandardGroups, {{kTransitions, "", kHasTrustZone},
                                         {kBoundary, "", kHasTrustZone},
                                         {kSecurity, "", Not(kHasTrustZone)}});
  driver.controls = MakeControls();
  driver.commands = MakeCommands();
  const std::string memories =
      "ERASE_UA* BLANKCHECK_UA* PROGRAM_UA* VERIFY_UA_READ* READ_UA "
      "ERASE_DA BLANKCHECK_DA PROGRAM_DA VERIFY_DA_READ READ_DA "
      "PROGRAM_CFG* VERIFY_CFG_READ* READ_CFG ";
  const std::string crcReads = "READ_UA_CRC READ_DA_CRC READ_CFG_CRC ";
  driver.commandTables = {{kHasTrustZone, "PPS_ON* CONNECT* ERASE_ALL* SET_BOUNDARY " + memories +
                                              crcReads + "DLM_TRANSITION"},
                          {KeyIs("IdFamily", {30}), "PPS_ON* CONNECT* " + memories + crcReads},
                          {{}, "PPS_ON* CONNECT* " + memories + "READ_UA_CHKS"}};

  driver.settings = {
      BootMapSetting(mode),
      {"cmd", {Bytes(1, {abilities.begin(), abilities.end()}), Bytes(1, {0})}},
      {"par0",
       {Bytes(1, {"IdFamily"}),
        Bytes(4, {"IdCodeAddr0", "IdCodeAddr1", "IdCodeAddr2", "IdCodeAddr3"})}},
      {"mempar",
       {Bytes(1, {"ma0_Block_N"}),
        Bytes(4, {"ma0_Block_Type1_Size", "ma0_Block_Type2_SA", "ma0_Block_Type2_Size"}),
        Bytes(1, {1}), Bytes(4, {"ma1_Block_Size", 0, 0})}},
      {"devpar", {Bytes(4, {"SWD_Freq_Min", "SWD_Freq_Max", "SWD_Freq_Max", "SWD_Freq_Min"})}},
      {"drvop", {Bytes(4, {"DRV_OP_ID", "DRV_OP_ENTRY", "DRV_OP_UNSECURE"})}},
      {"devid",
       {Bytes(4, {"ID_CPU_DATA", "ID_CPU_MASK"}), ReversedWords("ID_MCU_DATA"),
        ReversedWords("ID_MCU_MASK")}},
      {"pkca", {Bytes(4, {kKernelKeys.begin(), kKernelKeys.end()})}},
      {"pkc1", {Chars("PKC_Filename", 9)}}};

  driver.answers = {.groups = {{"flash", RunsOf(CodeFlash), "Code Flash memory"},
                               {"dflash", RunsOf(BootRanges("DF")), "Data Flash memory"},
                               {"cfg", RunsOf(BootRanges("CFG")), "Config Area"}},
                    .lastRunEnd = ";",
                    .commandLines = false};
  const char* codeLine = "Code Flash Memory (8-bit addr):          h%08X-h%08X";
  driver.requirements = {
      .lines = {
          RangeLine(codeLine, CodeFlash), RangeLine(codeLine, CodeFlash, 1),
          RangeLine("Data Flash Memory (8-bit addr):          h%08X-h%08X", BootRanges("DF")),
          RangeLine("Config Area (8-bit addr):                h%08X-h%08X", BootRanges("CFG"))}};
  driver.signals = {
      .keyPrefix = [](const Device& device) { return IsOnUart(device) ? "UART_" : "SWD_"; },
      .startsEmpty = true};
  return driver;
}

}  // namespace qz::driver
