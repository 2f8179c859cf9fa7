import type { randomId as randomIdOfDevice } from './randomId'

/** Browsers make UUIDs for https pages and this very machine only; random bytes they give to every page. */
export const randomId: typeof randomIdOfDevice = () =>
  typeof crypto.randomUUID === 'function'
    ? crypto.randomUUID()
    : toUuid(crypto.getRandomValues(new Uint8Array(16)))

function toUuid(bytes: Uint8Array): string {
  const hex = Array.from(bytes, (byte, position) =>
    withVersion(byte, position).toString(16).padStart(2, '0'),
  ).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})/, '$1-$2-$3-$4-')
}

/** Two of the sixteen bytes say in their high bits that the rest is random. */
function withVersion(byte: number, position: number): number {
  if (position === 6) return (byte & 0x0f) | 0x40
  if (position === 8) return (byte & 0x3f) | 0x80
  return byte
}
