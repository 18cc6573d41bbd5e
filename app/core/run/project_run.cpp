/*
 * Runs a project on the programmer and collects a result for each site. A run is a number of
 * cycles; in each, the connection is opened, the driver module, project and image are brought up
 * to date as needed, the project is executed and the errors are read. The steps form a chain in
 * which the first that returns false ends the cycle, and the shared goOn_ flag decides whether
 * another one follows. Site results, the running flag and pending uploads live in the
 * ProjectState, which the user interface shows, so each change is followed by a refresh or a
 * status call.
 */
#include "app/core/run/project_run.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <string>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/programmer/instrument.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/programmer/protected_mode.h"
#include "app/core/project/project_file.h"
#include "app/core/project/project_image.h"
#include "app/core/state/settings_store.h"
#include "app/core/state/ui.h"
#include "app/core/text/branding.h"
#include "common/checksum.h"
#include "common/files.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

namespace fs = std::filesystem;
using Clock = std::chrono::steady_clock;

constexpr char kNotExecuted[] = "Could not execute the project.";
constexpr char kNotAwaited[] =
    "The result is unknown because you stopped waiting for it. The programmer may still be running "
    "the project.";
constexpr char kImageNotUploaded[] = "Could not upload the image file.";
constexpr char kUploadingImage[] = "Uploading Image file...";
constexpr char kNoErrorInformation[] = "Could not retrieve error information.";

// A bit of the error word in the reply: if it is set, the errors are asked for site by site.
constexpr std::uint32_t kErrorsOfSites = 0x20000000;  // else the project itself has one
constexpr int kErrorLevel = 3;
constexpr Milliseconds kErrorTimeout{30000};
constexpr int kSilentAnswers = 2;  // one after the other: the programmer is gone

bool TakesPart(const Site& site) {
  return site.present && site.enabled;
}

// The first character is skipped and the rest read as hexadecimal: "h20000001" gives 0x20000001,
// in which the bit of kErrorsOfSites is set. An empty reply gives 0, an error of the project
// itself.
std::uint32_t ErrorWord(const std::string& reply) {
  return reply.empty() ? 0 : ReadDigits(std::string_view(reply).substr(1), 16);
}

// No answer and a blank answer both end in the same replacement text, so a failed site has
// something to show.
std::string ErrorText(const std::optional<std::string>& answer) {
  const std::string_view text = Trim(answer ? std::string_view(*answer) : std::string_view());
  return std::string(text.empty() ? kNoErrorInformation : text);
}

// One project on its way through the programmer.
class Run {
 public:
  // The members are set in the order of their declaration, not of this list: path_ needs name_,
  // and project_ needs text_ and state_, so those must stay declared before them.
  Run(const RunContext& context, std::string name, std::string text, bool temporary)
      : state_(context.state),
        options_(context.options),
        instrument_(context.instrument),
        log_(context.log),
        ui_(context.ui),
        name_(std::move(name)),
        path_("\\projects\\" + name_),
        text_(std::move(text)),
        project_(ParseProject(text_, state_.project.workspace)),
        temporary_(temporary) {}

  void Start();

 private:
  // Told opens an error window in any case; ToldWhenHalting does so only if the run is to halt on
  // errors, and otherwise goes to the log so that a loop isn't held up.
  enum class Failure { Told, ToldWhenHalting };

  bool ConfirmLoop();
  void ForgetResults();
  bool CanStart();
  void Cycle(int number);
  bool Connect();
  bool UpdateModule();
  bool HasDamagedModule(ModuleVersion local, ModuleVersion remote);
  bool UploadModule(const std::string& module);
  std::optional<bool> ProgrammerHasProject();
  bool OperatorMayRun(const std::string& file, bool isThere);
  bool UploadProject();
  bool UploadImage();
  bool MaySendImage();
  bool FailDamagedImage();
  std::optional<Reply> Execute();
  bool TakeResults(const Reply& reply);
  void TakeSiteResults();
  std::optional<std::string> ReadErrors(int site);
  void Report(int cycle);
  void WriteRunLog(int cycle, const std::string& time) const;

  void SetSites(RunStatus status, const std::string& error = {});
  bool AnySiteFailed() const;
  void Show(const std::string& status);
  void ShowRunning(bool running);
  Comm::ShowPercent ShowTransfer(const std::string& status);
  bool Fail(const std::string& message, Failure failure = Failure::Told);

