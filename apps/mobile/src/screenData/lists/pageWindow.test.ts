/*
 * Checks the window of a paged list against reads that each test answers by hand, in the order it
 * chooses, and against a fake clock for the debounce. openWindow records every request together
 * with the means to answer or fail it. The tests then compare how many requests were made, their
 * range, and a short form of the state.
 */
import { Subject } from 'rxjs'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { DocumentListPageRequest } from '../../queries/documents/listPage'
import {
  createDocumentPageWindow,
  type DocumentListBrowseEntry,
  type DocumentPage,
} from './pageWindow'
import type { DocumentRow } from './rowKeys'

interface Asked extends DocumentListPageRequest {
  readonly answer: (rows: readonly number[], hasMore?: boolean) => Promise<void>
  readonly fail: () => Promise<void>
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

function openWindow(entry?: DocumentListBrowseEntry) {
  const changes = new Subject<void>()
  const asked: Asked[] = []
  const pageWindow = createDocumentPageWindow<DocumentRow>({
    scope: 'sales_orders',
    pageSize: 2,
    changes,
    entry,
    fetchPage: (request) =>
      new Promise<DocumentPage<DocumentRow>>((resolve, reject) => {
        asked.push({
          ...request,
          answer: async (rows, hasMore = true) => {
            resolve({ rows: rows.map((row) => ({ id: '', billNo: `${row}` })), hasMore })
            // Advancing by nothing still runs the waiting promise callbacks, so the state has
            // settled before the test goes on.
            await vi.advanceTimersByTimeAsync(0)
          },
          fail: async () => {
            reject(new Error('disk'))
            await vi.advanceTimersByTimeAsync(0)
          },
        })
      }),
  })
  const close = pageWindow.open()
  // Leaves out flags that are false, so an expectation of rows alone also says that nothing is
  // loading and nothing has failed.
  const shown = () => {
    const { rows, loading, isLoadingMore, failure } = pageWindow.state.getState()
    return {
      rows: rows.map(({ billNo }) => billNo).join(),
      ...(loading && { loading }),
      ...(isLoadingMore && { isLoadingMore }),
      ...(failure && { failed: failure.of }),
    }
  }
  const latest = () => asked.at(-1) ?? expect.fail('nothing was asked')
  return { ...pageWindow, changes, asked, latest, shown, close }
}

it('adds further pages, each document once, and asks for what follows the loaded ones', async () => {
  const list = openWindow()
  // Ignored, as the first page is still being read.
  list.loadMore()
  expect(list.asked).toHaveLength(1)
  await list.latest().answer([9, 8])
  list.loadMore()
  list.loadMore()
  expect(list.asked).toHaveLength(2)
  expect(list.shown()).toEqual({ rows: '9,8', isLoadingMore: true })
  // 8 comes a second time and is dropped. Three rows are loaded then, so the next page starts at 3
  // and not at 4.
  await list.latest().answer([8, 7])
  expect(list.shown()).toEqual({ rows: '9,8,7' })
  list.loadMore()
  expect(list.latest()).toMatchObject({ offset: 3, limit: 2 })
  await list.latest().answer([6], false)
  list.loadMore()
  expect(list.asked).toHaveLength(3)
})

it('drops what it is reading when a table changes, and reads all that was loaded once it is quiet', async () => {
  const list = openWindow()
  await list.latest().answer([9, 8])
  list.loadMore()
  const overtaken = list.latest()
  list.changes.next()
  await overtaken.answer([7, 6])
  // Does nothing: since the change the window counts as busy, until it has been read again.
  list.loadMore()
  await vi.advanceTimersByTimeAsync(100)
  list.changes.next()
  // The second change started the wait anew, so 249 ms after the first one there is still no
  // request; the next millisecond completes the 150.
  await vi.advanceTimersByTimeAsync(149)
  expect(list.asked).toHaveLength(2)
  await vi.advanceTimersByTimeAsync(1)
  expect(list.latest()).toMatchObject({ offset: 0, limit: 2 })
  // A read that follows a change shows no loading, unlike one by refresh.
  expect(list.shown()).toEqual({ rows: '9,8' })
  await list.latest().answer([10, 9])
  expect(list.shown()).toEqual({ rows: '10,9' })
})

it('ends the loading of a first page that a change has overtaken with the next one', async () => {
  const list = openWindow()
  list.changes.next()
  await list.latest().answer([9])
  // The overtaken answer returns before it touches the state, so loading stays on for the read to
  // come.
  expect(list.shown()).toEqual({ rows: '', loading: true })
  await vi.advanceTimersByTimeAsync(150)
  await list.latest().answer([10, 9])
  expect(list.shown()).toEqual({ rows: '10,9' })
})

it('never merges a further page into a list that was refreshed meanwhile', async () => {
  const list = openWindow()
  await list.latest().answer([9, 8])
  list.loadMore()
  const overtaken = list.latest()
  list.refresh()
  expect(list.shown()).toEqual({ rows: '9,8', loading: true })
  await list.latest().answer([10, 9])
  // The older request is answered last, which is the order in which it could do harm.
  await overtaken.answer([7, 6])
  expect(list.shown()).toEqual({ rows: '10,9' })
})

it('keeps what is shown when a page fails, and tries that page again', async () => {
  const list = openWindow()
  await list.latest().fail()
  expect(list.shown()).toEqual({ rows: '', failed: 'window' })
  list.retry()
  await list.latest().answer([9, 8])
  list.loadMore()
  await list.latest().fail()
  expect(list.shown()).toEqual({ rows: '9,8', failed: 'more' })
  // After a failed further page, retry asks for that page again and not for the whole window.
  list.retry()
  expect(list.latest()).toMatchObject({ offset: 2 })
  await list.latest().answer([7])
  expect(list.shown()).toEqual({ rows: '9,8,7' })

  list.changes.next()
  await vi.advanceTimersByTimeAsync(150)
  await list.latest().fail()
  expect(list.shown()).toEqual({ rows: '9,8,7', failed: 'window' })
})

it('opens again as deep as it was and at the same document, and does nothing once closed', async () => {
  const anchor = { billNo: '5', dateMs: 1, createdAtMs: 1, offset: -40 }
  const entry: DocumentListBrowseEntry = { queryKey: 'sales', loadedCount: 120, anchor }
  const list = openWindow(entry)
  // The remembered 120 rows outweigh the page size of 2.
  expect(list.latest()).toMatchObject({ offset: 0, limit: 120, anchor })
  list.close()
  await list.latest().answer([9])
  // The answer came after closing; had it counted, the entry would now remember a single row.
  expect(entry.loadedCount).toBe(120)
  list.refresh()
  list.changes.next()
  await vi.advanceTimersByTimeAsync(150)
  expect(list.asked).toHaveLength(1)
})
