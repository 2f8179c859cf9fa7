/** Passwords and SMS codes are stored so that a stolen database doesn't give them away. */

import { randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

/** About a quarter of a second and 32 MB for each guess. */
const COST = { N: 2 ** 15, r: 8, p: 3, maxmem: 2 ** 26 }
const KEY_LENGTH = 32

export async function hashSecret(secret: string): Promise<string> {
  const salt = randomBytes(16)
  const key = await deriveKey(secret, salt)
  return `scrypt.${salt.toString('base64url')}.${key.toString('base64url')}`
}

/** Takes its time without a hash as well, so that the answer's delay doesn't tell who has an account. */
export async function matchesSecret(secret: string, hash: string | null): Promise<boolean> {
  const [, salt = '', stored = ''] = hash?.split('.') ?? []
  const key = await deriveKey(secret, Buffer.from(salt, 'base64url'))
  const expected = Buffer.from(stored, 'base64url')
  return expected.length === key.length && timingSafeEqual(expected, key)
}

function deriveKey(secret: string, salt: Buffer): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    scrypt(secret.normalize('NFKC'), salt, KEY_LENGTH, COST, (error, key) =>
      error ? reject(error) : resolve(key),
    )
  })
}
