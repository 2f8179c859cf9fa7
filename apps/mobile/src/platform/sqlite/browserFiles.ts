/**
 * How SQLite writes its files in a browser: as the library has it, but with a refused write told as SQLite
 * wants to hear it. An exception would pass right through SQLite, which then goes on half-way through a
 * commit, and answers with rows that are stored nowhere. The library's worker finds this file in place of
 * its own (metro.config.js).
 */

import { AccessHandlePoolVFS as LibraryFiles } from 'expo-sqlite/web/wa-sqlite/AccessHandlePoolVFS'

const SQLITE_FULL = 13
const SQLITE_IOERR_READ = 266
const SQLITE_IOERR_FSYNC = 1034
const SQLITE_IOERR_TRUNCATE = 1546

export class AccessHandlePoolVFS extends LibraryFiles {
  static async create(name: string, module: unknown): Promise<AccessHandlePoolVFS> {
    const files = new AccessHandlePoolVFS(name, module)
    await files.isReady()
    return files
  }

  override jRead(...read: Parameters<LibraryFiles['jRead']>): number {
    return codeOf(() => super.jRead(...read), SQLITE_IOERR_READ)
  }

  override jWrite(...write: Parameters<LibraryFiles['jWrite']>): number {
    return codeOf(() => super.jWrite(...write), SQLITE_FULL)
  }

  override jTruncate(...truncate: Parameters<LibraryFiles['jTruncate']>): number {
    return codeOf(() => super.jTruncate(...truncate), SQLITE_IOERR_TRUNCATE)
  }

  override jSync(...sync: Parameters<LibraryFiles['jSync']>): number {
    return codeOf(() => super.jSync(...sync), SQLITE_IOERR_FSYNC)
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
