/*
 * Draws wholesalers' slips, photographs each page, reads it back and has the resulting tables
 * judged against the slip. Every judged product adds to one of three counts, and those not right
 * are listed by slip. Only the count of wrong ones is the measured value; the marked ones show in
 * the details.
 */
import type { OcrTableData } from '@corvane/shared/recognition'
import type { Measurement } from '../../../../tools/bench'
import { readPhoto } from './readPhoto'
import { createSlipReader } from './slipReader'
import { photographSlip } from './testSlip'
import { drawWholesalerSlips, type Judgement, judgeSlip } from './testWholesalers'

/** How many products of photographed slips come out as they were written, and how many not without a word. */
export async function measure(): Promise<readonly Measurement[]> {
  const reader = createSlipReader(300_000)
  const counts: Record<Judgement, number> = { right: 0, marked: 0, wrong: 0 }
  const faults: string[] = []
  const slips = drawWholesalerSlips()
  for (const slip of slips) {
    const pages: OcrTableData[] = []
    for (const rows of slip.pages) {
      const photo = await readPhoto(await photographSlip(rows, slip.look))
      const table = photo && (await reader.read(photo))
      // A page that was left out would make the counts look better than the reading is, so the
      // whole measurement stops.
      if (typeof table !== 'object') throw new Error(`No table was found: ${slip.name}`)
      pages.push(table)
    }
    // Taking the first page apart shows the compiler that judgeSlip gets at least one.
    const [first, ...others] = pages
    if (!first) continue
    for (const { judgement, product } of judgeSlip([first, ...others], slip)) {
      counts[judgement]++
      if (judgement !== 'right') faults.push(`${judgement}, ${slip.name}: ${product}`)
    }
  }
  await reader.close()
  const { right, marked, wrong } = counts
  return [
    {
      what: 'products of slips that are wrong without a mark',
      value: wrong,
      wanted: 0,
      details: `${right} right, ${marked} marked, on ${slips.length} slips\n${faults.join('\n')}`,
    },
  ]
}
