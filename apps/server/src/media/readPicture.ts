import sharp from 'sharp'

export const PICTURE_TYPES: readonly string[] = ['image/jpeg', 'image/png', 'image/webp']

/** A thumbnail fills a third of a phone's width at its full resolution. */
const THUMBNAIL_EDGE = 360
/** A small file can unfold into more than the memory holds. */
const MOST_PIXELS = 50_000_000

// The formats of strangers' files that are read at all.
sharp.block({ operation: ['VipsForeignLoad'] })
sharp.unblock({
  operation: ['VipsForeignLoadJpegBuffer', 'VipsForeignLoadPngBuffer', 'VipsForeignLoadWebpBuffer'],
})

export interface Picture {
  readonly width: number
  readonly height: number
  readonly thumbnail: Buffer
}

/** Nothing when the bytes are no whole picture of that type. */
export async function readPicture(bytes: Buffer, type: string): Promise<Picture | undefined> {
  const picture = sharp(bytes, { limitInputPixels: MOST_PIXELS, failOn: 'truncated' }).autoOrient()
  try {
    const { format, autoOrient } = await picture.metadata()
    if (`image/${format}` !== type) return undefined
    const edges = { width: THUMBNAIL_EDGE, height: THUMBNAIL_EDGE }
    const thumbnail = await picture
      .resize({ ...edges, fit: 'inside', withoutEnlargement: true })
      .webp()
      .toBuffer()
    return { ...autoOrient, thumbnail }
  } catch {
    return undefined
  }
}
