#pragma once

#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <numeric>
#include <type_traits>

// What the functions on 32-bit and on 64-bit numbers have in common.
namespace vexlor {

// Scripts may choose which floating-point errors end them. The processor itself never traps: the rest of the program
// relies on that.
void BeginComputing();
void EndComputing();  // raises what a script hasn't masked

template <class Result, class Work>
Result Compute(Work work) {
  BeginComputing();
  const volatile Result result = static_cast<Result>(work());
  EndComputing();
  return result;
}

// Of a list of floats or doubles.
double Sum(const auto& numbers) {
  return std::accumulate(numbers.begin(), numbers.end(), 0.0);
}

double SumOfSquares(const auto& numbers) {
  return std::accumulate(numbers.begin(), numbers.end(), 0.0, [](double sum, double x) { return sum + x * x; });
}

double Mean(const auto& numbers) {
  return Sum(numbers) / static_cast<double>(numbers.size());
}

// The sum of the differences from the mean, each raised to the power.
double Moment(const auto& numbers, int power) {
  const double mean = Mean(numbers);
  if (numbers.empty()) return mean;  // not a number
  return std::accumulate(numbers.begin(), numbers.end(), 0.0,
                         [&](double sum, double x) { return sum + std::pow(x - mean, power); });
}

double SampleVariance(const auto& numbers) {
  return Moment(numbers, 2) / (static_cast<double>(numbers.size()) - 1);
}

double PopulationVariance(const auto& numbers) {
  return Moment(numbers, 2) / static_cast<double>(numbers.size());
}

// c0 + c1 x + c2 x^2 ...
double Polynomial(double x, const auto& coefficients) {
  double sum = 0;
  for (size_t i = coefficients.size(); i-- > 0;) sum = sum * x + coefficients[i];
  return sum;
}

double RandomNormal(double mean, double deviation);

// One bit for each class of floating-point numbers.
template <class T>
int32_t ClassOfNumber(T x) {
  using Bits = std::conditional_t<sizeof(T) == 4, uint32_t, uint64_t>;
  const bool minus = std::signbit(x);
  switch (std::fpclassify(x)) {
    case FP_NAN:
      return std::bit_cast<Bits>(x) >> (std::numeric_limits<T>::digits - 2) & 1 ? 0x0002 : 0x0001;
    case FP_INFINITE:
      return minus ? 0x0004 : 0x0200;
    case FP_ZERO:
      return minus ? 0x0020 : 0x0040;
    case FP_SUBNORMAL:
      return minus ? 0x0010 : 0x0080;
  }
  return minus ? 0x0008 : 0x0100;
}

}  // namespace vexlor
