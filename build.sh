# Sourced by ./run and ./test with their lists of Debian packages: installs those that are missing and builds into build/.
cd "$(dirname "${BASH_SOURCE[0]}")"

# CMake takes these for its own, and its errors don't say so.
if [[ $PWD == *[][\#\;\"\\*?\|\<\>]* ]]; then
  echo "Can't build in $PWD: no folder on the way may have one of [ ] # ; \" \\ * ? | < > in its name." >&2
  exit 1
fi

missing=$(comm -23 <(sort "$@") <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u))
if [ -n "$missing" ]; then
  sudo=
  [ "$(id -u)" = 0 ] || sudo=sudo
  echo "Installing" $missing >&2
  $sudo apt-get update -q >&2
  $sudo env DEBIAN_FRONTEND=noninteractive apt-get install -q -y --no-install-recommends $missing >&2
fi

# Packages keep the old times of their files, by which Ninja doesn't see that they were updated. This names what the build
# has read and was updated or removed since.
updated() {
  { command -v clang++; ninja -C build -t deps | awk '$1 ~ "^/usr/(include|lib)/" && !seen[$1]++ { print $1 }'; } |
    tr '\n' '\0' | find -files0-from - -cnewer build/begun 2>&1 || true
}

# What was built before that, or before the folder was moved or copied, leads to its old place. The programs stay until new
# ones are linked, since somebody may be working with them.
built_in=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' build/CMakeCache.txt 2> /dev/null || true)
if ! [ -f build/build.ninja ] || ! [ "$built_in" -ef . ] || [ -n "$(updated)" ]; then
  mkdir -p build
  rm -f build/build.ninja
  touch build/begun
  find build -type d \( -name CMakeFiles -o -name '*_autogen' \) -prune -exec rm -r {} +
  cmake --preset release --fresh >&2
fi