  ProjectState& state_;
  const RunOptions options_;
  Comm& instrument_;
  Log& log_;
  Ui& ui_;
  const std::string name_, path_;  // on the programmer
  // Another program may change the file at any time: all that is sent belongs to this text.
  const std::string text_;
  // Parsed from text_ and not from the current project, so the module and image that are checked
  // are those of the text being sent.
  const Project project_;
  const bool temporary_;

  bool operatorMode_ = false;
  // Once false, no further cycle starts. A failed step alone doesn't clear it, so the next cycle
  // may try again.
  bool goOn_ = true;
  Clock::duration time_{};
};

void Run::Start() {
  if (!ConfirmLoop()) return;
  ForgetResults();
  if (!CanStart()) return;
  for (int cycle = 1; goOn_ && cycle <= options_.times; ++cycle) {
    // Each cycle starts without the results of the one before, so an early failure can't show old
    // ones.
    ForgetResults();
    Show("Connecting to instrument...");
    if (!instrument_.Open(state_.settings)) {
      ui_.Status({});
      // Without a connection the whole run ends here, not just this cycle.
      Fail(kNotConnected);
      return;
    }
    Cycle(cycle);
    // Reached however the cycle ended, so neither the running flag nor the connection outlasts it.
    ShowRunning(false);
    instrument_.Close();
    ui_.HideProgress();
  }
}

bool Run::ConfirmLoop() {
  // A single run isn't asked about; with any other count a "no" ends it before the old results are
  // forgotten.
  return options_.times == 1 ||
         ui_.Ask(Format("Warning: This project will be executed in loop mode for %d times. "
                        "Continue?",
                        options_.times),
                 "Error", MessageIcon::Warning);
}

void Run::ForgetResults() {
  state_.ForgetResults();
  ui_.Status({});
  ui_.Refresh();
}

bool Run::CanStart() {
  // The name goes into command lines as one value, so it is checked before anything is sent.
  if (!IsCommandValue(name_)) {
    return Fail("The programmer can't take a project file with a blank in its name.\nRename " +
                name_ + " and open it again.");
  }
  if (!IsSendableName(name_)) {
    return Fail("The name of the project file is too long for the programmer.\nRename " + name_ +
                " and open it again.");
  }
  // With no site the mask of the run command would be 0.
  if (std::ranges::none_of(state_.sites, TakesPart)) {
    return Fail("No programming site is enabled.\nEnable one in the Miscellaneous Settings.");
  }
  return true;
}

void Run::Cycle(int number) {
  std::optional<Reply> reply;
  // The order matters: Connect finds out about operator mode, on which the later steps depend, and
  // the project must be on the programmer before it is executed.
  if (Connect() && UpdateModule() && UploadProject() && UploadImage()) reply = Execute();
  if (!reply || !TakeResults(*reply)) {
    // SetSites gives all sites the same status, so the first one is enough to tell that the user
    // stopped waiting.
    const bool unknown = state_.sites[0].status == RunStatus::Unknown;
    ui_.Status(unknown ? kNotAwaited : std::string());
    return;
  }
  Report(number);
  // An error of the project itself is the same for all sites, so it is shown at once, under number
  // 0.
  const bool projectFailed = reply->status != '>' && !(ErrorWord(reply->text) & kErrorsOfSites);
  if (projectFailed) {
    ShowRunning(false);
    ui_.ShowSiteErrors(0);
  }
}

bool Run::Connect() {
  Show("Pinging instrument...");
  if (!instrument_.Execute("#status -o ping")) return Fail(kNoAnswer, Failure::ToldWhenHalting);
  if (!instrument_.SetClock()) return Fail("Could not set the date/time of the instrument.");
  const auto operatorMode = IsOperatorMode(instrument_);
  // No value means that the programmer didn't tell; neither mode is assumed then.
  if (!operatorMode) return Fail(kNoAnswer);
  operatorMode_ = *operatorMode;
  if (operatorMode_ && temporary_) {
    // Nothing can be sent: an earlier command's project would run in place of this one.
    return Fail("The programmer is in operator mode: only whole projects can be run.");
  }
  return true;
}

