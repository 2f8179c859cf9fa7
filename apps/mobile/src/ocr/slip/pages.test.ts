/*
 * Checks when readPages asks for another page, how pages are joined, and what becomes of those
 * that can't be read. The helper read plays the part of the recogniser and of the user: photos are
 * names looked up in a record, and the pages still to be offered are taken from a list one at a
 * time.
 */
import type { OcrTableData } from '@corvane/shared/recognition'
import { expect, it, test } from 'vitest'
import { readPages } from './pages'
import { OcrRecognitionError } from './recognition'

/**
 * Each string is a row with its cells parted by bars, below a header row that is always added. A
 * leading bar makes an empty first cell, and a row such as '合计' has a single cell.
 */
function tableOf(...rows: readonly string[]): OcrTableData {
  const cells = ['款号|颜色|数量|单价', ...rows].flatMap((row, startRow) =>
    row.split('|').map((text, startCol) => ({
      ...{ startRow, endRow: startRow, startCol, endCol: startCol },
      ...{ text, confidence: 1 },
    })),
  )
  return { rows: rows.length + 1, cols: 4, cells, metadata: { source: 'test', confidence: 1 } }
}

/** The pages by the names of their photos; one that isn't there can't be read. */
async function read(
  pages: Readonly<Record<string, OcrTableData>>,
  chosen: readonly string[],
  next: readonly string[] = [],
) {
  // A copy, as splice takes the offered pages out. Once it is empty the answer is an empty list,
  // which stands for a user who has no other page.
  const others = [...next]
  let asked = 0
  const { table, notices } = await readPages(chosen, {
    recognize: async (photo) => {
      const page = pages[photo]
      if (page) return { table: page, source: 'cloud', notice: undefined }
      throw new OcrRecognitionError('未识别到表格', 'PARSE_FAILURE', false)
    },
    tellProgress: () => undefined,
    askForNext: async () => {
      asked++
      return others.splice(0, 1)
    },
  })
  return { texts: table.cells.map(({ text }) => text).join(' '), notices, asked }
}

// One page is chosen and one more is on offer. '共3页' on both asks twice, the second time in vain,
// while a total on the second page ends the asking after one. A total on the first page asks for
// nothing, so the second is never read.
test.each<[says: string, last: string, asked: number]>([
  ['共2页', '共2页', 1],
  ['共3页', '共3页', 2],
  ['本页小计', '合计', 1],
  ['本页小计', '本页小计', 2],
  ['过次页', '总计', 1],
  ['合计', '', 0],
])(
  'after a page that says %s, and one that says %s, another is asked for %i times',
  async (says, last, asked) => {
    const pages = { a: tableOf('K1|红|1|5', says), b: tableOf('|黑|2|5', last) }
    const slip = await read(pages, ['a'], ['b'])
    expect(slip.asked).toBe(asked)
    // The second page's row has no goods code of its own: joining has to carry K1 over from the
    // page before.
    if (asked > 0) expect(slip.texts).toContain('K1 黑 2 5')
  },
)

// The first page ends in a page subtotal, which would ask for more had it been chosen alone. With
// three chosen, nobody is asked.
it('buys the pages that can be read, and tells which can’t', async () => {
  const pages = { a: tableOf('K1|红|1|5', '本页小计'), c: tableOf('K2|红|2|5') }
  expect(await read(pages, ['a', 'b', 'c'])).toMatchObject({
    texts: expect.stringContaining('K2 红 2 5'),
    notices: ['第 2 张没有带入：未识别到表格'],
    asked: 0,
  })
  await expect(read(pages, ['x'])).rejects.toThrow('未识别到表格')
})
