# Read by ./run. Without arguments Morvel gets the stand-in for a CAD program, with the sample street in it.
build release morvel
[ -n "$picture" ] || build release pointra fieldor  # its menu starts them
if [ ${#arguments[@]} -eq 0 ]; then
    build release standin
    export HOSTLINK=  # or it would draw into the CAD program that the user has open in Windows
    if [ -n "$picture" ]; then
        TMPDIR=$(mktemp -d)  # or it would draw into a stand-in that the user has open
        export TMPDIR
        trap 'kill "$host" || true; wait "$host" || true; rm -r "$TMPDIR"' EXIT
    fi
    exec 3< <(exec "$bin/standin")
    host=$!
    arguments=(/cad:12)
    if read -r _ <&3; then  # "ready". One that runs already keeps the drawing that it has
        arguments+=("$PWD/APPS/Morvel/sample/Olszynek.gml")
        # It holds what was drawn, so only the user may end it.
        [ -n "$picture" ] || trap '! kill -0 "$host" 2>/dev/null || echo "Close the stand-in too."; wait "$host"' EXIT
    fi
fi
