export const FNV1A_OFFSET_BASIS = 0x811c9dc5

const FNV1A_PRIME = 0x01000193

/**
 * 32-bit FNV-1a over UTF-16 units, not bytes: device and server must agree on every character.
 * Math.imul keeps the low bits that a plain product would round away.
 */
export function fnv1a(text: string, basis: number = FNV1A_OFFSET_BASIS): number {
  let hash = basis
  for (let index = 0; index < text.length; index += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(index), FNV1A_PRIME)
  }
  return hash >>> 0
}
