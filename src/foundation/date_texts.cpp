#include "foundation/date_texts.h"

#include <mutex>

#include "platform/text.h"

namespace vexlor {

namespace {

DateFormats JapaneseFormats() {
  DateFormats formats;
  formats.LongDateFormat = FromUnicode(u"yyyy'年'm'月'd'日'");
  formats.TimeAMString = FromUnicode(u"午前");
  formats.TimePMString = FromUnicode(u"午後");
  for (int month = 0; month < 12; ++month)
    formats.ShortMonthNames[month] = formats.LongMonthNames[month] = std::to_string(month + 1) + FromUnicode(u"月");
  constexpr char16_t days[] = u"日月火水木金土";
  for (int day = 0; day < 7; ++day) {
    formats.ShortDayNames[day] = FromUnicode(QStringView(days + day, 1));
    formats.LongDayNames[day] = formats.ShortDayNames[day] + FromUnicode(u"曜日");
  }
  return formats;
}

struct Shared {
  std::mutex mutex;
  DateFormats formats = JapaneseFormats();
};

Shared& Current() {
  static Shared shared;
  return shared;
}

struct Era {
  QDate first;
  const char16_t* name;
};

const Era* EraOf(const QDate& date) {
  static const Era eras[] = {{QDate(2019, 5, 1), u"令和"},
                             {QDate(1989, 1, 8), u"平成"},
                             {QDate(1926, 12, 25), u"昭和"},
                             {QDate(1912, 7, 30), u"大正"},
                             {QDate(1868, 1, 25), u"明治"}};
  for (const Era& era : eras)
    if (date >= era.first) return &era;
  return nullptr;
}

std::string Digits(int number, size_t least) {
  std::string text = std::to_string(number);
  if (text.size() < least) text.insert(0, least - text.size(), '0');
  return text;
}

class Formatter {
 public:
  Formatter(const DateFormats& formats, const QDateTime& time)
      : formats_(formats), date_(time.date()), time_(time.time()) {}

  // A format may name others; one that names itself ends.
  std::string Format(std::string_view format, int depth = 0) {
    const std::string lower = LowerAscii(std::string(format));
    std::string result;
    bool afterHour = false;
    for (size_t at = 0; at < format.size();) {
      const char letter = lower[at];
      const size_t character = CharacterLength(format, at);
      if (character > 1) {
        result += format.substr(at, character);
        at += character;
        continue;
      }
      if (letter == '\'' || letter == '"') {
        const size_t end = std::min(format.find(letter, at + 1), format.size());
        result += format.substr(at + 1, end - at - 1);
        at = end + 1;
        continue;
      }
      if (const size_t length = Noon(lower.substr(at), format.substr(at), result)) {
        at += length;
        continue;
      }
      size_t count = std::min(lower.find_first_not_of(letter, at), lower.size()) - at;
      switch (letter) {
        case 'y':
          result += count <= 2 ? Digits(date_.year() % 100, 2) : Digits(date_.year(), 4);
          break;
        case 'm':
          if (afterHour) {
            result += Digits(time_.minute(), std::min<size_t>(count, 2));
          } else {
            result += count <= 2   ? Digits(date_.month(), count)
                      : count == 3 ? formats_.ShortMonthNames[date_.month() - 1]
                                   : formats_.LongMonthNames[date_.month() - 1];
          }
          break;
        case 'd':
          if (count <= 2) {
            result += Digits(date_.day(), count);
          } else if (count <= 4) {
            const auto& names = count == 3 ? formats_.ShortDayNames : formats_.LongDayNames;
            result += names[date_.dayOfWeek() % 7];
          } else {
            result += Nested(count == 5 ? formats_.ShortDateFormat : formats_.LongDateFormat, depth);
          }
          break;
        case 'g':
          if (const Era* era = EraOf(date_)) result += FromUnicode(QStringView(era->name, count == 1 ? 1 : 2));
          break;
        case 'e':
          if (const Era* era = EraOf(date_)) {
            result += Digits(date_.year() - era->first.year() + 1, std::min<size_t>(count, 2));
          } else {
            result += std::to_string(date_.year());
          }
          break;
        case 'h': {
          const int hour = HalfDay(lower, at + count) ? (time_.hour() + 11) % 12 + 1 : time_.hour();
          result += Digits(hour, std::min<size_t>(count, 2));
          break;
        }
        case 'n':
          result += Digits(time_.minute(), std::min<size_t>(count, 2));
          break;
        case 's':
          result += Digits(time_.second(), std::min<size_t>(count, 2));
          break;
        case 'z':
          result += Digits(time_.msec(), std::min<size_t>(count, 3));
          break;
        case 't':
          result += Nested(count == 1 ? formats_.ShortTimeFormat : formats_.LongTimeFormat, depth);
          break;
        case 'c':
          count = 1;
          result += Nested(formats_.ShortDateFormat, depth);
          if (time_ != QTime(0, 0)) result += ' ' + Nested(formats_.LongTimeFormat, depth);
          break;
        case '/':
        case ':':
          count = 1;
          result += letter == '/' ? formats_.DateSeparator : formats_.TimeSeparator;
          break;
        default:
          result += format.substr(at, count);
      }
      if (letter >= 'a' && letter <= 'z') afterHour = letter == 'h';
      at += count;
    }
    return result;
  }

 private:
  std::string Nested(const std::string& format, int depth) {
    return depth < 2 ? Format(format, depth + 1) : std::string();
  }

  // Writes the half of the day when the format asks for it here; the length of that.
  size_t Noon(std::string_view lower, std::string_view format, std::string& result) {
    const bool afternoon = time_.hour() >= 12;
    if (lower.starts_with("ampm")) {
      result += afternoon ? formats_.TimePMString : formats_.TimeAMString;
      return 4;
    }
    if (lower.starts_with("am/pm")) {
      result += format.substr(afternoon ? 3 : 0, 2);
      return 5;
    }
    if (lower.starts_with("a/p")) {
      result += format.substr(afternoon ? 2 : 0, 1);
      return 3;
    }
    return 0;
  }

  static bool HalfDay(std::string_view lower, size_t from) {
    const std::string_view rest = lower.substr(from);
    return rest.find("ampm") != rest.npos || rest.find("am/pm") != rest.npos || rest.find("a/p") != rest.npos;
  }

  const DateFormats& formats_;
  const QDate date_;
  const QTime time_;
};

}  // namespace

DateFormats GetDateFormats() {
  std::lock_guard lock(Current().mutex);
  return Current().formats;
}

void SetDateFormats(const DateFormats& formats) {
  std::lock_guard lock(Current().mutex);
  Current().formats = formats;
}

std::string FormatDateTime(std::string_view format, const QDateTime& time) {
  return Formatter(GetDateFormats(), time).Format(format.empty() ? "c" : format);
}

}  // namespace vexlor
