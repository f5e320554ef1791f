#!/bin/sh
# Compiles through ccache: ccache.sh COMPILER ARGUMENTS
case " $* " in
*" c++-header "*)
    # GCC would read the old precompiled header first, and ccache then find none that another folder has made.
    output=${*#*" -o "}
    rm -f "${output%% *}"
    ;;
esac
exec ccache "$@"
