import type { Measurement } from '../../../../tools/bench'
import { readPhoto } from './readPhoto'
import { createSlipReader } from './slipReader'
import { makeGoods, photographSlip, SLIP_HEADER } from './testSlip'

const LINES = 40

/** The user stands beside it and waits. */
export async function measure(): Promise<readonly Measurement[]> {
  const photo = await readPhoto(await photographSlip([SLIP_HEADER, ...makeGoods(LINES, 1)]))
  if (!photo) throw new Error('The photo can’t be read')
  const reader = createSlipReader()
  const read = async () => {
    const start = performance.now()
    const table = await reader.read(photo)
    if (typeof table !== 'object' || table.rows !== LINES + 1) throw new Error('Lines are missing')
    return (performance.now() - start) / 1000
  }
  const first = await read()
  const next = await read()
  await reader.close()
  const details = `the first slip, with the models still to load, ${first.toFixed(1)} s`
  return [{ what: `reading a slip of ${LINES} lines, s`, value: next, wanted: 10, details }]
}
