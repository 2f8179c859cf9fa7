// The library's own files for the browser: it ships them without types.

declare module 'expo-sqlite/web/wa-sqlite/AccessHandlePoolVFS' {
  export class AccessHandlePoolVFS {
    constructor(name: string, module: unknown)
    isReady(): Promise<boolean>
    jOpen(name: string | null, fileId: number, flags: number, givenFlags: DataView): number
    jClose(fileId: number): number
    jRead(fileId: number, data: Uint8Array, offset: number): number
    jWrite(fileId: number, data: Uint8Array, offset: number): number
    jFileSize(fileId: number, size: DataView): number
    jTruncate(fileId: number, size: number): number
    jSync(fileId: number, flags: number): number
  }
}
