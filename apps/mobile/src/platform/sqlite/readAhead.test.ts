import fc from 'fast-check'
import { expect, test } from 'vitest'
import { ReadAhead } from './readAhead'

const PAGE = 4096
const PAGES = 60

test('every page is as the file has it, whatever was read and written before', () => {
  const steps = fc.array(
    fc.record({
      page: fc.integer({ min: 0, max: PAGES - 1 }),
      pagesInTurn: fc.integer({ min: 1, max: 20 }),
      isWrite: fc.boolean(),
    }),
    { minLength: 10, maxLength: 40 },
  )
  fc.assert(
    fc.property(steps, (given) => {
      const file = Uint8Array.from({ length: PAGE * PAGES }, (_, at) => at / PAGE)
      const readAhead = new ReadAhead((_, bytes, offset) => readFile(file, bytes, offset))
      for (const { page, pagesInTurn, isWrite } of given) {
        if (isWrite) {
          readAhead.forget(1)
          file.fill(page + pagesInTurn + 100, page * PAGE, (page + 1) * PAGE)
          continue
        }
        for (let next = page; next < Math.min(page + pagesInTurn, PAGES); next++) {
          const data = new Uint8Array(PAGE)
          if (!readAhead.read(1, data, next * PAGE)) readFile(file, data, next * PAGE)
          expect(data[0]).toBe(file[next * PAGE])
          expect(data.at(-1)).toBe(file[next * PAGE])
        }
      }
    }),
  )
})

test('a table and its index, read in turns, take a call for every eight pages', () => {
  const file = new Uint8Array(PAGE * PAGES)
  let calls = 0
  const readAhead = new ReadAhead((_, bytes, offset) => {
    calls += 1
    return readFile(file, bytes, offset)
  })
  for (let page = 0; page < 25; page++) {
    for (const start of [0, 30]) {
      if (!readAhead.read(1, new Uint8Array(PAGE), (start + page) * PAGE)) calls += 1
    }
  }
  expect(calls).toBe(8)
})

function readFile(file: Uint8Array, bytes: Uint8Array, offset: number): boolean {
  const found = file.subarray(offset, offset + bytes.length)
  bytes.fill(0).set(found)
  return found.length === bytes.length
}
