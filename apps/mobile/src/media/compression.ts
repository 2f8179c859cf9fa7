/** Makes photos small enough for where they go, and no smaller: every pixel helps to read a slip. */

import { UserFacingError } from '@corvane/shared/records'
import { createLogger } from '../log/logger'

export interface PhotoTools {
  /** Gives the address of a smaller JPEG. */
  readonly shrink: (address: string, longestEdge: number, quality: number) => Promise<string>
  readonly readSize: (address: string) => Promise<number>
  readonly readDataUrl: (address: string) => Promise<string>
  /** Of those that were not small enough. */
  readonly discard: (address: string) => Promise<void>
}

export interface CompressionLimits {
  readonly fileBytes: number
  /** Of the request that carries it as text; without one, the file is what counts. */
  readonly payloadBytes?: number
}

export interface CompressedPhoto {
  readonly uri: string
  readonly sizeBytes: number
  readonly measuredBytes: number
}

type Profile = 'ocr' | 'upload'
type Rung = readonly [longestEdge: number, quality: number]

export const IMAGE_COMPRESSION_LIMITS = {
  ocr: { fileBytes: 512_000, payloadBytes: 2_097_152 },
  upload: { fileBytes: 204_800 },
} as const satisfies Readonly<Record<Profile, CompressionLimits>>

/** Paler first, then smaller. */
const PALER: readonly Rung[] = [0.82, 0.74, 0.66, 0.58, 0.5].map((quality) => [1600, quality])
const IMAGE_COMPRESSION_LADDERS: Readonly<Record<Profile, readonly Rung[]>> = {
  ocr: [...PALER, ...[1600, 1200, 1000, 800, 640, 480, 320].map((edge): Rung => [edge, 0.45])],
  upload: [...PALER, ...[1200, 960, 720, 480].map((edge): Rung => [edge, 0.5])],
}

const log = createLogger('ImageCompression')

/** For the server's store of pictures. */
export function compressImageForUpload(uri: string, tools: PhotoTools): Promise<CompressedPhoto> {
  return compress(uri, 'upload', tools, tools.readSize)
}

/** As a data URL. One that can't be made small enough is sent all the same: the server takes it. */
export async function prepareLocalImageForOcr(uri: string, tools: PhotoTools): Promise<string> {
  // One at a time: each is megabytes of text.
  let read = { uri: '', image: '' }
  const photo = await compress(uri, 'ocr', tools, async (candidate) => {
    read = { uri: candidate, image: await tools.readDataUrl(candidate) }
    return measureOcrPayloadBytes(read.image)
  })
  const image = read.uri === photo.uri ? read.image : await tools.readDataUrl(photo.uri)
  await tools.discard(photo.uri)
  return image
}

/** For the recogniser on this device, which takes a file. */
export async function prepareHangtagImageForOcr(path: string, tools: PhotoTools): Promise<string> {
  const uri = /^([a-z][a-z\d+.-]*:\/\/|data:|blob:)/i.test(path) ? path : `file://${path}`
  return (await compress(uri, 'ocr', tools, tools.readSize)).uri
}

/** Of two that miss their limits alike, the milder one. */
export function pickBestCompressionCandidate(
  candidates: readonly CompressedPhoto[],
  limits: CompressionLimits,
): CompressedPhoto {
  const excess = ({ sizeBytes, measuredBytes }: CompressedPhoto) =>
    Math.max(sizeBytes / limits.fileBytes, measuredBytes / targetOf(limits))
  return candidates.reduce((best, next) => (excess(next) < excess(best) ? next : best))
}

async function compress(
  source: string,
  profile: Profile,
  tools: PhotoTools,
  measure: (uri: string) => Promise<number>,
): Promise<CompressedPhoto> {
  const limits: CompressionLimits = IMAGE_COMPRESSION_LIMITS[profile]
  let best: CompressedPhoto | undefined
  let failure: unknown
  for (const [longestEdge, quality] of IMAGE_COMPRESSION_LADDERS[profile]) {
    try {
      const uri = await tools.shrink(source, longestEdge, quality)
      const sizeBytes = await tools.readSize(uri)
      if (!(sizeBytes > 0)) throw new Error('无法读取图片大小')
      const next = { uri, sizeBytes, measuredBytes: await measure(uri) }
      log.info('压缩尝试', { profile, longestEdge, quality, sizeBytes })
      const kept = best ? pickBestCompressionCandidate([best, next], limits) : next
      const lost = kept === next ? best : next
      if (lost) await tools.discard(lost.uri)
      best = kept
      if (sizeBytes <= limits.fileBytes && next.measuredBytes <= targetOf(limits)) return next
    } catch (error) {
      failure = error
      log.warn('压缩档失败，继续更小档', { profile, longestEdge, quality, error })
    }
  }
  if (!best) throw new UserFacingError(String(failure), '图片无法读取，请换一张')
  log.warn('使用 best-effort 压缩结果', { profile, sizeBytes: best.sizeBytes })
  return best
}

function targetOf({ fileBytes, payloadBytes = fileBytes }: CompressionLimits): number {
  return payloadBytes
}

/** The body of the request, of which the picture is the only field. */
function measureOcrPayloadBytes(image: string): number {
  return new TextEncoder().encode(JSON.stringify({ image })).length
}
