// The two sides of the file manager: the PC and the programmer's card.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/core/files/hex_source.h"
#include "app/core/programmer/comm.h"

namespace qz {

class FileStore {
 public:
  virtual ~FileStore() = default;

  // Nothing when the folder can't be read.
  virtual std::optional<std::vector<MYFILE>> List(const std::string& folder) = 0;
  // The folder that a user means by a typed path, seen from `folder`.
  virtual std::string TypedFolder(const std::string& folder, const std::string& typed) const = 0;
  virtual std::string ParentFolderOf(const std::string& path) const = 0;

  virtual bool MakeFolder(const std::string& folder, const std::string& name) = 0;
  virtual bool Delete(const MYFILE& file) = 0;  // a folder has to be empty
  // Copies a file into a folder of the other side, whatever file of that name is there.
  virtual bool Transfer(const MYFILE& file, const std::string& folder,
                        const Comm::ShowPercent& show) = 0;
  virtual HexSource Contents(const MYFILE& file) = 0;

  // False when the link to the files is lost.
  virtual bool IsReachable() = 0;
  virtual std::string ListFailure() const = 0;
};

// Paths with "/".
class PcFiles : public FileStore {
 public:
  explicit PcFiles(Comm& comm) : comm_(comm) {}

  std::optional<std::vector<MYFILE>> List(const std::string& folder) override;
  std::string TypedFolder(const std::string& folder, const std::string& typed) const override;
  std::string ParentFolderOf(const std::string& path) const override;
  bool MakeFolder(const std::string& folder, const std::string& name) override;
  bool Delete(const MYFILE& file) override;
  bool Transfer(const MYFILE& file, const std::string& folder,
                const Comm::ShowPercent& show) override;
  HexSource Contents(const MYFILE& file) override;
  bool IsReachable() override { return true; }
  std::string ListFailure() const override;

 private:
  Comm& comm_;
};

// Paths with "\".
class ProgrammerFiles : public FileStore {
 public:
  explicit ProgrammerFiles(Comm& comm) : comm_(comm) {}

  std::optional<std::vector<MYFILE>> List(const std::string& folder) override;
  std::string TypedFolder(const std::string& folder, const std::string& typed) const override;
  std::string ParentFolderOf(const std::string& path) const override;
  bool MakeFolder(const std::string& folder, const std::string& name) override;
  bool Delete(const MYFILE& file) override;
  bool Transfer(const MYFILE& file, const std::string& folder,
                const Comm::ShowPercent& show) override;
  HexSource Contents(const MYFILE& file) override;
  bool IsReachable() override;
  std::string ListFailure() const override;

 private:
  Comm& comm_;
};

constexpr char kEncipheredExtension[] = ".qzef";  // in lower case only

// Deciphers a file of the programmer there and answers its new path.
std::optional<std::string> DecipherOnProgrammer(Comm& comm, const std::string& path);

// Size and checksums of a file of the programmer, as shown to the user.
std::string ChecksumText(Comm& comm, const MYFILE& file);

}  // namespace qz
