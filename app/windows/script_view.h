#pragma once

#include <QTableView>
#include <string>
#include <vector>

namespace qz {

// The lines of the project with their numbers, coloured by their kind.
class ScriptView : public QTableView {
  Q_OBJECT

 public:
  explicit ScriptView(QWidget* parent = nullptr);
  void ShowLines(const std::vector<std::string>& lines);
  void keyboardSearch(const QString&) override {}  // a scanned code would go to a line's number

 private:
  class Model;
  Model* model_;
};

}  // namespace qz
