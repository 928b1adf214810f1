// Clocks, dates, and how the program writes them.

#include <time.h>

#include <cmath>

#include "foundation/date_texts.h"
#include "foundation/text_helpers.h"
#include "host_functions/binding.h"
#include "host_functions/date_values.h"
#include "host_functions/families.h"
#include "platform/text.h"

namespace vexlor {

namespace {

constexpr int64_t millisecondsOfDay = 24 * 60 * 60 * 1000;
// Date values count days from here: 0 is this day, 1 is 31 December 1899, and 2 is 1 January 1900.
const QDate firstDay(1899, 12, 30);

using Text = std::string_view;

// The clock starts at boot and goes on while the device sleeps. The count is cut to 32 bits, so it
// turns negative after about 24.8 days and passes 0 again after about 49.7; only wrapping
// differences of two readings are meaningful across those points.
int32_t Milliseconds() {
  timespec now;
  clock_gettime(CLOCK_BOOTTIME, &now);
  return static_cast<int32_t>(static_cast<uint32_t>(now.tv_sec * 1000 + now.tv_nsec / 1'000'000));
}

void Split(const QDate& date, int32_t& year, int32_t& month, int32_t& day) {
  year = date.year();
  month = date.month();
  day = date.day();
}

void Split(const QTime& time, int32_t& hour, int32_t& minute, int32_t& second, int32_t& millisecond) {
  hour = time.hour();
  minute = time.minute();
  second = time.second();
  millisecond = time.msec();
}

// The getter and the setter of one setting.
template <auto member>
void Setting(const std::string& name) {
  using Value = std::decay_t<decltype(std::declval<DateFormats>().*member)>;
  using Taken = std::conditional_t<std::is_same_v<Value, char>, char, Text>;
  Script(("Get" + name).c_str(), [] { return GetDateFormats().*member; });
  Script(("Set" + name).c_str(), [](Taken value) {
    // The whole set is copied, one member changed and the set handed back, so the other settings
    // keep their values.
    DateFormats formats = GetDateFormats();
    formats.*member = Value(value);
    SetDateFormats(formats);
  });
}

// Indexes start at 0. The result is a reference into the caller's `names`, which lets the setter
// write through it.
std::string& NameAt(auto& names, int32_t index) {
  if (index < 0 || static_cast<size_t>(index) >= names.size())
    throw ERangeError(FromUnicode(u"月や曜日の番号が正しくありません。"));
  return names[index];
}

template <auto member>
void Names(const std::string& name) {
  Script(("Get" + name).c_str(), [](int32_t index) {
    DateFormats formats = GetDateFormats();
    // The lambda returns the name by value, so the text is copied before `formats` goes out of
    // scope.
    return NameAt(formats.*member, index);
  });
  Script(("Set" + name).c_str(), [](int32_t index, Text text) {
    DateFormats formats = GetDateFormats();
    // This changes only the local copy; the name takes effect with SetDateFormats.
    NameAt(formats.*member, index) = text;
    SetDateFormats(formats);
  });
}

void AddFormats() {
  Setting<&DateFormats::DateSeparator>("DateSeparator");
  Setting<&DateFormats::ShortDateFormat>("ShortDateFormat");
  Setting<&DateFormats::LongDateFormat>("LongDateFormat");
  Setting<&DateFormats::TimeSeparator>("TimeSeparator");
  Setting<&DateFormats::TimeAMString>("TimeAMString");
  Setting<&DateFormats::TimePMString>("TimePMString");
  Setting<&DateFormats::ShortTimeFormat>("ShortTimeFormat");
  Setting<&DateFormats::LongTimeFormat>("LongTimeFormat");
  Names<&DateFormats::ShortMonthNames>("ShortMonthNames");
  Names<&DateFormats::LongMonthNames>("LongMonthNames");
  Names<&DateFormats::ShortDayNames>("ShortDayNames");
  Names<&DateFormats::LongDayNames>("LongDayNames");
}

}  // namespace

QDateTime MakeDateTime(int year, int month, int day, int hour, int minute, int second, int millisecond) {
  const QDate date(year, month, day);
  const QTime time(hour, minute, second, millisecond);
  // Qt marks impossible dates and times as invalid, such as 30 February or 24:00, and they become
  // an exception here. The year is limited separately, because QDate also accepts years outside
  // this range.
  if (year < 1 || year > 9999 || !date.isValid() || !time.isValid())
    throw EConvertError(FromUnicode(u"日付または時刻が正しくありません。"));
  // Without a time zone: no hour is missing on the day that the clocks change.
  return QDateTime(date, time, QTimeZone::utc());
}

double ToDateValue(const QDateTime& time) {
  const double days = static_cast<double>(firstDay.daysTo(time.date()));
  const double part = static_cast<double>(time.time().msecsSinceStartOfDay()) / millisecondsOfDay;
  // The time of day always points away from 0, so before the first day it is subtracted: 29
  // December 1899 at 6:00 is day -1 and a quarter, written -1.25.
  return days < 0 ? days - part : days + part;
}

QDateTime FromDateValue(double value) {
  // The comparison is negated so that "not a number" is refused too. It must come first, since the
  // conversions to integers below need a value in range.
  if (!(std::fabs(value) < 3e6)) throw EConvertError(FromUnicode(u"日付または時刻が正しくありません。"));
  double days = std::trunc(value);
  // The sign is dropped to undo what ToDateValue does: -1.25 gives day -1 and 21,600,000
  // milliseconds, which is 6:00. As 0 has no negative days, -0.5 and 0.5 both mean noon of day 0.
  int64_t part = std::llround(std::fabs(value - days) * millisecondsOfDay);
  // Rounding can reach a full day, which is no valid QTime. For 1.9999999999 the part rounds to
  // 86,400,000, so it becomes 0:00 of day 2. Adding a day is right for negative values too,
  // because time runs forward within their day.
  if (part == millisecondsOfDay) {
    part = 0;
    ++days;
  }
  return QDateTime(firstDay.addDays(static_cast<qint64>(days)), QTime::fromMSecsSinceStartOfDay(static_cast<int>(part)),
                   QTimeZone::utc());
}

int32_t ToFileDate(const QDateTime& time) {
  const QDate date = time.date();
  const QTime clock = time.time();
  if (date.year() < 1980 || date.year() > 2099) return 0;
  // From the top: seven bits for the years since 1980, four for the month, five for the day, five
  // for the hour, six for the minute and five for half the seconds. An odd second is lost: 7 is
  // stored as 3 and read back as 6. From 2044 on the top bit is set, so the result is negative.
  return static_cast<int32_t>(static_cast<uint32_t>(date.year() - 1980) << 25 | date.month() << 21 | date.day() << 16 |
                              clock.hour() << 11 | clock.minute() << 5 | clock.second() / 2);
}

QDateTime FromFileDate(int32_t fileDate) {
  // Unsigned bits keep the shift for the year from bringing in the sign.
  const uint32_t bits = fileDate;
  // Fields that make no date throw in MakeDateTime. So does 0, the answer of ToFileDate for years
  // it can't hold, because its month and day are 0.
  return MakeDateTime((bits >> 25) + 1980, bits >> 21 & 15, bits >> 16 & 31, bits >> 11 & 31, bits >> 5 & 63,
                      (bits & 31) * 2);
}

void AddTimes() {
  // Both calls change nothing and answer 0.
  for (const char* name : {"timeBeginPeriod", "timeEndPeriod"}) Script(name, [](int32_t milliseconds) { return 0; });
  for (const char* name : {"timeGetTime", "GetTickCount"}) Script(name, [] { return Milliseconds(); });
  Script("GetCurrentDate",
         [](int32_t& year, int32_t& month, int32_t& day) { Split(QDate::currentDate(), year, month, day); });
  Script("GetCurrentTime", [](int32_t& hour, int32_t& minute, int32_t& second, int32_t& millisecond) {
    Split(QTime::currentTime(), hour, minute, second, millisecond);
  });
  Script("GetCurrentDateTime", [](int32_t& year, int32_t& month, int32_t& day, int32_t& hour, int32_t& minute,
                                  int32_t& second, int32_t& millisecond) {
    // One reading serves both halves, so midnight can't fall between the date and the time.
    const QDateTime now = QDateTime::currentDateTime();
    Split(now.date(), year, month, day);
    Split(now.time(), hour, minute, second, millisecond);
  });
  Script("DayOfWeek",
         [](int32_t year, int32_t month, int32_t day) { return DayOfWeek(MakeDateTime(year, month, day).date()); });
  Script("FileDateToDateTime", [](int32_t fileDate, int32_t& year, int32_t& month, int32_t& day, int32_t& hour,
                                  int32_t& minute, int32_t& second) {
    const QDateTime time = FromFileDate(fileDate);
    // A file date holds no milliseconds, so that part of the split is thrown away.
    int32_t none;
    Split(time.date(), year, month, day);
    Split(time.time(), hour, minute, second, none);
  });
  Script("DateTimeToFileDate",
         [](int32_t year, int32_t month, int32_t day, int32_t hour, int32_t minute, int32_t second) {
           return ToFileDate(MakeDateTime(year, month, day, hour, minute, second));
         });
  Script<GetNowText>("GetCurrentDateTimeString");
  Script("GetCurrentDateTimeStringEx", [](std::string& date, std::string& time) {
    // The two texts come from one reading and so belong to the same moment.
    const QDateTime now = QDateTime::currentDateTime();
    date = FormatDateTime("ddddd", now);
    time = FormatDateTime("tt", now);
  });
  Script("GetCurrentDateTimeFormatString",
         [](Text format) { return FormatDateTime(format, QDateTime::currentDateTime()); });
  AddFormats();
}

}  // namespace vexlor
