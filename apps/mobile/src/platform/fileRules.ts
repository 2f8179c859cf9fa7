/**
 * Files that the application makes or downloads and can do without: the system may delete them at any time.
 * A file is kept under its name. Its address is for pictures, share sheets and the readers below, and good
 * until the application ends or the file changes: keep the name, not the address.
 */
export interface CacheFiles {
  /** The address, or null when there is no such file (any more). */
  find(name: string): Promise<string | null>
  writeText(name: string, text: string): Promise<string>
  writeBase64(name: string, base64: string): Promise<string>
  /** Rejects when the download fails; a file of that name then stays as it was. */
  download(url: string, name: string): Promise<string>
  remove(name: string): Promise<void>
  /** For the next user of the device. */
  removeAll(): Promise<void>

  // These take any address of a file on this device, also one that a camera or a picker gave.
  readText(address: string): Promise<string>
  readBytes(address: string): Promise<Uint8Array<ArrayBuffer>>
  readDataUrl(address: string): Promise<string>
  /** In bytes. */
  readSize(address: string): Promise<number>
  /** Of a picture that was made on the way to a better one. */
  discard(address: string): Promise<void>
}

/** Names come from server keys and document numbers: one that names a folder could reach other files. */
export function requireFileName(name: string): string {
  if (name === '' || name.startsWith('.') || /[/\\]/.test(name)) {
    throw new Error(`Not a plain file name: "${name}"`)
  }
  return name
}
