#pragma once

#include <QDateTime>
#include <cstdint>

namespace vexlor {

// These raise EConvertError for what is no date or time.
QDateTime MakeDateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, int millisecond = 0);

// A time as a number: days since 30 December 1899, the time of the day as the fraction.
double ToDateValue(const QDateTime& time);
QDateTime FromDateValue(double value);

// As old file systems keep it: local, to two seconds, the date in the high 16 bits. 0 for years before 1980 and after
// 2099.
int32_t ToFileDate(const QDateTime& time);
QDateTime FromFileDate(int32_t fileDate);

inline int32_t DayOfWeek(const QDate& date) {
  return date.dayOfWeek() % 7 + 1;  // from Sunday on
}

}  // namespace vexlor
