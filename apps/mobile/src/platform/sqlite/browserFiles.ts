/**
 * How SQLite writes its files in a browser: as the library has it, but for three things.
 *
 * A refused write is told as SQLite wants to hear it. An exception would pass right through SQLite, which then
 * goes on half-way through a commit, and answers with rows that are stored nowhere.
 *
 * The pages of a commit go into the log in one piece. SQLite hands them over one by one, hundreds for a sale, and
 * to a browser each is a call of its own.
 *
 * For the same reason the database is read in larger pieces. Nobody else writes to it while it is open.
 */

import { AccessHandlePoolVFS as LibraryFiles } from 'expo-sqlite/web/wa-sqlite/AccessHandlePoolVFS'
import { ReadAhead } from './readAhead'

const SQLITE_OK = 0
const SQLITE_FULL = 13
const SQLITE_IOERR_READ = 266
const SQLITE_IOERR_FSYNC = 1034
const SQLITE_IOERR_TRUNCATE = 1546
const SQLITE_OPEN_MAIN_DB = 0x100
const SQLITE_OPEN_WAL = 0x80000

const MOST_HELD_BYTES = 4_000_000

/** Neighbouring writes to the log that the browser has not seen yet. */
interface HeldWrites {
  readonly fileId: number
  readonly offset: number
  length: number
}

export class BrowserFiles extends LibraryFiles {
  readonly #databases = new Set<number>()
  readonly #readAhead = new ReadAhead(
    (...read) => codeOf(() => super.jRead(...read), SQLITE_IOERR_READ) === SQLITE_OK,
  )
  readonly #logs = new Set<number>()
  readonly #bytes = new Uint8Array(MOST_HELD_BYTES)
  #held: HeldWrites | undefined

  override jOpen(...open: Parameters<LibraryFiles['jOpen']>): number {
    const [, fileId, flags] = open
    if (flags & SQLITE_OPEN_MAIN_DB) this.#databases.add(fileId)
    if (flags & SQLITE_OPEN_WAL) this.#logs.add(fileId)
    return super.jOpen(...open)
  }

  override jClose(fileId: number): number {
    const written = this.#writeHeld()
    this.#readAhead.forget(fileId)
    this.#databases.delete(fileId)
    this.#logs.delete(fileId)
    const closed = super.jClose(fileId)
    return written || closed
  }

  override jRead(fileId: number, data: Uint8Array, offset: number): number {
    const written = this.#writeHeld()
    if (written) return written
    const isRead =
      this.#databases.has(fileId) && this.#readAhead.read(fileId, data.subarray(), offset)
    return isRead ? SQLITE_OK : codeOf(() => super.jRead(fileId, data, offset), SQLITE_IOERR_READ)
  }

  override jWrite(...write: Parameters<LibraryFiles['jWrite']>): number {
    if (this.#hold(...write)) return SQLITE_OK
    return this.#writeHeld() || (this.#hold(...write) ? SQLITE_OK : this.#write(...write))
  }

  override jTruncate(...truncate: Parameters<LibraryFiles['jTruncate']>): number {
    this.#readAhead.forget(truncate[0])
    return this.#writeHeld() || codeOf(() => super.jTruncate(...truncate), SQLITE_IOERR_TRUNCATE)
  }

  override jFileSize(...size: Parameters<LibraryFiles['jFileSize']>): number {
    return this.#writeHeld() || super.jFileSize(...size)
  }

  /** A commit is stored when this has succeeded, and not before. */
  override jSync(...sync: Parameters<LibraryFiles['jSync']>): number {
    return this.#writeHeld() || codeOf(() => super.jSync(...sync), SQLITE_IOERR_FSYNC)
  }

  #hold(fileId: number, memory: Uint8Array, offset: number): boolean {
    if (!this.#logs.has(fileId)) return false
    // The library hands over a proxy, which would be copied byte by byte.
    const data = memory.subarray()
    this.#held ??= { fileId, offset, length: 0 }
    const { length } = this.#held
    const follows = this.#held.fileId === fileId && this.#held.offset + length === offset
    if (!follows || length + data.length > MOST_HELD_BYTES) return false
    this.#bytes.set(data, length)
    this.#held.length += data.length
    return true
  }

  /** After a failure they are forgotten: SQLite takes the commit for not made, and writes there again. */
  #writeHeld(): number {
    const held = this.#held
    if (!held) return SQLITE_OK
    this.#held = undefined
    return this.#write(held.fileId, this.#bytes.subarray(0, held.length), held.offset)
  }

  #write(...write: Parameters<LibraryFiles['jWrite']>): number {
    this.#readAhead.forget(write[0])
    return codeOf(() => super.jWrite(...write), SQLITE_FULL)
  }
}

function codeOf(work: () => number, failure: number): number {
  try {
    return work()
  } catch (error) {
    console.warn('The browser refused a file operation', error)
    return failure
  }
}
