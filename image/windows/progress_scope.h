#pragma once

#include <QProgressDialog>
#include <chrono>

#include "common/windows/busy.h"

namespace qz {

class ImageContext;

// While sources are read or the output is written: the windows stay alive, and when it takes longer
// a small one tells what is being done.
class ProgressScope {
 public:
  ProgressScope(ImageContext& context, QWidget* parent);
  ~ProgressScope();

 private:
  void Show(const std::string& work, int percent);

  ImageContext& context_;
  BusyScope busy_;
  QProgressDialog window_;
  const std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
  std::chrono::steady_clock::time_point next_;
};

}  // namespace qz
