/**
 * Pictures are shown by views that can't say who they are. So whoever may see one gets an address that is good for a
 * while, and that nobody else can make.
 */

import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { existsSync } from 'node:fs'
import { link, mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Twice as long as devices remember an address. */
const LIFETIME = 10 * 60_000

export interface AddressSigner {
  /** The path with its proof; good for this method alone. */
  sign(method: Method, path: string): string
  isSigned(method: Method, url: string): boolean
}

export type Method = 'GET' | 'PUT' | 'POST'

/** The key lies in the folder: servers that share it share the key. */
export async function openAddressSigner(folder: string): Promise<AddressSigner> {
  await makeKey(folder)
  return createSigner(await readFile(join(folder, KEY_FILE)))
}

/** Nothing when no server has used the folder. */
export async function findAddressSigner(folder: string): Promise<AddressSigner | undefined> {
  const path = join(folder, KEY_FILE)
  return existsSync(path) ? createSigner(await readFile(path)) : undefined
}

const KEY_FILE = 'address.key'

function createSigner(key: Buffer): AddressSigner {
  const prove = (method: Method, path: string, until: string) =>
    createHmac('sha256', key).update(`${method} ${path} ${until}`).digest()
  return {
    sign(method, path) {
      const until = String(Date.now() + LIFETIME)
      return `${path}?until=${until}&proof=${prove(method, path, until).toString('base64url')}`
    },
    isSigned(method, url) {
      const { pathname, searchParams } = new URL(url, 'http://server')
      const until = searchParams.get('until') ?? ''
      const proof = Buffer.from(searchParams.get('proof') ?? '', 'base64url')
      const expected = prove(method, pathname, until)
      const isProven = proof.length === expected.length && timingSafeEqual(proof, expected)
      return isProven && Number(until) > Date.now()
    },
  }
}

/** Of several servers that start at once, the first one's key holds for all. */
async function makeKey(folder: string): Promise<void> {
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const proposal = join(folder, `${randomBytes(8).toString('hex')}.key`)
  try {
    // Flushed: a power cut could leave an empty key, with which everybody can sign.
    await writeFile(proposal, randomBytes(32), { mode: 0o600, flush: true })
    await link(proposal, join(folder, KEY_FILE))
  } catch (error) {
    if (!isTaken(error)) throw error
  } finally {
    await rm(proposal, { force: true })
  }
}

function isTaken(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'EEXIST'
}
