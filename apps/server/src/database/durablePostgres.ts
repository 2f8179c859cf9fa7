/**
 * PostgreSQL in this process, as safe as one of its own. The library leaves it to the system when rows reach the disk;
 * here they are there before a commit is answered, so that a power cut takes nothing which a device believes to be stored.
 */

import fs from 'node:fs'
import { mkdir, open, readdir, rename, rm, rmdir, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { PGlite } from '@electric-sql/pglite'
import { NodeFS } from '@electric-sql/pglite/nodefs'
import { columnParsers } from './columnParsers'

/** With half a millisecond more for each commit on a solid-state disk. */
const DURABLE_START = PGlite.defaultStartParams.flatMap((parameter) =>
  // The library's `fdatasync` does nothing.
  parameter === '-F' ? ['-c', 'wal_sync_method=fsync'] : [parameter],
)
/** Of the rows that are usually looked at to measure a table, a third tells as much, and others wait for it. */
const SMALL_SAMPLE = ['-c', 'default_statistics_target=30']
/** Of the usual 128 MB it would take all at once. The system keeps the files in its memory anyway, and is as quick. */
const SMALL_CACHE = ['-c', 'shared_buffers=32MB']

/** The folder is there; an empty one gets a new database. */
export async function openDurably(folder: string): Promise<PGlite> {
  if (!fs.existsSync(join(folder, 'PG_VERSION'))) await createFiles(folder)
  let reason = ''
  let isOpen = false
  const postgres = await PGlite.create({
    fs: new DurableFiles(folder, () => isOpen && endProcess(reason)),
    startParams: [...DURABLE_START, ...SMALL_SAMPLE, ...SMALL_CACHE],
    parsers: { ...columnParsers },
    onStderr: (line) => {
      reason = /PANIC: +(.+)/.exec(line)?.[1] ?? reason
      return false
    },
  })
  isOpen = true
  return postgres
}

/**
 * A full or broken disk ends PostgreSQL. The library would call it again and again without ever giving this thread
 * back; the next start repairs the files.
 */
function endProcess(reason: string): never {
  console.error(`The database has failed, and the server ends with it: ${reason}`)
  process.exit(1)
}

/** Under another name until it is complete: whatever interrupts this, the next start begins anew. */
async function createFiles(folder: string): Promise<void> {
  const draft = `${folder}.new`
  await rm(draft, { recursive: true, force: true })
  await mkdir(draft, { mode: 0o700 })
  await (await PGlite.create(draft)).close()
  await forceFolderToDisk(draft)
  await rmdir(folder)
  await rename(draft, folder)
  await forceToDisk(dirname(folder))
}

type Init = NodeFS['init']

class DurableFiles extends NodeFS {
  readonly #onCrash: () => void

  /** `onCrash` is called in the middle of the statement that the database can't survive. */
  constructor(folder: string, onCrash: () => void) {
    super(folder)
    this.#onCrash = onCrash
  }

  override async init(...given: Parameters<Init>): ReturnType<Init> {
    const { emscriptenOpts } = await super.init(...given)
    return {
      emscriptenOpts: {
        ...emscriptenOpts,
        onAbort: this.#onCrash,
        preRun: [...(emscriptenOpts.preRun ?? []), ({ NODEFS }) => addSync(NODEFS)],
      },
    }
  }
}

/** How the library reaches the files of this machine. */
interface HostFiles {
  readonly stream_ops: { fsync?: (stream: { readonly nfd: number }) => number }
  /** Turns an error of Node's into one that PostgreSQL understands. */
  tryFSOperation(operation: () => number): number
}

function addSync(files: HostFiles): void {
  files.stream_ops.fsync = ({ nfd }) =>
    files.tryFSOperation(() => {
      if (!syncsByItself(fs.fstatSync(nfd))) fs.fsyncSync(nfd)
      return 0
    })
}

/** At a time, as a process may open only so many. */
const OPENED_FILES = 100

/** For a folder whose files were written in another way. */
async function forceFolderToDisk(folder: string): Promise<void> {
  const names = await readdir(folder, { recursive: true })
  const paths = [folder, ...names.map((name) => join(folder, name))]
  for (let place = 0; place < paths.length; place += OPENED_FILES) {
    await Promise.all(paths.slice(place, place + OPENED_FILES).map(forceToDisk))
  }
}

async function forceToDisk(path: string): Promise<void> {
  const found = await stat(path)
  if (syncsByItself(found)) return
  // Windows does it only for who may write the file.
  const file = await open(path, found.isDirectory() ? 'r' : 'r+')
  try {
    await file.sync()
  } finally {
    await file.close()
  }
}

/** Windows sees to its folders, and lets nobody else do it. */
function syncsByItself(file: fs.Stats): boolean {
  return process.platform === 'win32' && file.isDirectory()
}
