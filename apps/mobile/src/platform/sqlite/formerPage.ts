declare global {
  /** TypeScript knows it in workers only. */
  interface FileSystemFileHandle {
    createSyncAccessHandle(): Promise<{ close(): void }>
  }
}

const PATIENCE = 10_000
const PAUSE = 50

/**
 * Its SQLite holds the files for as long as it is busy. The library would fail at the first of them, keep those it has
 * got, and so fail again at every later try.
 */
export async function waitForFormerPage(folderName: string): Promise<void> {
  const storage = await navigator.storage.getDirectory()
  const folder = await storage.getDirectoryHandle(folderName, { create: true })
  const end = performance.now() + PATIENCE
  for await (const file of folder.values()) {
    if (file instanceof FileSystemFileHandle) await waitForFile(file, end)
  }
}

/** Opens it as the library will: every browser that keeps such files can do that, and each refuses in its own words. */
async function waitForFile(file: FileSystemFileHandle, end: number): Promise<void> {
  for (;;) {
    try {
      const access = await file.createSyncAccessHandle()
      return access.close()
    } catch (error) {
      if (performance.now() > end) throw error
      await new Promise((resolve) => setTimeout(resolve, PAUSE))
    }
  }
}
