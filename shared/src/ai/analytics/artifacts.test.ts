/*
 * Checks how card payloads are read, refused and summed up. One valid payload per card type feeds
 * the shared cases, and the others change a single detail to show whether it is mended, dropped or
 * reported.
 */
import { describe, expect, it } from 'vitest'
import {
  ANALYTICS_PRODUCTION_ARTIFACT_TYPES,
  type AnalyticsArtifactType,
  coerceAnalyticsCardPayload,
  isRenderableAnalyticsArtifact,
  summarizeArtifactTitles,
} from './artifacts'

const line = { itemId: 'l1', keyword: 'K305', quantity: 1, status: 'multiple' }
const option = { id: 'p1', label: 'K305', displayMeta: { price: 59, inventory: 3 } }
/**
 * The Record type demands a sample for each card type, so a new type can't be added without one
 * here.
 */
const payloads: Record<AnalyticsArtifactType, object> = {
  metrics: { metrics: [{ label: '销售额', value: 12000, tone: 'positive' }] },
  list: {
    variant: 'rows',
    columns: [{ key: 'qty', label: 'Qty' }],
    rows: [{ qty: true, sizes: ['M', 'L'] }],
  },
  chart: { kind: 'pie', series: [] },
  insight: { summary: '缺货', caveats: ['只含本店'] },
  decision: { mode: 'resolve', items: [{ ...line, options: [option] }] },
}
const types = ANALYTICS_PRODUCTION_ARTIFACT_TYPES

describe('a card that arrived', () => {
  it.each(types)('is shown the same when it is read twice: %s', (cardType) => {
    const once = coerceAnalyticsCardPayload(cardType, payloads[cardType])
    expect(once.validationErrors).toEqual([])
    // Payloads may be read again after they were coerced, so a second pass must change nothing.
    expect(coerceAnalyticsCardPayload(cardType, once.payload)).toEqual(once)
    // The list is left out because its rows and headers are rewritten on the first pass, as the
    // next test shows.
    if (cardType !== 'list') expect(once.payload).toEqual(payloads[cardType])
  })

  it('shows a table with headers and cells that people can read', () => {
    // The header Qty gives way to 数量, true becomes 是, and the list of sizes turns into JSON text.
    expect(coerceAnalyticsCardPayload('list', payloads.list).payload).toEqual({
      variant: 'rows',
      columns: [{ key: 'qty', label: '数量' }],
      rows: [{ qty: '是', sizes: '["M","L"]' }],
    })
  })

  it('loses extras that a screen would break on, and keeps its message', () => {
    // The footnote is an object and the caveats are bare text. Both vanish without an error, while
    // the summary stays.
    const payload = { summary: '缺货', footnote: { text: '注' }, caveats: '只含本店' }
    expect(coerceAnalyticsCardPayload('insight', payload)).toEqual({
      payload: { summary: '缺货' },
      validationErrors: [],
    })
  })

  // 'table' is no card type. 'constructor' is a name that every plain object inherits, so it would
  // pass if the readers were looked up with `in` instead of Object.hasOwn.
  it.each([...types, 'table', 'constructor'])('is not shown without content: %s', (cardType) => {
    expect(isRenderableAnalyticsArtifact({ cardType, payload: null })).toBe(false)
    expect(isRenderableAnalyticsArtifact({ cardType, payload: {} })).toBe(false)
  })

  it('offers no choice that nobody can read', () => {
    // The option has an id but no label. The fault's place is the card type and the path to the
    // field, joined by dots.
    const payload = { mode: 'resolve', items: [{ ...line, options: [{ id: 'p1' }] }] }
    expect(coerceAnalyticsCardPayload('decision', payload).validationErrors).toEqual([
      'decision.items.0.options.0.label 格式不正确',
    ])
  })
})

it('sums up the cards of a turn by their titles', () => {
  // A blank title is trimmed away, which leaves none and gives the general text.
  expect(summarizeArtifactTitles([{ title: ' ' }])).toBe('[已展示分析卡片]')
  const titles = [{ title: '近30天经营概况' }, { title: ' 畅销款 TOP10 ' }]
  expect(summarizeArtifactTitles(titles)).toBe('[分析卡片] 近30天经营概况；畅销款 TOP10')
})
