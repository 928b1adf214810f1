// Numbers: elementary functions, statistics, chance, and the state of the floating-point unit as scripts see it.

#include <cfenv>
#include <cfloat>
#include <ctime>
#include <random>

#include "host_functions/binding.h"
#include "host_functions/computing.h"
#include "host_functions/families.h"
#include "platform/text.h"

#ifdef __clang__
#pragma clang diagnostic ignored "-Wignored-pragmas"  // Clang 14 doesn't know the next one on ARM
#pragma STDC FENV_ACCESS ON
#endif

namespace vexlor {

namespace {

// The same bits serve two purposes: in control a set bit silences an error, in status it records
// that one has happened.
enum : int32_t { fpInvalid = 1, fpZeroDivide = 4, fpOverflow = 8, fpUnderflow = 0x10, fpInexact = 0x20 };
// Of the bits above it contains 0x20 and 0x10, so inexact results and underflow pass quietly,
// while invalid operations, division by zero and overflow throw.
constexpr int32_t defaultControl = 0x1332;
int32_t control = defaultControl;
// Collects the flags of all computations until _clear87 or _fpreset sets it to 0.
int32_t status = 0;

}  // namespace

void BeginComputing() {
  // Without this, flags left by earlier arithmetic would be charged to the computation that
  // follows.
  std::feclearexcept(FE_ALL_EXCEPT);
}

void EndComputing() {
  const int raised = std::fetestexcept(FE_ALL_EXCEPT);
  // The platform's own flag values may differ from one processor to another, so they are
  // translated into the fixed bits that scripts see.
  const int32_t flags = (raised & FE_INVALID ? fpInvalid : 0) | (raised & FE_DIVBYZERO ? fpZeroDivide : 0) |
                        (raised & FE_OVERFLOW ? fpOverflow : 0) | (raised & FE_UNDERFLOW ? fpUnderflow : 0) |
                        (raised & FE_INEXACT ? fpInexact : 0);
  // Recorded before an exception can leave the function, so a script that goes on after the error
  // still finds it in _status87.
  status |= flags;
  // Example: a division by zero that is also inexact gives flags 0x24; without the bits of 0x1332
  // that leaves 4, so the second error is thrown. If several remain, the first in this order wins.
  // Inexact results never throw, even when their bit is cleared in control.
  const int32_t errors = flags & ~control;
  if (errors & fpInvalid) throw Exception(FromUnicode(u"浮動小数点演算が無効です。"));
  if (errors & fpZeroDivide) throw Exception(FromUnicode(u"浮動小数点数を 0 で除算しようとしている。"));
  if (errors & fpOverflow) throw Exception(FromUnicode(u"浮動小数点演算がオーバーフローしました。"));
  if (errors & fpUnderflow) throw Exception(FromUnicode(u"浮動小数点演算がアンダーフローしました。"));
}

double RandomNormal(double mean, double deviation) {
  // Both statics keep their state between calls. The generator starts from its default seed and
  // shares nothing with randomState.
  static std::mt19937 generator;
  static std::normal_distribution<double> distribution;
  return mean + deviation * distribution(generator);
}

namespace {

// Only the type of the lambda is used, and a new object is made in each call, so it must not
// capture anything. The work is done in double and the result returned as float.
template <class Function>
void Real(const char* name, Function) {
  Script(name, [](float x) { return Compute<float>([&] { return Function{}(double{x}); }); });
}

// The arguments reach the function in the order in which the script gives them, which matters for
// ArcTan2 and LogN.
template <class Function>
void Real2(const char* name, Function) {
  Script(name, [](float x, float y) { return Compute<float>([&] { return Function{}(double{x}, double{y}); }); });
}

// Of the numbers of an array.
template <class Function>
void Statistic(const char* name, Function) {
  Script(name, [](const Floats& numbers) { return Compute<float>([&] { return Function{}(numbers); }); });
}

// Every start of the program gives the same sequence until a script calls Randomize.
uint64_t randomState = 1;

int32_t Random(int32_t range) {
  // Avoids a remainder by zero, and leaves the sequence where it was.
  if (range == 0) return 0;
  // Wraps around at 64 bits on purpose, which is well defined for an unsigned type.
  randomState = randomState * 0x15A00004E35 + 1;
  // Takes 31 bits from the upper half, so the number is never negative, not even for a negative
  // range. Example: from state 1 the next state is 0x15A00004E36, its upper half is 0x15A or 346,
  // and Random(100) gives 46.
  return static_cast<int32_t>(static_cast<int64_t>(randomState >> 32 & 0x7FFFFFFF) % range);
}

int32_t SumInt(const Numbers& numbers) {
  int64_t sum = 0;
  for (int32_t number : numbers) {
    sum += number;
    // Checked after each addition, so 2147483647, 1, -1 throws at the second number although the
    // whole sum would fit. An empty array gives 0.
    if (sum != static_cast<int32_t>(sum)) throw Exception(FromUnicode(u"整数演算がオーバーフローしました。"));
  }
  return static_cast<int32_t>(sum);
}

// The start value is also the result for an empty array. A NaN is passed over, because comparisons
// with it are false.
template <class T>
T Largest(const std::vector<T>& numbers, T largest) {
  for (T number : numbers) largest = number > largest ? number : largest;
  return largest;
}

template <class T>
T Smallest(const std::vector<T>& numbers, T smallest) {
  for (T number : numbers) smallest = number < smallest ? number : smallest;
  return smallest;
}

// Goes through the interpreter's value type instead of a plain cast. Ceil and Floor have already
// removed the fraction when they call it.
int32_t ToInteger(float x) {
  return SessionInterpreter::INTTYPEDATA::OfFloat(x).ToInteger().Integer;
}

void AddElementaryFunctions() {
  Real("ArcCos", [](double x) { return std::acos(x); });
  Real("ArcSin", [](double x) { return std::asin(x); });
  Real("ArcCosh", [](double x) { return std::acosh(x); });
  Real("ArcSinh", [](double x) { return std::asinh(x); });
  Real("ArcTanh", [](double x) { return std::atanh(x); });
  Real2("ArcTan2", [](double y, double x) { return std::atan2(y, x); });
  Real("Cos", [](double x) { return std::cos(x); });
  Real("Sin", [](double x) { return std::sin(x); });
  Real("Tan", [](double x) { return std::tan(x); });
  // At 0 the tangent is 0 as well, so this raises the flag for division by zero.
  Real("Cotan", [](double x) { return 1 / std::tan(x); });
  Real("Cosh", [](double x) { return std::cosh(x); });
  Real("Sinh", [](double x) { return std::sinh(x); });
  Real("Tanh", [](double x) { return std::tanh(x); });
  Real("Exp", [](double x) { return std::exp(x); });
  Real("Fabs", [](double x) { return std::fabs(x); });
  Real("Sqrt", [](double x) { return std::sqrt(x); });
  Real2("Hypot", [](double x, double y) { return std::hypot(x, y); });
  Real2("Power", [](double base, double exponent) { return std::pow(base, exponent); });
  Real("LnXP1", [](double x) { return std::log1p(x); });
  Real("Log10", [](double x) { return std::log10(x); });
  Real("Log2", [](double x) { return std::log2(x); });
  // The base comes first: LogN(2, 8) is 3. A base of 1 has the logarithm 0 and leads to a division
  // by zero.
  Real2("LogN", [](double base, double x) { return std::log(x) / std::log(base); });
  Real("DegToRad", [](double x) { return x * M_PI / 180; });
  Real("RadToDeg", [](double x) { return x * 180 / M_PI; });
  // A half turn is 200 grads, as it is 180 degrees above and half a cycle below.
  Real("GradToRad", [](double x) { return x * M_PI / 200; });
  Real("RadToGrad", [](double x) { return x * 200 / M_PI; });
  Real("CycleToRad", [](double x) { return x * 2 * M_PI; });
  Real("RadToCycle", [](double x) { return x / (2 * M_PI); });
  Script("IntPower",
         [](float base, int32_t exponent) { return Compute<float>([&] { return std::pow(base, exponent); }); });
  Script("IntPower10", [](int32_t exponent) { return Compute<float>([&] { return std::pow(10.0, exponent); }); });
  Script("Ldexp",
         [](float x, int32_t exponent) { return Compute<float>([&] { return std::ldexp(double{x}, exponent); }); });
  // For 8 this gives the mantissa 0.5 and the exponent 4, as 0.5 * 16 is 8. Zero gives 0 for both.
  Script("Frexp", [](float x, float& mantissa, int32_t& exponent) { mantissa = std::frexp(x, &exponent); });
  Script("SinCos", [](float angle, float& sine, float& cosine) {
    sine = Compute<float>([&] { return std::sin(double{angle}); });
    cosine = Compute<float>([&] { return std::cos(double{angle}); });
  });
  // Ceil goes up and Floor down for negative numbers too: -1.5 becomes -1 here and -2 below.
  Script("Ceil", [](float x) { return ToInteger(std::ceil(x)); });
  Script("Floor", [](float x) { return ToInteger(std::floor(x)); });
  Script("Poly", [](float x, const Floats& coefficients) {
    return Compute<float>([&] { return Polynomial(x, coefficients); });
  });
}

void AddStatistics() {
  Statistic("Sum", [](const Floats& numbers) { return Sum(numbers); });
  Statistic("SumOfSquares", [](const Floats& numbers) { return SumOfSquares(numbers); });
  Statistic("Mean", [](const Floats& numbers) { return Mean(numbers); });
  Statistic("Variance", [](const Floats& numbers) { return SampleVariance(numbers); });
  Statistic("StdDev", [](const Floats& numbers) { return std::sqrt(SampleVariance(numbers)); });
  Statistic("PopnVariance", [](const Floats& numbers) { return PopulationVariance(numbers); });
  Statistic("PopnStdDev", [](const Floats& numbers) { return std::sqrt(PopulationVariance(numbers)); });
  // The undivided second moment; MomentSkewKurtosis divides the same value by the count to get m2.
  Statistic("TotalVariance", [](const Floats& numbers) { return Moment(numbers, 2); });
  // The length of the array taken as a vector: 3 and 4 give 5.
  Statistic("Norm", [](const Floats& numbers) { return std::sqrt(SumOfSquares(numbers)); });
  Script("SumsAndSquares", [](const Floats& numbers, float& sum, float& squares) {
    sum = Compute<float>([&] { return Sum(numbers); });
    squares = Compute<float>([&] { return SumOfSquares(numbers); });
  });
  Script("MeanAndStdDev", [](const Floats& numbers, float& mean, float& deviation) {
    mean = Compute<float>([&] { return Mean(numbers); });
    deviation = Compute<float>([&] { return std::sqrt(SampleVariance(numbers)); });
  });
  Script("MomentSkewKurtosis",
         [](const Floats& numbers, float& m1, float& m2, float& m3, float& m4, float& skew, float& kurtosis) {
           const auto moment = [&](int power) { return Moment(numbers, power) / static_cast<double>(numbers.size()); };
           // This is the mean itself; the other three come from Moment, divided by the count.
           m1 = Compute<float>([&] { return Mean(numbers); });
           m2 = Compute<float>([&] { return moment(2); });
           m3 = Compute<float>([&] { return moment(3); });
           m4 = Compute<float>([&] { return moment(4); });
           // Calculated again from the double moments and not from m2 and m3, which are already
           // rounded to float. A second moment of 0 makes this a division by zero.
           skew = Compute<float>([&] { return moment(3) / std::pow(moment(2), 1.5); });
           // No 3 is subtracted, so this isn't the excess over a normal distribution.
           kurtosis = Compute<float>([&] { return moment(4) / (moment(2) * moment(2)); });
         });
  Script("SumInt", [](const Numbers& numbers) { return SumInt(numbers); });
  Script("MaxIntValue", [](const Numbers& numbers) { return Largest(numbers, INT32_MIN); });
  Script("MinIntValue", [](const Numbers& numbers) { return Smallest(numbers, INT32_MAX); });
  // Starts from -FLT_MAX and not FLT_MIN, which is the smallest positive normal number and would
  // hide negative ones.
  Script("MaxValue", [](const Floats& numbers) { return Largest(numbers, -FLT_MAX); });
  Script("MinValue", [](const Floats& numbers) { return Smallest(numbers, FLT_MAX); });
}

void AddFloatingPointUnit() {
  // Returns the flags collected so far and clears them in one step.
  Script("_clear87", [] { return std::exchange(status, 0); });
  Script("_status87", [] { return status; });
  // Only the bits in mask change, and the new value is returned. Example: with the default,
  // _control87(8, 8) gives 0x133A, after which an overflow no longer throws.
  Script("_control87", [](int32_t bits, int32_t mask) { return control = (control & ~mask) | (bits & mask); });
  Script("_default87", [] { return defaultControl; });
  Script("_fpreset", [] {
    control = defaultControl;
    status = 0;
  });
  Script("_chgsign", [](float x) { return -x; });
  Script("_copysign", [](float x, float y) { return std::copysign(x, y); });
  Script("_finite", [](float x) { return std::isfinite(x); });
  Script("_isnan", [](float x) { return std::isnan(x); });
  Script("_fpclass", [](float x) { return ClassOfNumber(x); });
  Real("_logb", [](double x) { return std::logb(x); });
  Script("_scalb",
         [](float x, int32_t exponent) { return Compute<float>([&] { return std::ldexp(double{x}, exponent); }); });
  Real2("_nextafter", [](double x, double y) { return std::nextafter(x, y); });
}

}  // namespace

void AddMathematics() {
  // The seed is calculated in 32 bits and changes once a second, so two calls within the same
  // second start the same sequence. It affects Random, not RandG.
  Script("Randomize", [] { randomState = static_cast<uint32_t>(std::time(nullptr)) * 22695477u + 1; });
  Script<Random>("Random");
  Real2("RandG", [](double mean, double deviation) { return RandomNormal(mean, deviation); });
  AddElementaryFunctions();
  AddStatistics();
  AddFloatingPointUnit();
}

}  // namespace vexlor
