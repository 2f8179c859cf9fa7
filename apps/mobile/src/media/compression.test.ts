/*
 * Runs the compression against a pretend camera whose file sizes are computed from edge and
 * quality. The tests can so fix which attempt is accepted, how many were made, and which files are
 * left at the end.
 */
import { expect, it, test } from 'vitest'
import { compressImageForUpload, type PhotoTools, prepareLocalImageForOcr } from './compression'

/** Files whose size follows from how they were made. */
function camera(sizeOf: (edge: number, quality: number) => number) {
  const made: string[] = []
  const kept = new Set<string>()
  const read = async (uri: string) => {
    const [, edge = '', quality = ''] = uri.split('@')
    return sizeOf(Number(edge), Number(quality))
  }
  const tools: PhotoTools = {
    async shrink(_source, edge, quality) {
      const uri = `photo@${edge}@${quality}`
      made.push(uri)
      kept.add(uri)
      return uri
    },
    readSize: read,
    readDataUrl: async (uri) => `data:${uri},${'x'.repeat(await read(uri))}`,
    discard: async (uri) => void kept.delete(uri),
  }
  return { tools, made, kept }
}

// The last column counts the files made. At 400,000 times the quality, 0.5 gives 200,000 and is
// accepted; at 200 times the edge, 960 gives 192,000. Where no size is accepted, the last attempt
// is still returned.
test.each<[string, (edge: number, quality: number) => number, string, number]>([
  ['small already', () => 204_800, 'photo@1600@0.82', 1],
  ['good once it is paler', (_, quality) => 400_000 * quality, 'photo@1600@0.5', 5],
  ['good once it is smaller', (edge) => edge * 200, 'photo@960@0.5', 7],
  ['always too large', (edge) => 300_000 + edge, 'photo@480@0.5', 9],
])('a photo for the shop that is %s', async (_name, sizeOf, uri, attempts) => {
  const { tools, made, kept } = camera(sizeOf)
  expect((await compressImageForUpload('camera', tools)).uri).toBe(uri)
  expect(made).toHaveLength(attempts)
  expect([...kept]).toEqual([uri])
})

it('sends the slip as it was measured, and leaves no file behind', async () => {
  // Only the accepted file has 9 bytes, so nine x's in the result show that this very file was
  // read.
  const { tools, kept } = camera((edge, quality) => (edge === 1600 && quality < 0.6 ? 9 : 600_000))
  const image = await prepareLocalImageForOcr('camera', tools)
  expect(image).toBe('data:photo@1600@0.58,xxxxxxxxx')
  expect(kept.size).toBe(0)
})

it('goes on where one attempt fails, and says why when all do', async () => {
  // A size of 0 counts as a failed attempt, so the search moves on to edge 1200.
  const { tools } = camera((edge) => (edge === 1600 ? 0 : 100))
  expect((await compressImageForUpload('camera', tools)).uri).toBe('photo@1200@0.5')
  const broken = camera(() => Number.NaN)
  await expect(compressImageForUpload('camera', broken.tools)).rejects.toThrow('图片大小')
})
