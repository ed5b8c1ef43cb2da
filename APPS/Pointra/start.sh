# Read by ./run.
build release pointra
if [ ${#arguments[@]} -eq 0 ]; then
    [ -f "$samples/Olszynek.txt" ] || cp APPS/Pointra/sample/Olszynek.txt "$samples"
    arguments=("$samples/Olszynek.txt")
fi
