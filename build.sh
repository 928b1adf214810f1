# Sourced by ./run and ./test: installs the Debian packages that are missing and builds into build/.
cd "$(dirname "${BASH_SOURCE[0]}")"

# CMake takes these for its own, and its errors don't say so.
if [[ $PWD == *[][\#\;\"\\*?]* ]]; then
  echo "Can't build in $PWD: no folder on the way may have one of [ ] # ; \" \\ * ? in its name." >&2
  exit 1
fi

missing=$(comm -23 <(sort packages) <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
if [ -n "$missing" ]; then
  sudo=
  [ "$(id -u)" = 0 ] || sudo=sudo
  echo "Installing" $missing >&2
  $sudo apt-get update -q >&2
  $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing >&2
fi

# What was built before the folder was moved or copied leads to its old place.
built_in=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' build/CMakeCache.txt 2> /dev/null || true)
[ -f build/build.ninja ] && [ "$built_in" -ef . ] || cmake --preset release --fresh >&2

# Clang refuses a precompiled header when a system header in it has changed, which updates of packages do.
versions=$(dpkg-query -W '*-dev' 'clang*' 'libclang*')
if [ "$versions" != "$(cat build/versions 2> /dev/null)" ]; then
  find build -name '*.pch' -delete
  echo "$versions" > build/versions
fi
