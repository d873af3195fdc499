"""Files taken as they are: free fonts under the names that the game asks for, and the folders below content/files."""

from pathlib import Path

from store import CONTENT, SourceError

FONT_FOLDER = Path("/usr/share/fonts/truetype/averia-gwf")
FONTS = {
    "fonts/ozhandicraft win95bt.ttf": "AveriaSerifGWF-Bold.ttf",     # titles
    "fonts/officinaserifblackitc.ttf": "AveriaSansGWF-Bold.ttf",     # everything else
    # These serve only to compare faces.
    "fonts/GROTIC_1.TTF": "AveriaSansGWF-Light.ttf",
    "fonts/OfficinaSansBlackC.ttf": "AveriaSansGWF-BoldItalic.ttf",
    "fonts/OfficinaSansMediumC.ttf": "AveriaSansGWF-Regular.ttf",
    "fonts/OfficinaSerifBookC.ttf": "AveriaSerifGWF-Regular.ttf",
}


def copy(name, source):
    return {name: Path(source).read_bytes()}


def add_jobs(store):
    for name, font in FONTS.items():
        source = FONT_FOLDER / font
        if not source.exists():
            raise SourceError("tools/packages.txt", 0, f"{source} is missing: run tools/setup.sh")
        store.add(name, copy, name, source, sources=[source])
    for folder, target in ((CONTENT / "files", ""), (CONTENT / "config", "config/")):
        for source in sorted(folder.rglob("*")):
            if source.is_file():
                name = target + source.relative_to(folder).as_posix()
                store.add(name, copy, name, source, sources=[source])
