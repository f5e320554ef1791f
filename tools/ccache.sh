#!/bin/sh
# Compiles through ccache: ccache.sh COMPILER ARGUMENTS
# Only paths that are the same in every folder let ccache find what another one has compiled.
for argument; do
    shift
    set -- "$@" "${argument#"$PWD/"}"
done
output=${*#*" -o "}
output=${output%% *}
case " $* " in
*" -emit-pch "*)
    # clang's precompiled header names its folder inside, so each folder makes its own. ccache knows it by this checksum
    # of all the headers in it.
    "$@" || exit
    sed 's/^[^ ]*://; s/\\$//' "$output.d" | xargs cat | sha256sum >"$output.sum"
    exit
    ;;
*" c++-header "*)
    # GCC would read the old precompiled header first, and ccache then find none that another folder has made.
    rm -f "$output"
    ;;
esac
exec ccache "$@"
