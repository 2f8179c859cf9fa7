/*
 * Keeps the bytes in cache storage, which outlasts the page, and one object URL for each name in
 * `addresses`, which doesn't. `find` asks the map first and makes an address from the cached bytes
 * only when there is none. Writing or removing a file revokes its address. Without a secure
 * context only the map is left, and a file is then held by its object URL alone.
 */
import { type CacheFiles, requireFileName } from './fileRules'

/** Files lie in the browser's cache storage and are reached through object URLs, which end with the page. */
export const files: CacheFiles = {
  async find(name) {
    const known = addresses.get(requireFileName(name))
    if (known !== undefined) return known
    const kept = await (await openCache())?.match(keyOf(name))
    const blob = await kept?.blob()
    if (blob === undefined) return null
    // Another call may have made an address during the awaits. A second one would push it out of
    // the map, and it could no longer be revoked by name.
    return addresses.get(name) ?? giveAddress(name, blob)
  },
  writeText: (name, text) => keep(name, new Blob([text], { type: mediaTypeOf(name) })),
  writeBase64: async (name, base64) => {
    // `atob` gives one character for each byte, with codes from 0 to 255, so the codes are the
    // bytes.
    const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0))
    return keep(name, new Blob([bytes], { type: mediaTypeOf(name) }))
  },
  async download(url, name) {
    const response = await fetch(url)
    // `fetch` resolves for an answer such as 404 too. Throwing before `keep` leaves the earlier
    // file and its address as they were.
    if (!response.ok)
      throw new Error(`The download of ${name} was answered with ${response.status}`)
    return keep(name, await response.blob())
  },
  async remove(name) {
    forgetAddress(requireFileName(name))
    await (await openCache())?.delete(keyOf(name))
  },
  async removeAll() {
    for (const name of [...addresses.keys()]) forgetAddress(name)
    // `caches` exists only in a secure context, so touching it elsewhere would throw.
    if (window.isSecureContext) await caches.delete(FOLDER)
  },
  readText: async (address) => (await fetch(address)).text(),
  readBytes: async (address) => new Uint8Array(await (await readBlob(address)).arrayBuffer()),
  readDataUrl: async (address) => toDataUrl(await readBlob(address)),
  readSize: async (address) => (await readBlob(address)).size,
  discard: async (address) => URL.revokeObjectURL(address),
}

const FOLDER = 'corvane-files'
const addresses = new Map<string, string>()

async function keep(name: string, blob: Blob): Promise<string> {
  const key = keyOf(requireFileName(name))
  await (await openCache())?.put(key, new Response(blob))
  // Only after the put: when that rejects, for instance because the disk is full, the old address
  // stays good.
  forgetAddress(name)
  return giveAddress(name, blob)
}

function giveAddress(name: string, blob: Blob): string {
  const address = URL.createObjectURL(blob)
  addresses.set(name, address)
  return address
}

function forgetAddress(name: string): void {
  const address = addresses.get(name)
  if (address !== undefined) URL.revokeObjectURL(address)
  addresses.delete(name)
}

/** Only https pages and this very machine have one; elsewhere files last as long as the page. */
async function openCache(): Promise<Cache | undefined> {
  return window.isSecureContext ? caches.open(FOLDER) : undefined
}

/** The cache storage takes addresses of the page's own site as keys. */
function keyOf(name: string): string {
  // `12.5%.png` becomes `?name=12.5%25.png`. Unencoded, a `#` would cut the name short, and two
  // names could share a key.
  return `/corvane-files?name=${encodeURIComponent(name)}`
}

const MEDIA_TYPES: ReadonlyMap<string, string> = new Map([
  ['txt', 'text/plain'],
  ['png', 'image/png'],
  ['jpg', 'image/jpeg'],
  ['jpeg', 'image/jpeg'],
])

function mediaTypeOf(name: string): string {
  // `Photo.JPG` gives `jpg`. Without a dot the index is -1, so the slice starts at 0 and the whole
  // name is looked up.
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  return MEDIA_TYPES.get(extension) ?? 'application/octet-stream'
}

async function readBlob(address: string): Promise<Blob> {
  return (await fetch(address)).blob()
}

function toDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    reader.onload = () => resolve(String(reader.result))
    reader.onerror = () => reject(reader.error)
    reader.readAsDataURL(blob)
  })
}
