import { createHash, randomUUID } from 'node:crypto'
import { once } from 'node:events'
import { readdir, realpath, rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { errorCode } from '../startFailure'

export interface FolderLock {
  release(): Promise<void>
}

/** macOS takes no longer ones, and Node cuts them without a word. */
const LONGEST_SOCKET_PATH = 103

const OWN_PART_OF_NAME = /-[0-9a-f]{8}\.lock$/

/**
 * Keeps a folder for one process; null when another has it. The lock is a listening socket, which
 * the system ends with its process: what a crash or a power cut leaves behind answers nobody.
 */
export async function lockFolder(folder: string): Promise<FolderLock | null> {
  const id = createHash('sha256')
    .update(await realpath(folder))
    .digest('hex')
    .slice(0, 16)
  return process.platform === 'win32'
    ? lockByPipe(`\\\\.\\pipe\\corvane-${id}`)
    : lockBySocket(join(folder, 'server'), join(tmpdir(), `corvane-${id}`))
}

/**
 * Each process listens under a name of its own before it looks for others. So of two that start at
 * once at least one sees the other, and no living socket is ever taken for an abandoned one.
 */
async function lockBySocket(path: string, otherPath: string): Promise<FolderLock | null> {
  const ownPart = `-${randomUUID().slice(0, 8)}.lock`
  // Folders that a container or a network share mounts may hold no sockets.
  const own = await listen(path + ownPart).catch(() => listen(otherPath + ownPart))
  if (!(await hasOtherHolder(own.path))) return own
  await own.release()
  return null
}

async function hasOtherHolder(ownPath: string): Promise<boolean> {
  const sharedPart = ownPath.replace(OWN_PART_OF_NAME, '')
  const folder = dirname(ownPath)
  for (const name of await readdir(folder)) {
    const path = join(folder, name)
    if (path === ownPath || path.replace(OWN_PART_OF_NAME, '') !== sharedPart) continue
    if (await answers(path)) return true
    await rm(path, { force: true })
  }
  return false
}

/** Windows removes a pipe with its process, so a name that is taken belongs to a living one. */
async function lockByPipe(path: string): Promise<FolderLock | null> {
  try {
    return await listen(path)
  } catch (error) {
    if (errorCode(error) === 'EADDRINUSE') return null
    throw error
  }
}

interface Listener extends FolderLock {
  readonly path: string
}

async function listen(path: string): Promise<Listener> {
  if (Buffer.byteLength(path) > LONGEST_SOCKET_PATH) throw new Error(`${path} is too long`)
  const server = createServer((visitor) => visitor.destroy())
  server.listen(path)
  await once(server, 'listening')
  return { path, release: () => close(server) }
}

async function close(server: Server): Promise<void> {
  server.close()
  await once(server, 'close')
}

async function answers(path: string): Promise<boolean> {
  const visitor = connect(path)
  try {
    await once(visitor, 'connect')
    return true
  } catch (error) {
    // Any other refusal, such as one for another user's socket, comes from a living server.
    return !['ECONNREFUSED', 'ENOENT'].includes(errorCode(error))
  } finally {
    visitor.destroy()
  }
}
