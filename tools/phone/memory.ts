/** Short texts that the phone keeps while the application doesn't run. */

import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface Memory {
  readonly get: (key: string) => string | null
  readonly set: (key: string, text: string | null) => void
}

export function openMemory(folder: string): Memory {
  const file = join(folder, 'memory.json')
  const texts = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
  return {
    get: (key) => texts[key] ?? null,
    set(key, text) {
      texts[key] = text
      writeFileSync(file, JSON.stringify(texts))
    },
  }
}
