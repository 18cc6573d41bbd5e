#pragma once

#include <QDialog>

namespace qz {

class DriverHost;
struct ProjectState;

// The wiring of one site's connector.
class CQZ_ConnectorsDlg : public QDialog {
 public:
  CQZ_ConnectorsDlg(const ProjectState& state, const DriverHost& drivers, QWidget* parent);
};

// The wiring of the two large connectors, for drivers with a layout of their own.
class CQZ_ConnectorV2Dlg : public QDialog {
 public:
  CQZ_ConnectorV2Dlg(const ProjectState& state, const DriverHost& drivers, QWidget* parent);
};

}  // namespace qz
