#!/usr/bin/env bash
# Runs the compiler through a cache that serves every checkout of the tree.

# A precompiled header names its checkout, so each makes its own. The cache knows it by what it was made from.
case "$*" in *-emit-pch*)
    "${@//"$PWD/"/}" || exit # with relative paths: ninja can't read "R&D" in the list of what it was made from
    for word; do
        [ "$before" = -o ] && made=$word
        before=$word
    done
    { "$1" --version; cat "${made%.pch}"; sed 's/[ \\]/\n/g' "$made.d" | grep '^/usr' | xargs cat; } | md5sum >"$made.sum"
    exit
esac

# CMake names the header's source too, by a path that the cache takes as it stands. The compiler doesn't need it.
words=("$@")
for i in "${!words[@]}"; do
    [[ ${words[i]:-} != */cmake_pch.hxx ]] || unset "words[$i]" "words[$((i - 1))]" "words[$((i - 2))]" "words[$((i - 3))]"
done

export CCACHE_BASEDIR="${0%/tools/cached.sh}" CCACHE_NOHASHDIR=1 CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1 CCACHE_MAXSIZE=12G
export CCACHE_INODECACHE=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime
# Paths with a blank are cached as they are, not relative. Another checkout that took them would miss its own changes.
[[ $PWD != *\ * ]] || export CCACHE_NAMESPACE=$PWD
exec ccache "${words[@]}"