bool Run::UpdateModule() {
  const std::string& module = project_.driverModule;
  const std::string path = "\\drivers\\" + module;
  // The module name comes from the project's text, so it is tested as a command value before it is
  // put into the command. The request for the checksum serves to see whether the file is there.
  if (!IsCommandValue(path) ||
      !instrument_.Execute(Format("#fs -o get -f %s -p info -r %s", path, "crc32"))) {
    return Fail(
        Format("Could not find the %s programming algorithm module inside the instrument.", path));
  }
  // The user has said no to this module before; the question isn't repeated until another one is
  // declined or an upload clears the name.
  if (!module.empty() && module == state_.declinedModule) return true;

  // With no version of its own to offer, the program runs with the module that the programmer has.
  const auto local = ReadModuleFileVersion(state_.folders.program, module);
  if (!local) return true;
  const auto remote = instrument_.ReadDriverModuleVersion(module).value_or(0);
  // Asked before the version is used: when the wait was ended, 0 only means that nothing was read.
  if (instrument_.WaitEnded()) return Fail(kNoAnswer);
  // With 0x105 here, a module of 0x104 is older. A version of 0 couldn't be read and is left to
  // HasDamagedModule, which is called only when the module isn't older.
  const bool isOlder = remote != 0 && remote < *local;
  const bool update = isOlder || HasDamagedModule(*local, remote);
  // The comparison takes time of its own, so the user may have stopped waiting during it.
  if (instrument_.WaitEnded()) return Fail(kNoAnswer);
  if (!update) return true;
  const std::string question = Format(
      "The %s programming algorithm module  (V.%lX) inside the instrument is not updated. Do you "
      "want to updated to V.%lX ?",
      path, remote, *local);
  if (!ui_.Ask(question, "Warning", MessageIcon::Warning)) {
    state_.declinedModule = module;
    return true;
  }
  return UploadModule(module);
}

// A transfer that broke off leaves a module with its version, which stands at its beginning.
bool Run::HasDamagedModule(ModuleVersion local, ModuleVersion remote) {
  const auto file = FindModuleFile(state_.folders.program, project_.driverModule);
  // Contents are compared only if the versions are equal or the remote one can't be read; a newer
  // module is left alone. Only a clear difference counts, not a comparison that gave no result.
  return !operatorMode_ && (remote == 0 || remote == local) && file &&
         instrument_.CompareFile(PathToUtf8(*file), "\\drivers\\") == FileMatch::Different;
}

bool Run::UploadModule(const std::string& module) {
  const auto file = FindModuleFile(state_.folders.program, module);
  if (!file || !instrument_.SendFile(PathToUtf8(*file), "\\drivers\\",
                                     ShowTransfer("Uploading driver file..."))) {
    return Fail("Could not upload the driver file. Make sure the card is not write-protected.");
  }
  // The module is current now, so an earlier "no" must not hide a later question.
  state_.declinedModule.clear();
  return true;
}

// The programmer or its card may be another one since the last run, with an older project. Nothing
// when it can't tell.
std::optional<bool> Run::ProgrammerHasProject() {
  std::string reply;
  if (!instrument_.Execute("#fs -o get -f " + path_ + " -p calc -r md5", &reply)) return {};
  const std::string md5 = FindMd5(reply);
  if (md5.empty()) return {};
  // The sum is taken over text_, the same bytes that SendText would send.
  return EqualsIgnoreCase(md5, HexText(Md5::Of(AsBytes(text_))));
}

bool Run::OperatorMayRun(const std::string& file, bool isThere) {
  if (isThere && !instrument_.WaitEnded()) return true;
  // Fail returns false in each case, so the assignment also ends the loop: files that can't be
  // sent now couldn't be sent in the next cycle either.
  return goOn_ = Fail("The programmer has another version of the " + file +
                      ", and in operator mode it takes no files.\nNothing was run.");
}

bool Run::UploadProject() {
  if (operatorMode_)
    return OperatorMayRun("project " + name_, ProgrammerHasProject().value_or(true));
  // A pending upload skips the comparison and sends at once.
  if (!state_.uploadPending && ProgrammerHasProject().value_or(false)) return true;
  if (instrument_.WaitEnded() ||
      !instrument_.SendText(text_, path_, ShowTransfer("Uploading Project file..."))) {
    return Fail("Could not upload the project file. Make sure the card is not write-protected.",
                Failure::ToldWhenHalting);
  }
  // A temporary project leaves the flag set, so the next run sends its own text without relying on
  // what is there; a whole project clears it.
  state_.uploadPending = temporary_;
  return true;
}

