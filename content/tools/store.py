"""The output folder: remembers what each file was made from and redoes only what changed."""

import contextlib
import fcntl
import hashlib
import json
import multiprocessing
import os
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parents[2]
CONTENT = ROOT / "content"
TOOLS = CONTENT / "tools"
DOWNLOADS = "downloads/"    # what the game fetches from the server, no part of the app package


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


class Job:
    def __init__(self, name, key, recipe, arguments):
        self.name, self.key, self.recipe, self.arguments = name, key, recipe, arguments


class Store:
    """Collects jobs with add(), runs the stale ones with finish()."""

    def __init__(self, out):
        self.out = Path(out).resolve()
        self.notes = self.out.with_name(self.out.name + ".made.json")
        self.jobs = []
        self._code = {}
        try:
            self.made = json.loads(self.notes.read_text())
        except (OSError, ValueError):
            self.made = {}

    def add(self, name, recipe, *arguments, sources=()):
        """recipe(*arguments) returns {path in the package: bytes}. It runs again when its code, its
        arguments or the content of one of the source files changed."""
        key = digest(name, self.code_digest(recipe.__module__), repr(arguments), *(Path(s).read_bytes() for s in sources))
        self.jobs.append(Job(name, key, recipe, arguments))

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
        stale = [job for job in self.jobs if not self._is_fresh(job)]
        written = 0
        try:
            for job, files in zip(stale, run_all(stale)):
                if isinstance(files, SourceError):
                    raise files
                written += self._keep(job, files)
            self._delete_leftovers()
        finally:
            if stale or self.made.keys() != {job.name for job in self.jobs}:
                write_file(self.notes, json.dumps(self.made, indent=0).encode())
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
    if len(jobs) < 8:
        yield from map(_run, range(len(jobs)))
        return
    with multiprocessing.get_context("fork").Pool(min(4, os.cpu_count() or 1)) as pool:
        yield from pool.imap(_run, range(len(jobs)), chunksize=1)
