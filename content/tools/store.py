"""The output folder: remembers what each file was made from and redoes only what changed."""

import contextlib
import fcntl
import hashlib
import json
import multiprocessing
import os
import pickle
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
CONTENT = ROOT / "content"
TOOLS = CONTENT / "tools"
DOWNLOADS = "downloads/"    # what the game fetches from the server, no part of the app package
CACHE = Path(os.environ.get("XDG_CACHE_HOME") or Path.home() / ".cache") / "vorlaith-content"    # for all checkouts
CACHE_BYTES = 400 << 20


class SourceError(Exception):
    """A mistake in a source file, shown as "file:line: what is wrong"."""

    def __init__(self, file, line, message):
        try:
            file = Path(file).relative_to(ROOT)
        except ValueError:
            pass
        super().__init__(f"{file}:{line}: {message}")
        self.parts = (file, line, message)

    def __reduce__(self):
        return SourceError, self.parts    # or the pool that sends it would wait for ever


def digest(*parts):
    result = hashlib.sha256()
    for part in parts:
        data = part if isinstance(part, bytes) else str(part).encode()
        result.update(len(data).to_bytes(8, "little") + data)
    return result.hexdigest()


def write_file(path, data):
    """Puts the whole file in place at once, so that nobody ever reads half of it."""
    path.parent.mkdir(parents=True, exist_ok=True)
    fresh = path.with_name(f".{path.name}.{os.getpid()}")
    try:
        fresh.write_bytes(data)
        os.replace(fresh, path)
    finally:
        fresh.unlink(missing_ok=True)


@contextlib.contextmanager
def locked(path):
    path = Path(path)
    path.parent.mkdir(parents=True, exist_ok=True)
    with open(path, "w") as lock:
        fcntl.flock(lock, fcntl.LOCK_EX)
        yield


class Cache:
    """What jobs made, by their keys. When it is full, what was not asked for longest goes."""

    def __init__(self, folder):
        self.folder = folder

    def get(self, key):
        try:
            os.utime(self.folder / key)
            return pickle.loads((self.folder / key).read_bytes())
        except (OSError, EOFError, pickle.UnpicklingError):
            return None

    def put(self, key, files):
        with contextlib.suppress(OSError):
            write_file(self.folder / key, pickle.dumps(files))

    def trim(self):
        with contextlib.suppress(OSError):
            total = 0
            for entry in sorted(os.scandir(self.folder), key=lambda entry: -entry.stat().st_mtime):
                total += entry.stat().st_size
                if total > CACHE_BYTES:
                    os.unlink(entry)


class Job:
    def __init__(self, name, key, recipe, arguments):
        self.name, self.key, self.recipe, self.arguments = name, key, recipe, arguments


class Store:
    """Collects jobs with add(), runs the stale ones with finish()."""

    def __init__(self, out, cache):
        self.out, self.cache = Path(out).resolve(), Cache(cache)
        self.notes = self.out.with_name(self.out.name + ".made.json")
        self.jobs, self.last = [], []
        self._code = {}
        try:
            self.made = json.loads(self.notes.read_text())
        except (OSError, ValueError):
            self.made = {}

    def add(self, name, recipe, *arguments, sources=(), context=None):
        """recipe(*arguments) returns {path in the package: bytes}. It runs again when its code, its
        arguments or the content of one of the source files changed. A context is a last argument that follows from those."""
        contents = (Path(source).read_bytes() for source in sources)
        key = digest(name, self.code_digest(recipe.__module__), repr(arguments).replace(str(ROOT), ""), *contents)
        self.jobs.append(Job(name, key, recipe, arguments if context is None else (*arguments, context)))
        return self.jobs[-1]

    def add_last(self, name, recipe, jobs):
        """recipe(files) gets what the other jobs made."""
        self.add(name, recipe, [job.key for job in jobs])
        self.last.append((self.jobs[-1], jobs))

    def code_digest(self, module_name):
        """Covers the module and every tool module that it uses."""
        if module_name not in self._code:
            names, found = [module_name], []
            while names:
                name = names.pop()
                file = getattr(sys.modules.get(name), "__file__", None)
                if name in found or not file or Path(file).resolve().parent != TOOLS:
                    continue
                found.append(name)
                for value in vars(sys.modules[name]).values():
                    names.append(getattr(value, "__module__", None) or getattr(value, "__name__", ""))
            self._code[module_name] = digest(*(Path(sys.modules[name].__file__).read_bytes() for name in sorted(found)))
        return self._code[module_name]

    def finish(self):
        """Runs the stale jobs, deletes what no job makes any more, and returns how many files were written."""
        before = dict(self.made)
        try:
            written = self._make([job for job in self.jobs if job not in dict(self.last)])
            for job, others in self.last:
                if not self._is_fresh(job):
                    job.arguments = [{file: (self.out / file).read_bytes() for other in others for file in self.made[other.name]["files"]}]
                    written += self._make([job])
            self._delete_leftovers()
        finally:
            if self.made != before:
                write_file(self.notes, json.dumps(self.made, indent=0).encode())
                self.cache.trim()
        return written

    def _make(self, jobs):
        known = {job: self.cache.get(job.key) for job in jobs if not self._is_fresh(job)}
        written = sum(self._keep(job, files) for job, files in known.items() if files is not None)
        unknown = [job for job, files in known.items() if files is None]
        for job, files in zip(unknown, run_all(unknown)):
            if isinstance(files, SourceError):
                raise files
            self.cache.put(job.key, files)
            written += self._keep(job, files)
        return written

    def _is_fresh(self, job):
        note = self.made.get(job.name)
        return note is not None and note["key"] == job.key and all((self.out / file).exists() for file in note["files"])

    def _keep(self, job, files):
        written = 0
        for name, data in files.items():
            path = self.out / name
            if not path.exists() or path.read_bytes() != data:
                write_file(path, data)
                written += 1
        former = self.made.get(job.name, {"files": []})["files"]
        self.made[job.name] = {"key": job.key, "files": sorted(files)}
        self._delete(set(former))
        return written

    def _delete_leftovers(self):
        names = {job.name for job in self.jobs}
        gone = [name for name in self.made if name not in names]
        files = {file for name in gone for file in self.made.pop(name)["files"]}
        self._delete(files)

    def _delete(self, files):
        if not files:
            return
        wanted = {file for note in self.made.values() for file in note["files"]}
        for file in files - wanted:
            (self.out / file).unlink(missing_ok=True)


_batch = []


def _run(index):
    job = _batch[index]
    try:
        return job.recipe(*job.arguments)
    except SourceError as error:
        return error


def run_all(jobs):
    """Results in order; large batches use a few processes, which inherit the jobs by fork."""
    global _batch
    _batch = jobs
    if len(jobs) < 4:
        yield from map(_run, range(len(jobs)))
        return
    with multiprocessing.get_context("fork").Pool(min(4, os.cpu_count() or 1)) as pool:
        yield from pool.imap(_run, range(len(jobs)), chunksize=1)
