/*
 * Checks how a page becomes a request: the snapshot is normalised, gets an id computed from its
 * content and is wrapped in a payload that the receiver can check again. Most tests change one
 * part of a sample page and compare ids, to show what counts as a different screen. The others
 * follow a payload through JSON and try pages and payloads that must be refused.
 */
import { describe, expect, it } from 'vitest'
import {
  buildScreenAgentRequestPayload,
  normalizeScreenAgentPageSnapshot,
  type ScreenAgentOperable,
  type ScreenAgentPageSnapshot,
  screenAgentRequestPayloadSchema,
} from './requestPayload'

const add: ScreenAgentOperable = { targetRef: 'toolbar/add', type: 'button', label: '新增' }
const paid: ScreenAgentOperable = { targetRef: 'paid', type: 'input', label: '实收', value: null }
/**
 * Left untidy on purpose: a blank before an axis name, and tools unsorted with one given twice.
 * The tests below rely on normalising to remove all of this.
 */
const page: ScreenAgentPageSnapshot<unknown> = {
  context: { specAxes: { axis1: ' 颜色', axis2: '尺码' } },
  operables: [add, paid],
  toolNames: ['configureProductLine', 'addSalesProduct', 'configureProductLine'],
}

function idOf(
  change: Partial<ScreenAgentPageSnapshot<unknown>> = {},
  localDependencies?: unknown,
): string {
  return buildScreenAgentRequestPayload('sales', { ...page, ...change }, localDependencies)
    .snapshotId
}

describe('the snapshot id', () => {
  it('is the same on every device for the same screen', () => {
    // The id is pinned to a literal, so any change in how it is computed fails here, even one that
    // keeps ids consistent with each other.
    expect(idOf({ context: {}, operables: [], toolNames: [] })).toBe('sa1_fa1969c0')
  })

  it('ignores the order of fields, the order of tools and fields without a value', () => {
    // Also differs from the sample page in the blank before 颜色 and in the repeated tool, and
    // neither changes the id.
    const same = {
      toolNames: ['addSalesProduct', 'configureProductLine'],
      operables: [
        { label: '新增', lineRef: undefined, type: 'button', targetRef: add.targetRef },
        paid,
      ],
      context: { specAxes: { axis2: '尺码', axis1: '颜色' } },
    } as const
    expect(idOf(same)).toBe(idOf())
  })

  it('changes with everything that the answer may depend on', () => {
    // The order of operables counts, although that of tools doesn't. Local dependencies that are
    // missing, {} or null give three different ids.
    const ids = [
      idOf(),
      idOf({ operables: [paid, add] }),
      idOf({ operables: [add, { ...paid, value: 5 }] }),
      idOf({ context: { specAxes: { axis1: '款式', axis2: '尺码' } } }),
      idOf({ toolNames: ['addSalesProduct'] }),
      idOf({}, {}),
      idOf({}, null),
      idOf({}, { remark: '月底' }),
      idOf({}, { remark: '月初' }),
    ]
    // Equal sizes mean that no two of the ids are the same, not merely that each differs from the
    // first.
    expect(new Set(ids).size).toBe(ids.length)
  })
})

describe('the payload', () => {
  it('passes its own check after its way through the network', () => {
    const payload = buildScreenAgentRequestPayload('sales', page, { remark: '只留在本机' })
    // The way through JSON drops fields whose value is undefined, so the check has to accept a
    // payload without them.
    const received: unknown = JSON.parse(JSON.stringify(payload))
    expect(screenAgentRequestPayloadSchema.parse(received)).toEqual(payload)
    expect(payload.snapshot.toolNames).toEqual(['addSalesProduct', 'configureProductLine'])
    // The remark goes into the id, as the test above shows, but its text must not leave the
    // device.
    expect(JSON.stringify(payload)).not.toContain('只留在本机')
  })

  it.each([
    ['home', page, 'unregistered_screen_agent_screen:home'],
    ['sales', { ...page, operables: [add, add] }, 'duplicate_or_empty_target_ref:toolbar/add'],
    [
      'sales',
      { ...page, toolNames: ['removeLines', 'addProduct'] },
      'tool_not_allowed_on_screen:sales:addProduct',
    ],
  ])('%s refuses a screen that contradicts itself: %#', (screenId, snapshot, message) => {
    // Given a string, toThrow looks for it anywhere within the error message.
    expect(() => normalizeScreenAgentPageSnapshot(screenId, snapshot)).toThrow(message)
  })

  it('of another version, screen or shape is refused', () => {
    const payload = buildScreenAgentRequestPayload('sales', page)
    const { snapshot } = payload
    // Each entry alters one thing in an accepted payload. 'inventoryCheck' is a registered screen,
    // so that payload is refused because its content doesn't fit the screen, not because the name
    // is unknown.
    const wrong = [
      { ...payload, protocolVersion: 7 },
      { ...payload, screenId: 'inventoryCheck' },
      { ...payload, snapshot: { ...snapshot, extra: 1 } },
      { ...payload, snapshot: { ...snapshot, operables: [{ ...add, type: 'link' }] } },
    ]
    for (const value of wrong) {
      expect(screenAgentRequestPayloadSchema.safeParse(value).success).toBe(false)
    }
  })
})