bool Run::UploadImage() {
  // A project without an image has nothing to send and goes straight on to its execution.
  if (project_.imagePath.empty()) return true;
  const fs::path image = PathFromUtf8(project_.imagePath);
  if (operatorMode_) {
    const FileMatch match = instrument_.CompareFile(project_.imagePath, "\\images\\");
    // Only a clear difference stops the run; a comparison without a result lets it go on.
    return OperatorMayRun("image " + PathToUtf8(image.filename()), match != FileMatch::Different);
  }
  std::error_code error;
  if (!fs::is_regular_file(image, error)) {
    Show(kUploadingImage);
    const std::string missing = StripProductWord(
        Format("Could not find Quazel! Image file %s.", project_.imagePath), state_);
    log_.RunResult(kLogFailure, missing);
    // True goes on to the execution without an image sent: unasked if the run doesn't halt on
    // errors, else only with the user's consent.
    return !options_.haltOnError ||
           ui_.AskBeforeLoss(missing + "\n\nContinue debugging the Project?", "Error");
  }
  if (!IsSendableName(PathToUtf8(image.filename()))) {
    return Fail(
        "Could not upload the image file: its name is too long for the programmer, or ends "
        "in a character that it can't list.\n" +
        project_.imagePath);
  }
  // A refusal ends the whole loop, or the same question would come back in each cycle.
  if (!MaySendImage()) return goOn_ = false;
  const auto showPercent = ShowTransfer(kUploadingImage);
  // Taken before the sending, so that the sums afterwards can show whether the file changed
  // meanwhile.
  const auto sums = instrument_.ReadSums(project_.imagePath);
  if (!sums) return Fail(kImageNotUploaded, Failure::ToldWhenHalting);
  // An empty file, or one whose size doesn't fit what its head says, isn't sent at all.
  if (sums->size == 0 || !sums->FitsHead()) return FailDamagedImage();
  const bool sent = instrument_.SendFile(project_.imagePath, "\\images\\", showPercent);
  // Written meanwhile, the file may have been sent half old and half new.
  const auto now = instrument_.WaitEnded() ? sums : instrument_.ReadSums(project_.imagePath);
  if (!now || now->whole != sums->whole) return FailDamagedImage();
  // The result of the sending is used only now, so a file that changed is reported as damaged even
  // if its sending failed as well.
  return sent || Fail(kImageNotUploaded, Failure::ToldWhenHalting);
}

bool Run::FailDamagedImage() {
  // Ends the loop too, so that no cycle runs with an image that is half there.
  return goOn_ = Fail("The image file is damaged or still being copied:\n" + project_.imagePath +
                      "\nNothing was run.");
}

bool Run::MaySendImage() {
  if (state_.allowedFiles.contains(project_.imagePath) || IsImageSentUnasked(project_)) {
    return true;
  }
  if (!ui_.AskBeforeLoss("The project sends a file to the programmer that is no image file and "
                         "lies outside the workspace:\n" +
                             project_.imagePath + "\n\nSend it?",
                         "Warning")) {
    return false;
  }
  // Remembered by its full path in the state, so neither later cycles nor later runs ask about
  // this file again.
  state_.allowedFiles.insert(project_.imagePath);
  return true;
}

