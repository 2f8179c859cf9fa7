/*
 * Checks findLine against a search that knows only T1003, with a mocked log whose entries can be
 * counted.
 */
import { expect, it, vi } from 'vitest'
import { findLine } from './sizeDetach'

const shirt = { id: '1', businessId: 'b1', code: 'T1003' }
const find = async (keyword: string) => (keyword === 'T1003' ? [shirt] : [])

function search(keyword: string, size?: string) {
  const log = { debug: vi.fn(), info: vi.fn() }
  return { log, found: findLine({ itemId: 'l1', keyword, size }, find, log) }
}

it('takes a size off the item number when that finds the product, and writes down how', async () => {
  const { found, log } = search('T1003170')
  expect(await found).toEqual({
    line: { itemId: 'l1', keyword: 'T1003', size: '170' },
    matches: [shirt],
  })
  // The count of the first search is null here because each stage reports only its own figures.
  expect(log.info.mock.calls.at(-1)).toEqual([
    expect.objectContaining({ LLM款号: 'T1003170', 最终款号: 'T1003', 首搜命中数: null }),
    '剥离后再搜命中',
  ])
})

it('leaves a number that is known, one beside its size, and one that nobody knows', async () => {
  const known = search('T1003')
  expect(await known.found).toMatchObject({ line: { keyword: 'T1003' }, matches: [shirt] })
  expect([known.log.debug.mock.calls.length, known.log.info.mock.calls.length]).toEqual([1, 0])
  // The same number as above, but the size M beside it keeps 170 from being taken off, so T1003 is
  // not tried.
  expect((await search('T1003170', 'M').found).matches).toEqual([])
  expect(await search('K777').found).toMatchObject({ line: { keyword: 'K777' }, matches: [] })
})
