// The library's own files for the browser: it ships them without types.

declare module 'expo-sqlite/web/wa-sqlite/AccessHandlePoolVFS' {
  export class AccessHandlePoolVFS {
    constructor(name: string, module: unknown)
    isReady(): Promise<boolean>
    jRead(fileId: number, data: Uint8Array, offset: number): number
    jWrite(fileId: number, data: Uint8Array, offset: number): number
    jTruncate(fileId: number, size: number): number
    jSync(fileId: number, flags: number): number
  }
}
