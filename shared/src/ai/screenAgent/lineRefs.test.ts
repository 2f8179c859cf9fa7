/*
 * Checks how a control's path or a tool's arguments lead back to a product line. The first table
 * feeds paths to the parser alone; the second test sends whole steps through the resolver, which
 * looks the line up among the snapshot's targets.
 */
import { describe, expect, it } from 'vitest'
import { parseScreenAgentLineRef, resolveScreenAgentAppliedEffect } from './lineRefs'

describe('the line that a step touched', () => {
  // The path is split at raw slashes before it is decoded, so "a%2Fb+c" stays one segment and its
  // plus sign survives. "%E9%BB%9" is a broken escape and gives undefined instead of throwing.
  it.each([
    ['cart/lines/abc/qty', 'abc'],
    ['rows/a%2Fb+c/qty', 'a/b+c'],
    ['rows/%E9%BB%91/cost', '黑'],
    ['rows/%E9%BB%9/qty', undefined],
    ['cart/lines/', undefined],
    ['cartlines/x', undefined],
    ['rowsx/y', undefined],
  ])('%s belongs to %s', (targetRef, lineRef) => {
    expect(parseScreenAgentLineRef(targetRef)).toBe(lineRef)
  })

  it('is reported only when the snapshot knows it', () => {
    const targets = [{ lineRef: 'a', itemId: 'item-1', label: '2001' }]
    const configure = { op: 'invoke', toolName: 'configureProductLine', args: { lineRef: 'a' } }
    // This tool names its lines in `lineRefs`, so there is no single `lineRef` to report, even
    // with one line in the list.
    const remove = { op: 'invoke', toolName: 'removeLines', args: { lineRefs: ['a'] } }
    const effects = [
      resolveScreenAgentAppliedEffect({ op: 'tap', targetRef: 'rows/a/delete' }, 0, targets),
      resolveScreenAgentAppliedEffect({ ...configure, op: 'invoke' }, 1, targets),
      resolveScreenAgentAppliedEffect({ ...remove, op: 'invoke' }, 2, targets),
      resolveScreenAgentAppliedEffect({ op: 'tap', targetRef: 'rows/b/delete' }, 3, targets),
    ]
    expect(effects).toStrictEqual([
      { stepIndex: 0, itemId: 'item-1', label: '2001' },
      { stepIndex: 1, itemId: 'item-1', label: '2001' },
      { stepIndex: 2 },
      { stepIndex: 3 },
    ])
  })
})