std::optional<Reply> Run::Execute() {
  Show("Running Project...");
  ShowRunning(true);

  unsigned mask = 0;
  for (std::size_t i = 0; i < state_.sites.size(); ++i) {
    // Site 1 has the lowest bit: with sites 1 and 3 taking part the mask is 5, sent as "h05".
    if (TakesPart(state_.sites[i])) mask |= 1u << i;
  }
  std::string command = Format("#exec -o prj -f %s -s h%02x", path_, mask);
  // The option goes out only with an extension module that has channels. Channels count from 0
  // here and from 1 in the command, so channel 0 is sent as "--dmux 1".
  if (FindModule(state_.settings.extModule).channels > 0)
    command += Format(" --dmux %d", state_.demuxChannel + 1);

  log_.RunResult(kLogNavy, "START PROGRAMMING:", command);
  const auto start = Clock::now();
  Reply reply;
  const bool answered = instrument_.ExecuteWithCallback(command, reply);
  // Covers the wait for the whole command, uploads not included, and is taken even if no answer
  // came.
  time_ = Clock::now() - start;
  if (answered) return reply;
  // The two cases differ: after an ended wait the project may still be running, so the sites
  // become unknown and not failed. Cycle picks its status text by this.
  if (instrument_.WaitEnded()) {
    SetSites(RunStatus::Unknown, kNotAwaited);
    log_.RunResult(kLogFailure, kNotAwaited);
  } else {
    SetSites(RunStatus::Failed, kNotExecuted);
  }
  // The flag goes off before Fail, which may open an error window.
  ShowRunning(false);
  Fail(kNotExecuted, Failure::ToldWhenHalting);
  return std::nullopt;
}

// False when not even the kind of error is known.
bool Run::TakeResults(const Reply& reply) {
  Show("Getting Error Information...");
  if (reply.status == '>') {
    // Sites that take no part get the status as well; those who count or log results skip them
    // through TakesPart.
    SetSites(RunStatus::Passed);
  } else if (ErrorWord(reply.text) & kErrorsOfSites) {
    TakeSiteResults();
  } else {
    const auto errors = ReadErrors(0);
    SetSites(RunStatus::Failed, ErrorText(errors));
    // With an answer, even a blank one, the cycle goes on to its report; without one it ends here
    // with a message.
    return errors || Fail(kNoErrorInformation, Failure::ToldWhenHalting);
  }
  return true;
}

void Run::TakeSiteResults() {
  bool complete = true;
  int silent = 0;
  for (int number = 1; number <= kMaxSites; ++number) {
    Site& site = state_.sites[static_cast<std::size_t>(number - 1)];
    if (!TakesPart(site)) continue;
    // After two silent answers in a row the remaining sites aren't asked, which spares a wait of
    // up to 30 seconds for each. If sites 1 and 2 are silent, site 3 counts as failed without a
    // question.
    const auto errors = silent < kSilentAnswers ? ReadErrors(number) : std::nullopt;
    silent = instrument_.Answered() ? 0 : silent + 1;
    // A passed site answers nothing at all; a blank line is a failure without a text.
    const bool passed = errors && errors->empty();
    site.status = passed ? RunStatus::Passed : RunStatus::Failed;
    site.error = passed ? std::string() : ErrorText(errors);
    // One site without an answer is enough to make the whole result incomplete.
    complete = complete && errors;
  }
  // Told once after the loop and not for each silent site.
  if (!complete) Fail(kNoErrorInformation, Failure::ToldWhenHalting);
  // The run has failed, so at least one of them has.
  if (!AnySiteFailed()) SetSites(RunStatus::Failed, kNoErrorInformation);
}

// Site 0 asks for the errors of the project itself. Nothing means that no answer came, that the
// programmer refused or that the wait had ended; an empty text is a real answer and has to stay
// distinct from it.
std::optional<std::string> Run::ReadErrors(int site) {
  Reply reply;
  const std::string command = Format("#status -o get -p err -l %d -v %d", kErrorLevel, site);
  if (instrument_.WaitEnded() || !instrument_.ExecuteWithCallback(command, reply, kErrorTimeout) ||
      reply.status != '>') {
    return std::nullopt;
  }
  return reply.text;
}

void Run::Report(int cycle) {
  const auto milliseconds = std::chrono::duration_cast<Milliseconds>(time_).count();
  // 2345 milliseconds are shown as "2.345".
  const std::string time = Format("%.3f", static_cast<double>(milliseconds) / 1000);
  const std::string text = Format("Project execution time: %ss", time);
  ui_.Status(text);
  log_.RunResult(kLogNavy, "END PROGRAMMING:", text);
  for (std::size_t i = 0; i < state_.sites.size(); ++i) {
    const Site& site = state_.sites[i];
    if (!TakesPart(site)) continue;
    const bool passed = site.status == RunStatus::Passed;
    ++state_.statistics.total;
    // The choice yields one of the two counters itself, so exactly one goes up and total stays the
    // sum of this loop's passed and failed.
    ++(passed ? state_.statistics.passed : state_.statistics.failed);
    log_.RunResult(passed ? kLogPass : kLogFailure, Format("SITE #%d:", static_cast<int>(i + 1)),
                   passed ? "PASS" : "FAIL");
    if (!passed) log_.RunResult(kLogFailure, site.error);
  }
  if (options_.writeLog) {
    WriteRunLog(cycle, time);
    if (options_.haltOnError && AnySiteFailed()) goOn_ = false;
  }
}

