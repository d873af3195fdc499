#!/usr/bin/python3
"""Makes the game's files out of the sources in content/. Usage: build.py OUTPUT_FOLDER

Only what changed is made again. A mistake in a source is reported as file:line and ends the run."""

import sys

import files
import lib
import particles
import pictures
import sounds
import texts
import windows
from store import CACHE, SourceError, Store, locked

ROOMS = (files, texts, sounds, particles, pictures, windows, lib)


def main(out):
    with locked(out + ".lock"):
        store = Store(out, CACHE)
        for room in ROOMS:
            room.add_jobs(store)
        written = store.finish()
    if written:
        print(f"content: {written} files written")


if __name__ == "__main__":
    if len(sys.argv) != 2 or sys.argv[1].startswith("-"):
        sys.exit(__doc__)
    try:
        main(sys.argv[1].rstrip("/"))
    except SourceError as error:
        sys.exit(str(error))
