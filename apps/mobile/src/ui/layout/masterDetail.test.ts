/*
 * Checks the choice between pane and screen when an item is opened, and the edges that a detail
 * keeps clear of, with plain calls and no rendering.
 */
import { describe, expect, it } from 'vitest'
import { detailPageEdges, openMasterDetailItem } from './masterDetail'

describe('a document of a list', () => {
  const orders = { sale: 'S1', draft: 'D1' }
  it.each([
    {
      where: 'beside its list in a wide window',
      isWideLayout: true,
      item: orders.sale,
      way: 'pane',
    },
    { where: 'as a screen in a narrow one', isWideLayout: false, item: orders.sale, way: 'screen' },
    {
      where: 'as a screen if no pane can show it',
      isWideLayout: true,
      item: orders.draft,
      way: 'screen',
    },
  ])('opens $where', ({ isWideLayout, item, way }) => {
    // Both callbacks write to one list, so the comparison also fails if an item opens twice or not
    // at all.
    const opened: string[] = []
    openMasterDetailItem({
      isWideLayout,
      item,
      // Gives false for 'D1', which counts as having no selection: the draft goes to its screen
      // even in a wide window.
      toSelection: (id) => id.startsWith('S') && { id },
      setSelection: ({ id }) => opened.push(`pane ${id}`),
      navigate: (id) => opened.push(`screen ${id}`),
    })
    expect(opened).toEqual([`${way} ${item}`])
  })
})

it('a detail keeps clear of the system buttons unless its footer or its page does', () => {
  expect(detailPageEdges('stack', false)).toEqual(['left', 'right', 'bottom'])
  expect(detailPageEdges('stack', true)).toEqual(['left', 'right'])
  expect(detailPageEdges('pane', false)).toEqual([])
})
