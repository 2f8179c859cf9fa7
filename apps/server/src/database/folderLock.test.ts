/*
 * Checks that a folder has at most one holder, that releasing it lets the next one in, and that
 * the lock of a killed process doesn't block it. All attempts but the crash come from this one
 * process, as the lock doesn't tell processes apart.
 */
import { spawnSync } from 'node:child_process'
import { randomUUID } from 'node:crypto'
import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, it } from 'vitest'
import { type FolderLock, lockFolder } from './folderLock'

let parent: string

beforeEach(async () => {
  parent = await mkdtemp(join(tmpdir(), 'corvane-'))
})

afterEach(() => rm(parent, { recursive: true }))

it.each([
  ['a folder', 'data'],
  ['a folder whose path is too long for a socket', 'data'.repeat(30)],
])('%s has one holder at a time', async (_, name) => {
  const folder = join(parent, name)
  await mkdir(folder)
  const lock = await lockFolder(folder)
  expect(lock).not.toBeNull()
  expect(await lockFolder(folder)).toBeNull()
  await lock?.release()

  const next = await lockFolder(folder)
  expect(next).not.toBeNull()
  await next?.release()
})

it('a crash leaves the folder free, but never to two at once', async () => {
  leaveAbandonedLock(parent)
  const attempts = await Promise.all(Array.from({ length: 8 }, () => lockFolder(parent)))
  const locks = attempts.filter((lock): lock is FolderLock => lock !== null)
  // None is allowed too: attempts that see each other's sockets may all give up. One that comes
  // alone, as below, must succeed.
  expect(locks.length).toBeLessThanOrEqual(1)
  for (const lock of locks) await lock.release()

  leaveAbandonedLock(parent)
  const lock = await lockFolder(parent)
  expect(lock).not.toBeNull()
  await lock?.release()
})

function leaveAbandonedLock(folder: string): void {
  // Has the form that lockFolder gives its own sockets, or it would be passed over as an unrelated
  // file.
  const name = `server-${randomUUID().slice(0, 8)}.lock`
  // SIGKILL gives Node no chance to remove the socket's file. The name is relative to the folder,
  // which keeps the path short.
  const crash = `require('node:net').createServer()
    .listen('${name}', () => process.kill(process.pid, 'SIGKILL'))`
  spawnSync(process.execPath, ['-e', crash], { cwd: folder })
  expect(existsSync(join(folder, name))).toBe(true)
}
