import sharp from 'sharp'

/** Photographs what is drawn as SVG, tilted by so many degrees. The answer is a data address. */
export async function photograph(svg: string, tilt = 0): Promise<string> {
  // Strangers' files may not be of this kind.
  sharp.unblock({ operation: ['VipsForeignLoadSvgBuffer'] })
  const photo = sharp(Buffer.from(svg))
    .rotate(tilt, { background: '#5b4a3c' })
    .jpeg({ quality: 80 })
  return `data:image/jpeg;base64,${(await photo.toBuffer()).toString('base64')}`
}
