"""Files taken as they are: free fonts under the names that the game asks for, and the folders below content/files."""

from pathlib import Path

from store import CONTENT, SourceError

FONT_FOLDER = Path("/usr/share/fonts/truetype")
FONTS = {
    "fonts/ozhandicraft win95bt.ttf": "averia-gwf/AveriaSerifGWF-Bold.ttf",     # titles
    "fonts/officinaserifblackitc.ttf": "averia-gwf/AveriaSansGWF-Bold.ttf",     # everything else
    "fonts/fallback.ttf": "dejavu/DejaVuSansCondensed-Bold.ttf",     # the letters that those lack
    "fonts/emoji.ttf": "ancient-scripts/Symbola_hint.ttf",
    # These serve only to compare faces.
    "fonts/GROTIC_1.TTF": "averia-gwf/AveriaSansGWF-Light.ttf",
    "fonts/OfficinaSansBlackC.ttf": "averia-gwf/AveriaSansGWF-BoldItalic.ttf",
    "fonts/OfficinaSansMediumC.ttf": "averia-gwf/AveriaSansGWF-Regular.ttf",
    "fonts/OfficinaSerifBookC.ttf": "averia-gwf/AveriaSerifGWF-Regular.ttf",
    # Their licences ask to go along with them.
    "fonts/averia-sans-licence.txt": "/usr/share/doc/fonts-averia-sans-gwf/copyright",
    "fonts/averia-serif-licence.txt": "/usr/share/doc/fonts-averia-serif-gwf/copyright",
    "fonts/dejavu-licence.txt": "/usr/share/doc/fonts-dejavu-extra/copyright",
    "fonts/emoji-licence.txt": "/usr/share/doc/fonts-symbola/copyright",
}


def copy(name, source):
    return {name: Path(source).read_bytes()}


def scramble(name, *sources):
    """One after the other, as LuaManager reads it."""
    return {name: bytes(byte ^ 0x5A for source in sources for byte in Path(source).read_bytes())}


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
    common = CONTENT / "scripts" / "common.lua"
    for source in sorted(set(common.parent.glob("*.lua")) - {common}):
        name = f"ds/{source.stem}.ds"
        store.add(name, scramble, name, common, source, sources=[common, source])
