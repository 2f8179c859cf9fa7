/** Makes a photo small enough to be sent for recognition, and no smaller: every pixel helps to read it. */

import { createLogger } from '../../log/logger'

export interface PhotoTools {
  /** Gives the address of a smaller JPEG. */
  readonly shrink: (address: string, longestEdge: number, quality: number) => Promise<string>
  readonly readDataUrl: (address: string) => Promise<string>
}

const MOST_FILE_BYTES = 512_000
const MOST_PAYLOAD_BYTES = 2_097_152

/** Paler first, then smaller. */
const LADDER: readonly (readonly [longestEdge: number, quality: number])[] = [
  ...[0.82, 0.74, 0.66, 0.58, 0.5, 0.45].map((quality) => [1600, quality] as const),
  ...[1200, 1000, 800, 640, 480, 320].map((edge) => [edge, 0.45] as const),
]

const log = createLogger('ImageCompression')

/** As a data URL. The smallest attempt when none is small enough: the server takes it all the same. */
export async function prepareLocalImageForOcr(address: string, tools: PhotoTools): Promise<string> {
  let smallest: string | undefined
  let failure: unknown
  for (const [longestEdge, quality] of LADDER) {
    try {
      const photo = await tools.readDataUrl(await tools.shrink(address, longestEdge, quality))
      if (photo === '') throw new Error('The compressed photo is empty')
      if (isSmallEnough(photo)) return photo
      if (smallest === undefined || photo.length < smallest.length) smallest = photo
    } catch (error) {
      failure = error
      log.warn('压缩档失败，继续更小档', { longestEdge, quality, error })
    }
  }
  if (smallest === undefined) throw failure
  log.warn('使用 best-effort 压缩结果', { bytes: smallest.length })
  return smallest
}

/** It travels as text, four characters for three bytes. */
function isSmallEnough(photo: string): boolean {
  const fileBytes = ((photo.length - photo.indexOf(',') - 1) * 3) / 4
  const payloadBytes = JSON.stringify({ image: photo }).length
  return fileBytes <= MOST_FILE_BYTES && payloadBytes <= MOST_PAYLOAD_BYTES
}
