#pragma once

#include <QDateTime>
#include <array>
#include <string>
#include <string_view>

namespace vexlor {

// How the whole program writes dates and times. Scripts may change it.
struct DateFormats {
  char DateSeparator = '/';
  char TimeSeparator = ':';
  std::string ShortDateFormat = "yyyy/mm/dd";
  std::string LongDateFormat;
  std::string ShortTimeFormat = "hh:nn";
  std::string LongTimeFormat = "hh:nn:ss";
  std::string TimeAMString;
  std::string TimePMString;
  std::array<std::string, 12> ShortMonthNames;
  std::array<std::string, 12> LongMonthNames;
  std::array<std::string, 7> ShortDayNames;  // from Sunday on
  std::array<std::string, 7> LongDayNames;
};
DateFormats GetDateFormats();  // from any thread
void SetDateFormats(const DateFormats& formats);

// Letters of the format, in either case, stand for parts of the time:
//   yy yyyy  m mm mmm mmmm  d dd ddd dddd   year, month, day; from three letters on by name
//   g gg  e ee                              the Japanese era and its year
//   h hh  n nn  s ss  z zzz                 hour, minute (also m behind the hour), second, millisecond
//   am/pm  a/p  ampm                        makes the hours before it count to 12
//   c  ddddd dddddd  t tt                   whole formats: c both, then short and long date, short and long time
//   / :                                     the separators;  'x' "x"  text as it stands
std::string FormatDateTime(std::string_view format, const QDateTime& time);

}  // namespace vexlor