void Run::WriteRunLog(int cycle, const std::string& time) const {
  const fs::path file = PathFromUtf8(state_.settings.workspace + "/dbglog.txt");
  // If the first line can't be added, the site lines are dropped too, so they don't end up under
  // another cycle's heading.
  if (!AppendToFile(file, Format("%s,N%-5d,%s", LogTime(), cycle, time))) return;
  for (std::size_t i = 0; i < state_.sites.size(); ++i) {
    const Site& site = state_.sites[i];
    if (!TakesPart(site)) continue;
    const bool passed = site.status == RunStatus::Passed;
    // Gives "SITE3:OK", or "SITE3:ERR," followed by the error text.
    AppendToFile(
        file, Format("SITE%d:", static_cast<int>(i + 1)) + (passed ? "OK" : "ERR," + site.error));
  }
}

void Run::SetSites(RunStatus status, const std::string& error) {
  for (Site& site : state_.sites) {
    site.status = status;
    site.error = error;
  }
}

bool Run::AnySiteFailed() const {
  // Unknown isn't failed, and sites that take no part don't count.
  return std::ranges::any_of(state_.sites, [](const Site& site) {
    return TakesPart(site) && site.status == RunStatus::Failed;
  });
}

// Also takes away the progress bar of an earlier transfer, which would not fit the new status.
void Run::Show(const std::string& status) {
  ui_.Status(status);
  ui_.HideProgress();
  ui_.KeepAlive();
}

void Run::ShowRunning(bool running) {
  state_.running = running;
  ui_.Refresh();
}

Comm::ShowPercent Run::ShowTransfer(const std::string& status) {
  ui_.Status(status);
  ui_.Progress(0);
  ui_.KeepAlive();
  // The function keeps a pointer to this Run, so it must not be called after the Run is gone.
  return [this](int percent) { ui_.Progress(percent); };
}

bool Run::Fail(const std::string& message, Failure failure) {
  if (instrument_.WaitEnded()) {
    // Tested first, so an ended wait opens no window and writes no log line, whatever the kind of
    // failure, and no further cycle starts.
    goOn_ = false;  // the user has had enough, and knows why
  } else if (failure == Failure::Told || options_.haltOnError) {
    ui_.Error(message);
  } else {
    log_.RunResult(kLogFailure, message);
  }
  // False in every case, so that a step can tell its failure and return in one statement.
  return false;
}

}  // namespace

RunOptions LoadRunOptions(const SettingsStore& store) {
  const auto number = [&store](const char* key, int missing) {
    return store.Number("Data", key, missing);
  };
  // Without stored settings a project runs once, halts on errors and writes no log file. The
  // values must stand in the order of the fields of RunOptions.
  return {number("RunPrj_NTimes", 1), number("RunPrj_HaltOnError", 1) != 0,
          number("RunPrj_EnableLogFile", 0) != 0};
}

void RunProject(const RunContext& context) {
  const fs::path& file = context.state.project.path;
  // The run gets the text that was read here, not the path, so later changes to the file don't
  // reach it.
  if (const auto text = ReadCurrentProject(context.state, context.drivers, context.ui)) {
    return Run(context, PathToUtf8(file.filename()), *text, false).Start();
  }
  RefuseRun(context,
            StripProductWord("Could not find Quazel! project file " + PathToUtf8(file) + ".",
                             context.state));
}

void RefuseRun(const RunContext& context, const std::string& message) {
  // The results of the run before are cleared first, so they don't stand beside a message about a
  // run that never began.
  context.state.ForgetResults();
  context.ui.Status({});
  context.ui.Refresh();
  context.ui.Error(message);
}

void RunTemporaryProject(const RunContext& context, const std::string& name,
                         const std::string& text) {
  // Marked as temporary: Connect refuses it in operator mode, and after its upload the next
  // project is sent anew.
  Run(context, name, text, true).Start();
}

}  // namespace qz
