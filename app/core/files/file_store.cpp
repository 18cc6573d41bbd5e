#include "app/core/files/file_store.h"

#include <algorithm>
#include <chrono>
#include <filesystem>

#include "app/core/files/file_order.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace fs = std::filesystem;
namespace {

// Both "\a\b" and its parent entry "\a\b\.." give "\a".
std::string ParentOf(const std::string& path, char separator) {
  std::string_view parent = Trim(path);
  if (parent.ends_with(kParentEntry)) parent.remove_suffix(2);
  if (parent.ends_with(separator)) parent.remove_suffix(1);
  const auto end = parent.rfind(separator);
  if (end == parent.npos || end == 0) return std::string(1, separator);
  return std::string(parent.substr(0, end));
}

std::string WithoutLastSeparator(std::string_view typed, char separator) {
  typed = Trim(typed);
  if (typed.size() >= 2 && typed.ends_with(separator)) typed.remove_suffix(1);
  return typed.empty() ? std::string(1, separator) : std::string(typed);
}

std::uint32_t ShownLength(const MYFILE& file) {  // addresses of a dump have 32 bits
  return static_cast<std::uint32_t>(std::min<std::int64_t>(file.size, 0xFFFFFFFF));
}

std::time_t ToTime(fs::file_time_type time) {
  const auto seconds = std::chrono::floor<std::chrono::seconds>(time);
  return std::chrono::system_clock::to_time_t(std::chrono::file_clock::to_sys(seconds));
}

MYFILE Describe(const fs::path& path, std::string name) {
  MYFILE file{.name = std::move(name), .path = PathToUtf8(path)};
  std::error_code error;
  file.folder = fs::is_directory(path, error);
  const auto size = file.folder ? 0 : fs::file_size(path, error);
  file.size = error ? 0 : static_cast<std::int64_t>(size);
  const auto time = fs::last_write_time(path, error);
  file.time = error ? 0 : ToTime(time);
  return file;
}

}  // namespace

std::optional<std::vector<MYFILE>> PcFiles::List(const std::string& folder) {
  const fs::path path = PathFromUtf8(folder);
  std::error_code error;
  std::vector<MYFILE> files;
  if (path.has_relative_path()) files.push_back(Describe(path / kParentEntry, kParentEntry));
  for (fs::directory_iterator entry(path, error), end; !error && entry != end;
       entry.increment(error)) {
    files.push_back(Describe(entry->path(), PathToUtf8(entry->path().filename())));
  }
  if (error) return std::nullopt;
  return files;
}

std::string PcFiles::TypedFolder(const std::string& folder, const std::string& typed) const {
  const fs::path path = PathFromUtf8(folder) / PathFromUtf8(WithoutLastSeparator(typed, '/'));
  return WithoutLastSeparator(PathToUtf8(path.lexically_normal()), '/');
}

std::string PcFiles::ParentFolderOf(const std::string& path) const {
  return ParentOf(path, '/');
}

bool PcFiles::MakeFolder(const std::string& folder, const std::string& name) {
  std::error_code error;
  // Joined as text: a name that starts with "/" stays inside the folder, too.
  return fs::create_directory(PathFromUtf8(folder + '/' + name), error);
}

bool PcFiles::Delete(const MYFILE& file) {
  std::error_code error;
  return fs::remove(PathFromUtf8(file.path), error);
}

bool PcFiles::Transfer(const MYFILE& file, const std::string& folder,
                       const Comm::ShowPercent& show) {
  return comm_.SendFile(file.path, folder, show, true);
}

HexSource PcFiles::Contents(const MYFILE& file) {
  return PcFileSource(file.path, ShownLength(file));
}

std::string PcFiles::ListFailure() const {
  return "Could not retrieve the file list.\n\nMake sure the specified path is valid.";
}

std::optional<std::vector<MYFILE>> ProgrammerFiles::List(const std::string& folder) {
  return comm_.FsReadDir(folder);
}

std::string ProgrammerFiles::TypedFolder(const std::string&, const std::string& typed) const {
  const std::string folder = WithoutLastSeparator(typed, '\\');
  return folder.starts_with('\\') ? folder : '\\' + folder;
}

std::string ProgrammerFiles::ParentFolderOf(const std::string& path) const {
  return ParentOf(path, '\\');
}

bool ProgrammerFiles::MakeFolder(const std::string& folder, const std::string& name) {
  return name.find('"') == name.npos && comm_.FsMakeDir(ProgrammerPath(folder, name));
}

bool ProgrammerFiles::Delete(const MYFILE& file) {
  return comm_.FsDelete(file.folder, file.path);
}

bool ProgrammerFiles::Transfer(const MYFILE& file, const std::string& folder,
                               const Comm::ShowPercent& show) {
  return comm_.ReceiveFile(file.path, folder, show, true);
}

HexSource ProgrammerFiles::Contents(const MYFILE& file) {
  return ProgrammerFileSource(comm_, file.path, ShownLength(file));
}

bool ProgrammerFiles::IsReachable() {
  return comm_.Execute("#status -o ping");
}

std::string ProgrammerFiles::ListFailure() const {
  if (!comm_.ListingEnd().empty()) {
    return "Could not retrieve the file list.\n\nThe programmer's answer broke off after \"" +
           comm_.ListingEnd() +
           "\": the name looks like the end of an answer. Delete this file or folder with the "
           "terminal.";
  }
  if (comm_.ReplyTooLong()) {
    return "Could not retrieve the file list.\n\nThe folder holds more files than the programmer "
           "can list at once.";
  }
  return "Could not retrieve the file list.\n\nMake sure the specified path is valid and the "
         "instrument is connected.";
}

std::optional<std::string> DecipherOnProgrammer(Comm& comm, const std::string& path) {
  std::string deciphered = ToLower(path);
  const std::string_view extension = kEncipheredExtension;
  for (std::size_t at; (at = deciphered.find(extension)) != deciphered.npos;)
    deciphered.erase(at, extension.size());
  if (!IsCommandValue(path) ||
      !comm.Execute(Format("#fs -o dec --if %s --of %s", path, deciphered))) {
    return std::nullopt;
  }
  return deciphered;
}

std::string ChecksumText(Comm& comm, const MYFILE& file) {
  const auto read = [&](const char* kind) -> std::string {
    std::string reply;
    const bool done =
        IsCommandValue(file.path) &&
        comm.Execute(Format("#fs -o get -f %s -p calc -r %s", file.path, kind), &reply);
    return done ? std::string(Trim(reply)) : "Could not read the checksum.";
  };
  const std::string md5 = read("MD5"), crc = read("CRC32");
  return Format("Filename: %s\nSize: %ld bytes\nMD5: %s\nCRC32: %s", file.name, file.size, md5,
                crc);
}

}  // namespace qz
