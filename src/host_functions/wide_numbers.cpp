// 64-bit numbers. Scripts hold one in two integers, the low half first, and a list of them in an array of integers.

#include <bit>
#include <cfloat>

#include "foundation/date_texts.h"
#include "host_functions/binding.h"
#include "host_functions/computing.h"
#include "host_functions/date_values.h"
#include "host_functions/families.h"
#include "host_functions/number_texts.h"
#include "platform/text.h"

namespace vexlor {

namespace {

using Text = std::string_view;
using Int = int32_t;

// The low half goes through uint32_t, or its sign would fill the high half: low -1 and high 0 must
// give 4294967295, not -1.
int64_t Whole(Int low, Int high) {
  return static_cast<int64_t>(static_cast<uint64_t>(static_cast<uint32_t>(high)) << 32 | static_cast<uint32_t>(low));
}

// The bits are reinterpreted and not converted: low 0 and high 0x3FF00000 are the double 1.0.
double Real(Int low, Int high) {
  return std::bit_cast<double>(Whole(low, high));
}

// This undoes Whole: the narrowing keeps the lower 32 bits, and the shift brings down the upper
// ones with the sign. -2 becomes low -2 and high -1.
void Put(int64_t number, Int& low, Int& high) {
  low = static_cast<Int>(number);
  high = static_cast<Int>(number >> 32);
}

// The type of the first argument picks the overload, so an integer is stored as its value and a
// double as its bit pattern. A caller must pass the type that the script will read.
void Put(double number, Int& low, Int& high) {
  Put(std::bit_cast<int64_t>(number), low, high);
}

// What has no answer is "not a number", and no error.
template <class Work>
void PutComputed(Work work, Int& low, Int& high) {
  // The cast makes sure that the overload for doubles is taken, even if the work returns some
  // other number type.
  Put(static_cast<double>(work()), low, high);
}

template <class T>
std::vector<T> Pairs(const Numbers& halves) {
  std::vector<T> numbers;
  // A half without a partner at the end is left out: three integers give one number.
  for (size_t i = 0; i + 1 < halves.size(); i += 2)
    numbers.push_back(std::bit_cast<T>(Whole(halves[i], halves[i + 1])));
  return numbers;
}

// Functions of one and of two numbers, of a number and an integer, and of a list.

template <class Function>
void Of1(const char* name, Function) {
  // The function object passed in is used for its type alone. `Function{}` builds it again inside
  // the lambda, which so captures nothing; that works only for lambdas without captures.
  Script(name, [](Int low, Int high, Int& toLow, Int& toHigh) {
    PutComputed([&] { return Function{}(Real(low, high)); }, toLow, toHigh);
  });
}

template <class Function>
void Of2(const char* name, Function) {
  Script(name, [](Int lowA, Int highA, Int lowB, Int highB, Int& toLow, Int& toHigh) {
    PutComputed([&] { return Function{}(Real(lowA, highA), Real(lowB, highB)); }, toLow, toHigh);
  });
}

template <class Function>
void OfBoth(const char* name, Function) {
  // `n` is one plain integer here and not half of a pair.
  Script(name, [](Int low, Int high, Int n, Int& toLow, Int& toHigh) {
    PutComputed([&] { return Function{}(Real(low, high), n); }, toLow, toHigh);
  });
}

template <class Function>
void OfList(const char* name, Function) {
  Script(name, [](const Numbers& halves, Int& toLow, Int& toHigh) {
    const std::vector<double> numbers = Pairs<double>(halves);
    PutComputed([&] { return Function{}(numbers); }, toLow, toHigh);
  });
}

// The first of those that no other is better than.
template <class T, class Better>
T Best(const Numbers& halves, T none, Better better) {
  // The type of `none` decides how the pairs are read, as doubles or as 64-bit integers.
  const std::vector<T> numbers = Pairs<T>(halves);
  if (numbers.empty()) return none;
  T best = numbers[0];
  // Only a strictly better number replaces the best, so the first of equal ones stays. Comparisons
  // with "not a number" are false: such a value never wins later in the list, but stays if it
  // comes first.
  for (T number : numbers)
    if (better(number, best)) best = number;
  return best;
}

int64_t WrappingSum(const Numbers& halves) {
  // The sum is unsigned because signed overflow is undefined. Past the largest number it wraps
  // round to the most negative one.
  uint64_t sum = 0;
  for (int64_t number : Pairs<int64_t>(halves)) sum += static_cast<uint64_t>(number);
  return static_cast<int64_t>(sum);
}

void AddElementaryFunctions() {
  Of1("_f64_ArcCos", [](double x) { return std::acos(x); });
  Of1("_f64_ArcSin", [](double x) { return std::asin(x); });
  Of1("_f64_ArcCosh", [](double x) { return std::acosh(x); });
  Of1("_f64_ArcSinh", [](double x) { return std::asinh(x); });
  Of1("_f64_ArcTanh", [](double x) { return std::atanh(x); });
  Of1("_f64_Cosh", [](double x) { return std::cosh(x); });
  Of1("_f64_Sinh", [](double x) { return std::sinh(x); });
  Of1("_f64_Tanh", [](double x) { return std::tanh(x); });
  Of1("_f64_Sin", [](double x) { return std::sin(x); });
  Of1("_f64_Cos", [](double x) { return std::cos(x); });
  Of1("_f64_Tan", [](double x) { return std::tan(x); });
  // There is no special case for 0: the floating-point division gives an infinity.
  Of1("_f64_Cotan", [](double x) { return 1 / std::tan(x); });
  // One cycle is a full turn, so 0.25 becomes half of pi.
  Of1("_f64_CycleToRad", [](double x) { return x * 2 * M_PI; });
  Of1("_f64_RadToCycle", [](double x) { return x / (2 * M_PI); });
  Of1("_f64_DegToRad", [](double x) { return x * M_PI / 180; });
  Of1("_f64_RadToDeg", [](double x) { return x * 180 / M_PI; });
  // A half turn has 200 of these units, where _f64_DegToRad counts 180.
  Of1("_f64_GradToRad", [](double x) { return x * M_PI / 200; });
  Of1("_f64_RadToGrad", [](double x) { return x * 200 / M_PI; });
  Of1("_f64_Exp", [](double x) { return std::exp(x); });
  // log1p keeps the digits of a tiny x that would be lost in adding 1 first.
  Of1("_f64_LnXP1", [](double x) { return std::log1p(x); });
  Of1("_f64_Log10", [](double x) { return std::log10(x); });
  Of1("_f64_Log2", [](double x) { return std::log2(x); });
  Of1("_f64_Sqrt", [](double x) { return std::sqrt(x); });
  Of1("_f64_Fabs", [](double x) { return std::fabs(x); });
  Of1("_f64__chgsign", [](double x) { return -x; });
  Of1("_f64__logb", [](double x) { return std::logb(x); });
  Of2("_f64_ArcTan2", [](double y, double x) { return std::atan2(y, x); });
  Of2("_f64_Hypot", [](double x, double y) { return std::hypot(x, y); });
  // The base comes first: 2 and 8 give 3, up to rounding.
  Of2("_f64_LogN", [](double base, double x) { return std::log(x) / std::log(base); });
  Of2("_f64_Power", [](double base, double exponent) { return std::pow(base, exponent); });
  Of2("_f64_RandG", [](double mean, double deviation) { return RandomNormal(mean, deviation); });
  Of2("_f64__copysign", [](double x, double y) { return std::copysign(x, y); });
  Of2("_f64__nextafter", [](double x, double y) { return std::nextafter(x, y); });
  OfBoth("_f64_IntPower", [](double x, Int n) { return std::pow(x, n); });
  // Both names do the same, x times 2 to the power n: 3 and 4 give 48.
  for (const char* name : {"_f64_Ldexp", "_f64__scalb"}) OfBoth(name, [](double x, Int n) { return std::ldexp(x, n); });
  Script("_f64_IntPower10",
         [](Int n, Int& low, Int& high) { PutComputed([&] { return std::pow(10.0, n); }, low, high); });
  Script("_f64_Frexp", [](Int low, Int high, Int& toLow, Int& toHigh, Int& exponent) {
    // The exponent goes straight into the script's variable. The other part is at least 0.5 and
    // below 1 in size unless the number is 0: 8 is split into 0.5 and 4.
    Put(std::frexp(Real(low, high), &exponent), toLow, toHigh);
  });
  Script("_f64_SinCos", [](Int low, Int high, Int& sineLow, Int& sineHigh, Int& cosineLow, Int& cosineHigh) {
    PutComputed([&] { return std::sin(Real(low, high)); }, sineLow, sineHigh);
    PutComputed([&] { return std::cos(Real(low, high)); }, cosineLow, cosineHigh);
  });
  // Converting a double that int64_t can't hold is undefined, so those give 0, as do infinities
  // and "not a number", for which the comparison is false. Of the rest the low 32 bits are kept:
  // 4294967297 gives 1.
  const auto toInteger = [](double x) { return std::fabs(x) < 0x1p63 ? static_cast<Int>(static_cast<int64_t>(x)) : 0; };
  // The two lambdas below capture nothing and build this one again from its type, which is only
  // right while it holds no state.
  static_assert(std::is_empty_v<decltype(toInteger)>);
  Script("_f64_Ceil", [](Int low, Int high) { return decltype(toInteger){}(std::ceil(Real(low, high))); });
  Script("_f64_Floor", [](Int low, Int high) { return decltype(toInteger){}(std::floor(Real(low, high))); });
  Script("_f64__finite", [](Int low, Int high) { return std::isfinite(Real(low, high)); });
  Script("_f64__isnan", [](Int low, Int high) { return std::isnan(Real(low, high)); });
  Script("_f64__fpclass", [](Int low, Int high) { return ClassOfNumber(Real(low, high)); });
}

void AddLists() {
  OfList("_f64_Sum", [](const auto& numbers) { return Sum(numbers); });
  OfList("_f64_SumOfSquares", [](const auto& numbers) { return SumOfSquares(numbers); });
  OfList("_f64_Mean", [](const auto& numbers) { return Mean(numbers); });
  OfList("_f64_Norm", [](const auto& numbers) { return std::sqrt(SumOfSquares(numbers)); });
  // Moment is handed out as it is here, while _f64_MomentSkewKurtosis divides it by the count.
  OfList("_f64_TotalVariance", [](const auto& numbers) { return Moment(numbers, 2); });
  OfList("_f64_Variance", [](const auto& numbers) { return SampleVariance(numbers); });
  OfList("_f64_PopnVariance", [](const auto& numbers) { return PopulationVariance(numbers); });
  OfList("_f64_StdDev", [](const auto& numbers) { return std::sqrt(SampleVariance(numbers)); });
  OfList("_f64_PopnStdDev", [](const auto& numbers) { return std::sqrt(PopulationVariance(numbers)); });
  Script("_f64_MeanAndStdDev", [](const Numbers& halves, Int& meanLow, Int& meanHigh, Int& low, Int& high) {
    // The pairs are decoded once and serve both results.
    const auto numbers = Pairs<double>(halves);
    PutComputed([&] { return Mean(numbers); }, meanLow, meanHigh);
    PutComputed([&] { return std::sqrt(SampleVariance(numbers)); }, low, high);
  });
  Script("_f64_SumsAndSquares", [](const Numbers& halves, Int& sumLow, Int& sumHigh, Int& low, Int& high) {
    const auto numbers = Pairs<double>(halves);
    PutComputed([&] { return Sum(numbers); }, sumLow, sumHigh);
    PutComputed([&] { return SumOfSquares(numbers); }, low, high);
  });
  Script("_f64_MomentSkewKurtosis",
         [](const Numbers& halves, Int& low1, Int& high1, Int& low2, Int& high2, Int& low3, Int& high3, Int& low4,
            Int& high4, Int& skewLow, Int& skewHigh, Int& kurtosisLow, Int& kurtosisHigh) {
           const auto numbers = Pairs<double>(halves);
           // Dividing by the count turns each of these into a mean, and the skew and the kurtosis
           // are built from those.
           const auto moment = [&](int power) { return Moment(numbers, power) / static_cast<double>(numbers.size()); };
           PutComputed([&] { return Mean(numbers); }, low1, high1);
           PutComputed([&] { return moment(2); }, low2, high2);
           PutComputed([&] { return moment(3); }, low3, high3);
           PutComputed([&] { return moment(4); }, low4, high4);
           // The power 1.5 brings the second moment to the same degree as the third, so the skew
           // doesn't depend on the unit of the numbers.
           PutComputed([&] { return moment(3) / std::pow(moment(2), 1.5); }, skewLow, skewHigh);
           // The 3 of a normal distribution isn't subtracted: a second moment of 2 and a fourth of
           // 12 give 3.
           PutComputed([&] { return moment(4) / (moment(2) * moment(2)); }, kurtosisLow, kurtosisHigh);
         });
  Script("_f64_Poly", [](Int low, Int high, const Numbers& halves, Int& toLow, Int& toHigh) {
    PutComputed([&] { return Polynomial(Real(low, high), Pairs<double>(halves)); }, toLow, toHigh);
  });
  Script("_f64_MaxValue",
         [](const Numbers& halves, Int& low, Int& high) { Put(Best(halves, DBL_MIN, std::greater()), low, high); });
  Script("_f64_MinValue",
         [](const Numbers& halves, Int& low, Int& high) { Put(Best(halves, DBL_MAX, std::less()), low, high); });
  // The typed zero makes Best read the pairs as integers, and it is the answer for an empty list.
  Script("_i64_MaxIntValue",
         [](const Numbers& halves, Int& low, Int& high) { Put(Best(halves, int64_t{0}, std::greater()), low, high); });
  Script("_i64_MinIntValue",
         [](const Numbers& halves, Int& low, Int& high) { Put(Best(halves, int64_t{0}, std::less()), low, high); });
  Script("_i64_SumInt", [](const Numbers& halves, Int& low, Int& high) { Put(WrappingSum(halves), low, high); });
}

std::string ToHex(Int low, Int high, Int digits) {
  char text[20];
  // The bits are written unsigned, so -1 becomes sixteen times F. With the closing zero that is 17
  // bytes, and the buffer holds 20.
  std::snprintf(text, sizeof(text), "%llX", static_cast<unsigned long long>(Whole(low, high)));
  std::string hex = text;
  const size_t least = std::clamp(digits, 0, 255);
  // Zeros fill up to the wanted width, at most 255, and longer numbers aren't cut: 255 with 4
  // digits is 00FF.
  if (hex.size() < least) hex.insert(0, least - hex.size(), '0');
  return hex;
}

void AddNumberTexts() {
  Script("_i64_IntToStr", [](Int low, Int high) { return std::to_string(Whole(low, high)); });
  Script<ToHex>("_i64_IntToHex");
  Script("_i64_StrToInt", [](Text text, Int& low, Int& high) {
    // `low` and `high` are written only when the text is a number; otherwise the script's
    // variables keep what they held.
    if (const auto number = TextToInteger(text)) return Put(*number, low, high);
    TellFailure("'" + std::string(text) + FromUnicode(u"' は整数値ではありません。"));
  });
  Script("_i64_StrToIntDef", [](Text text, Int lowDefault, Int highDefault, Int& low, Int& high) {
    // The default is joined from its halves first, so both outcomes take the same way out through
    // Put.
    Put(TextToInteger(text).value_or(Whole(lowDefault, highDefault)), low, high);
  });
  Script("_f64_StrToFloat", [](Layer& layer, Text text, Int& low, Int& high) {
    if (const auto number = TextToFloat(text)) return Put(*number, low, high);
    TellFailure("'" + std::string(text) + FromUnicode(u"' は浮動小数点値ではありません。"));
    // A failure leaves `low` and `high` alone and sets a float 0 as the result of the call itself.
    binding::SetResult(layer, 0.0f);
  });
  Script("_f64_FloatToStr", [](Int low, Int high) { return FloatToText(Real(low, high)); });
  Script("_f64_FloatToStrF", [](Int low, Int high, Int format, Int precision, Int digits) {
    return FloatToText(Real(low, high), static_cast<uint8_t>(format), precision, digits);
  });
}

// The two integers are the bits of a date value. One that is out of range, or "not a number",
// throws in FromDateValue before anything is formatted.
std::string Write(Text format, Int low, Int high) {
  return FormatDateTime(format, FromDateValue(Real(low, high)));
}

void AddDates() {
  // Cutting off the fraction leaves the day count, which is today at 0:00.
  Script("_f64_GetCurrentDate",
         [](Int& low, Int& high) { Put(std::trunc(ToDateValue(QDateTime::currentDateTime())), low, high); });
  Script("_f64_GetCurrentTime", [](Int& low, Int& high) {
    // The clock is read once, so the whole days taken off belong to the same moment. What is left
    // is the part of the day: 0.75 at 18:00.
    const double now = ToDateValue(QDateTime::currentDateTime());
    Put(now - std::trunc(now), low, high);
  });
  Script("_f64_GetCurrentDateTime",
         [](Int& low, Int& high) { Put(ToDateValue(QDateTime::currentDateTime()), low, high); });
  Script("_f64_GetDateString", [](Int low, Int high) { return Write("ddddd", low, high); });
  Script("_f64_GetTimeString", [](Int low, Int high) { return Write("tt", low, high); });
  Script("_f64_GetDateTimeString", [](Int low, Int high) { return Write("c", low, high); });
  Script("_f64_GetDateTimeFormatString", [](Int low, Int high, Text format) { return Write(format, low, high); });
  Script("_f64_GetDayOfWeek", [](Int low, Int high) { return DayOfWeek(FromDateValue(Real(low, high)).date()); });
  Script("_f64_DecodeDate", [](Int low, Int high, Int& year, Int& month, Int& day) {
    // FromDateValue rounds to milliseconds, so a value a hair before midnight already gives the
    // next day. _f64_DecodeTime goes the same way and says 0:00 for it, so the two agree.
    const QDate date = FromDateValue(Real(low, high)).date();
    year = date.year();
    month = date.month();
    day = date.day();
  });
  Script("_f64_DecodeTime", [](Int low, Int high, Int& hour, Int& minute, Int& second, Int& millisecond) {
    const QTime time = FromDateValue(Real(low, high)).time();
    hour = time.hour();
    minute = time.minute();
    second = time.second();
    millisecond = time.msec();
  });
  // Years outside 1980 to 2099 give 0, and odd seconds are rounded down to even ones.
  Script("_f64_DateTimeToFileDate", [](Int low, Int high) { return ToFileDate(FromDateValue(Real(low, high))); });
  Script("_f64_FileDateToDateTime",
         [](Int fileDate, Int& low, Int& high) { Put(ToDateValue(FromFileDate(fileDate)), low, high); });
}

}  // namespace

// AddLists and AddNumberTexts are the ones of the unnamed namespace above, so they don't clash
// with functions of the same names elsewhere.
void AddWideNumbers() {
  AddElementaryFunctions();
  AddLists();
  AddNumberTexts();
  AddDates();
}

}  // namespace vexlor
