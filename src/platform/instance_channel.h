#pragma once

#include "platform/instances.h"

#include <QByteArray>
#include <QObject>
#include <functional>
#include <memory>
#include <optional>

namespace vexlor {

// What one instance asks of another. Each order has its own kind of data.
enum InstanceOrder : quint32 {
  // Of an editor.
  OrderLoadEnvironment = 0,  // take up the settings that another instance has written
  OrderActivate = 2,         // come to the front; the data is the desktop's activation token, if any
  OrderRebuildMacros = 3,    // load all macros anew
  OrderClose = 10,           // close the main window, asking what it has to ask
  cdMoveDocument = 101,      // take over a document
  cdCommandLine = 102,       // arguments, as if the program had been started with them
  cdCheckChartIds = 103,     // answer with those of these IDs that the diagram's active sheet has already
  cdMoveChartObjects = 104,  // put boxes and arrows on that sheet
  cdOpenProject = 105,       // like cdCommandLine, for a project that is open there: older editors would load it anew
  // Of the switcher; the sender is the instance that it is about.
  scRegister = 0,
  scUnregister = 1,
  scUpdate = 2,
  scSetActive = 3,
  scActivate = 4,
  scClose = 5,
  scStays = 6,  // it was to close, and the user has kept it open
};

// Sends an order and waits for its answer: none when the instance is gone, refuses or takes longer than the
// limit. An order whose sender has stopped waiting is not carried out.
std::optional<QByteArray> CallInstance(const Instance& target, quint32 order, const QByteArray& data = {},
                                       int milliseconds = 5000);
// Leaves an order for the instance without waiting; false when it can't be reached.
bool PostToInstance(const Instance& target, quint32 order, const QByteArray& data = {});

// Gives every other editor and association window an order; nobody waits for them.
void BroadcastAppOrder(quint32 order);
// The same for the switcher: false when none runs.
bool NotifySwitcher(quint32 order);
// Brings another instance's window to the front.
bool ActivateInstance(const Instance& target);
// The right to come to the front that the desktop gave this process when it started it; taken once.
QByteArray TakeActivationToken();

// Receives the orders to this process and has them carried out on the thread that made it. Only programs of
// the same user are heard.
class InstanceListener : public QObject {
 public:
  // Gets the order, its data and the sending process; returns the answer.
  using Handler = std::function<QByteArray(quint32 order, const QByteArray& data, int process)>;

  explicit InstanceListener(Handler handler);
  ~InstanceListener() override;

 private:
  void Accept();

  Handler handler_;
  int socket_ = -1;
};

}  // namespace vexlor
