#pragma once

#include <QDialog>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace Ui {
class EditVolatileDialog;
}

namespace qz {

struct Wording;

// Asks for a range of the volatile memory and the pattern that fills it.
class CQZ_EditVolatileMem : public QDialog {
  Q_OBJECT

 public:
  // Starts with the range of `bytes` and shows them.
  CQZ_EditVolatileMem(const Wording& wording, std::uint32_t start,
                      std::span<const std::uint8_t> bytes, QWidget* parent);
  ~CQZ_EditVolatileMem() override;

  std::uint32_t Start() const { return start_; }
  const std::vector<std::uint8_t>& Data() const { return data_; }
  bool AllSites() const;

  void accept() override;

 private:
  std::uint32_t start_;
  std::vector<std::uint8_t> data_;
  std::unique_ptr<::Ui::EditVolatileDialog> ui_;
};

}  // namespace qz
