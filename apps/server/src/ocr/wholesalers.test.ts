/*
 * Checks the judging of wholesalers' slips without any photo: the written pages are turned
 * straight into tables and judged against their slip. What fails here is therefore not the fault
 * of reading a picture.
 */
import type { OcrTableData } from '@corvane/shared/recognition'
import { toOcrTable } from '@corvane/shared/slip-reader'
import { expect, it } from 'vitest'
import { drawWholesalerSlips, judgeSlip } from './testWholesalers'

const NOWHERE = { left: 0, right: 0, top: 0, bottom: 0 }

/** As a reader without faults would read it. */
function readPage([header = [], ...rows]: readonly (readonly string[])[]): OcrTableData {
  const columns = header.map((text) => ({ ...NOWHERE, header: text }))
  const cells = rows.map((row) =>
    row.map((text) => (text === '' ? undefined : { ...NOWHERE, text, confidence: 1 })),
  )
  return toOcrTable({ columns, rows: cells }, 0)
}

it('buys what wholesalers write, in all their styles, and asks for what only they understand', () => {
  for (const slip of drawWholesalerSlips()) {
    const [first = [], ...others] = slip.pages
    const faults = judgeSlip([readPage(first), ...others.map(readPage)], slip)
      .filter(({ judgement }) => judgement !== 'right')
      .map(({ judgement }) => judgement)
    // An ambiguous slip must give exactly two marked products and no wrong one; any other slip
    // must come out right throughout.
    expect(faults, slip.name).toEqual(slip.isAmbiguous ? ['marked', 'marked'] : [])
  }
})
