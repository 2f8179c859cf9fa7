import type { LostFile, watchDatabaseFile as watchOnDevice } from './lostFile'

/** For browsers that don't report it when the site's data is cleared. */
const INTERVAL = 30_000

export const watchDatabaseFile: typeof watchOnDevice = (onLost) => {
  const check = async () => {
    if (await hasFile()) return
    if (stop()) onLost(LOST_FILE)
  }
  const hear = ({ key }: StorageEvent) => {
    // All of it was cleared.
    if (key === null) void check()
  }
  let timer: ReturnType<typeof setInterval> | undefined = setInterval(check, INTERVAL)
  window.addEventListener('storage', hear)
  function stop(): boolean {
    const wasWatching = timer !== undefined
    clearInterval(timer)
    timer = undefined
    window.removeEventListener('storage', hear)
    return wasWatching
  }
  return () => void stop()
}

const LOST_FILE: LostFile = {
  holdPage: () => window.addEventListener('beforeunload', ask),
  openAnew: () => {
    window.removeEventListener('beforeunload', ask)
    window.location.reload()
  },
}

function ask(event: BeforeUnloadEvent): void {
  event.preventDefault()
}

async function hasFile(): Promise<boolean> {
  const storage = await navigator.storage.getDirectory()
  return storage.getDirectoryHandle('expo-sqlite').then(
    () => true,
    (error: unknown) => !(error instanceof DOMException && error.name === 'NotFoundError'),
  )
}
