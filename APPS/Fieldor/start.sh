# Read by ./run.
build release fieldor
if [ ${#arguments[@]} -eq 0 ]; then
    [ -d "$samples/Olszynek" ] ||
        QT_QPA_PLATFORM=offscreen "$bin/fieldor" --sample APPS/Fieldor/sample/Olszynek.txt "$samples/Olszynek"
    arguments=("$samples/Olszynek/Tachyra.dsc")
    [ -n "$picture" ] || arguments=(--tasks "${arguments[@]}")
fi
