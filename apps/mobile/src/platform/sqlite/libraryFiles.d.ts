// The library's own files for the browser: it ships them without types. Here stands what is used of them.

declare module 'expo-sqlite/web/wa-sqlite/AccessHandlePoolVFS' {
  export class AccessHandlePoolVFS {
    constructor(name: string, module: unknown)
    isReady(): Promise<boolean>
    getCapacity(): number
    /**
     * Adds to what is there: with 2 files made and 6 wanted the worker asks for 4 more, and for 0
     * once all exist.
     */
    addCapacity(count: number): Promise<number>
    jOpen(name: string | null, fileId: number, flags: number, givenFlags: DataView): number
    jClose(fileId: number): number
    /**
     * Answers with an SQLite code, but may also throw when the browser refuses; `BrowserFiles`
     * turns that into a code.
     */
    jRead(fileId: number, data: Uint8Array, offset: number): number
    jWrite(fileId: number, data: Uint8Array, offset: number): number
    jFileSize(fileId: number, size: DataView): number
    jTruncate(fileId: number, size: number): number
    jSync(fileId: number, flags: number): number
    jDelete(name: string, syncFolder: number): number
  }
}

declare module 'expo-sqlite/web/wa-sqlite/wa-sqlite' {
  export default function createModule(options: { locateFile: () => string }): Promise<unknown>
}

declare module 'expo-sqlite/web/wa-sqlite/wa-sqlite.wasm' {
  const url: string
  export default url
}

declare module 'expo-sqlite/web/wa-sqlite/sqlite-api' {
  type Pointer = number
  type Value = string | number | bigint | null

  /** Nothing here waits for anything but SQLite, although much answers with a promise. */
  export interface Sqlite {
    vfs_register(files: unknown, isDefault: boolean): number
    /**
     * For `files` the worker passes the same name that it gave to `BrowserFiles`.
     */
    open_v2(path: string, flags: number, files: string): Promise<Pointer>
    close(database: Pointer): Promise<number>
    exec(database: Pointer, sql: string): Promise<number>
    /**
     * An unscoped statement outlives the generator, so whoever takes it has to finalise it.
     */
    statements(
      database: Pointer,
      sql: string,
      options: { readonly unscoped: boolean },
    ): AsyncGenerator<Pointer, void>
    /**
     * After 0 comes the first statement. Closing asks with 0 again and again, as each one found is
     * finalised before the next call.
     */
    next_stmt(database: Pointer, after: Pointer): Pointer
    /**
     * Positions count from 1: the value at index 0 is bound to position 1.
     */
    bind(statement: Pointer, position: number, value: Value): number
    /**
     * The code 100 means that a row can be read; the worker's loop stops at any other.
     */
    step(statement: Pointer): Promise<number>
    reset(statement: Pointer): Promise<number>
    finalize(statement: Pointer): Promise<number>
    column_names(statement: Pointer): string[]
    row(statement: Pointer): Value[]
  }

  export function Factory(module: unknown): Sqlite
}
