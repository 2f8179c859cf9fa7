import type { Picture } from '@corvane/shared/slip-reader'
import sharp from 'sharp'
import { PICTURE_TYPES } from '../media/readPicture'

const DATA_URL = /^data:(image\/[a-z]+);base64,/
/** A small file can unfold into more than the memory holds. */
const MOST_PIXELS = 40_000_000
/** Larger letters are read no better. */
const LONGEST_EDGE = 2400

/** Only what came with the request: addresses are never fetched. Undefined when it is no picture. */
export async function readPhoto(image: string): Promise<Picture | undefined> {
  const [start = '', type = ''] = DATA_URL.exec(image) ?? []
  if (!PICTURE_TYPES.includes(type)) return undefined
  const bytes = Buffer.from(image.slice(start.length), 'base64')
  const edges = { width: LONGEST_EDGE, height: LONGEST_EDGE }
  try {
    const { data, info } = await sharp(bytes, { limitInputPixels: MOST_PIXELS })
      .autoOrient()
      .resize({ ...edges, fit: 'inside', withoutEnlargement: true })
      .toColourspace('srgb')
      .ensureAlpha()
      .raw()
      .toBuffer({ resolveWithObject: true })
    return { width: info.width, height: info.height, data }
  } catch {
    return undefined
  }
}
