import { statfs } from 'node:fs/promises'

/** PostgreSQL can't begin without room for its log of changes. */
const LEAST_ROOM = 16 * 1024 * 1024

export async function hasRoom(folder: string): Promise<boolean> {
  const { bavail, bsize } = await statfs(folder)
  return bavail * bsize >= LEAST_ROOM
}
