"""Makes the layouts and model windows of content/ui, one job for each file."""

import dialogs
import layouts
import models
import pictures
import texts
from rsa import Model
from sources import Library
from store import CONTENT


def read_library(paths=None):
    frames = {picture.name: picture.size for group in pictures.all_groups().values() for picture in group}
    return Library(sorted((CONTENT / "ui").glob("*.ui")) if paths is None else paths, frames, texts.languages())


def make_windows(path, library):
    definitions = [definition for definition in library.definitions if definition.line.file == path]
    files = layouts.compile_layouts({file: layouts.write_layout(definition, file, library) for definition in definitions for file in definition.files})
    for name in {definition.model for definition in definitions if definition.clips}:
        model = Model(name.rsplit("/", 1)[-1])
        if name in models.all_models():      # its animations and actions
            models.add_clips(model, models.all_models()[name], models.all_models())
        dialogs.Writer(name, model, library).add([definition for definition in definitions if definition.model == name])
        files[name + ".rsa"] = model.data()
    return files


def add_jobs(store):
    library = read_library()
    wordings = sorted(texts.LOCALES.glob("*/*.txt"))
    for path in sorted((CONTENT / "ui").glob("*.ui")):
        animated = {source.line.file for name, source in models.all_models().items() if name in library.models and library.models[name].line.file == path}
        store.add(f"windows {path.name}", make_windows, path, context=library,
                  sources=[*library.files_behind(path), *sorted(animated), *pictures.art_files(), *wordings, layouts.SCHEMA])
    models.add_jobs(store, library.models.keys())
