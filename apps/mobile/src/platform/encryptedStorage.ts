import type { DeviceSecrets } from './deviceSecretsRules'

export interface EncryptedText {
  /** Fresh for each encryption, so it also tells two texts apart. */
  readonly nonce: Uint8Array<ArrayBuffer>
  readonly bytes: ArrayBuffer
}

export interface Shelf<Item> {
  read(name: string): Promise<Item | undefined>
  /** Puts what `replace` makes of the present item in its place, in one step for all tabs; undefined removes it. */
  replace<Next extends Item | undefined>(
    name: string,
    replace: (present: Item | undefined) => Next,
  ): Promise<Next>
}

interface Shelves {
  readonly keys: Shelf<CryptoKey>
  readonly texts: Shelf<EncryptedText>
}

/** Keeps texts encrypted under a key that the browser uses for the page but never hands out. */
export function createEncryptedStorage({ keys, texts }: Shelves): DeviceSecrets {
  async function takeKey(): Promise<CryptoKey> {
    const key = await keys.read(KEY_NAME)
    if (key !== undefined) return key
    const newKey = await crypto.subtle.generateKey({ name: 'AES-GCM', length: 256 }, false, [
      'encrypt',
      'decrypt',
    ])
    // Another call may have been faster: its key may be in use already.
    return keys.replace(KEY_NAME, (present) => present ?? newKey)
  }

  return {
    async get(name) {
      const encrypted = await texts.read(name)
      if (encrypted === undefined) return null
      const text = await decrypt(await takeKey(), encrypted)
      if (text === null) {
        await texts.replace(name, (present) => (isSame(present, encrypted) ? undefined : present))
      }
      return text
    },
    async set(name, text) {
      const encrypted = await encrypt(await takeKey(), text)
      await texts.replace(name, () => encrypted)
      return true
    },
    async remove(name) {
      await texts.replace(name, () => undefined)
    },
  }
}

const KEY_NAME = 'aes'

async function encrypt(key: CryptoKey, text: string): Promise<EncryptedText> {
  const nonce = crypto.getRandomValues(new Uint8Array(12))
  const plain = new TextEncoder().encode(text)
  return { nonce, bytes: await crypto.subtle.encrypt({ name: 'AES-GCM', iv: nonce }, key, plain) }
}

/** Null: another key made it, or it is damaged. */
async function decrypt(key: CryptoKey, { nonce, bytes }: EncryptedText): Promise<string | null> {
  return crypto.subtle.decrypt({ name: 'AES-GCM', iv: nonce }, key, bytes).then(
    (plain) => new TextDecoder().decode(plain),
    () => null,
  )
}

function isSame(a: EncryptedText | undefined, b: EncryptedText): boolean {
  return a?.nonce.join() === b.nonce.join()
}
