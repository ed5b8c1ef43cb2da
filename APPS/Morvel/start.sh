# Read by ./run. Without arguments Morvel gets the stand-in for a CAD program, with the sample street in it.
build release morvel
[ -n "$picture" ] || build release pointra fieldor  # its menu starts them
if [ ${#arguments[@]} -eq 0 ]; then
    build release standin
    exec 3< <(exec "$bin/standin")
    host=$!
    [ -z "$picture" ] || trap 'kill "$host"' EXIT  # on a screen it stays, with what was drawn
    read -r _ <&3 || true  # "ready", or nothing when one runs already
    arguments=(/cad:12 "$PWD/APPS/Morvel/sample/Olszynek.gml")
fi
