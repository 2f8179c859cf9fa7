/*
 * Checks how spoken colours, sizes and quantities become cells of a product's matrix. A plan ends
 * in one of three ways: cells with the values to be created, a question about one axis of one
 * entry, or a refusal with a code. The helpers write catalogs and plans as short texts, so that a
 * table row shows a whole case. The last tests cover whether a matrix is needed at all, and the
 * lookup of a cell that exists already.
 */
import { describe, expect, it } from 'vitest'
import {
  hasExplicitSpokenProductMatrixAxis,
  planSpokenProductMatrixAddition,
  resolveExistingSpokenProductMatrixCell,
  type SpokenMatrixEntry,
  type SpokenMatrixRequest,
} from './spokenMatrix'

const values = (names: string) =>
  names === '' ? [] : names.split(' ').map((name) => ({ id: `id-${name}`, name }))

/**
 * The quantity is 1 unless given, even for undefined. An entry without a quantity has to be
 * written out by hand, as the test about counting one piece does.
 */
const said = (axis1Value?: string, axis2Value?: string, quantity = 1): SpokenMatrixEntry => ({
  axis1Value,
  axis2Value,
  quantity,
})

/** Colours and sizes as "黑 白 | M L". */
function plan(
  catalog: string,
  entries: SpokenMatrixEntry[],
  options: Partial<SpokenMatrixRequest> = {},
) {
  const [colors = '', sizes = ''] = catalog.split(' | ')
  return planSpokenProductMatrixAddition({
    catalog: { axis1: values(colors), axis2: values(sizes) },
    entries,
    profile: 'apparel',
    allowStructureOnly: true,
    ...options,
  })
}

/** "+" marks a value to be created, "?" one that nobody named. */
function planText(...args: Parameters<typeof plan>): string {
  // Prices and the list of created values don't show in this text; tests about those compare the
  // plan itself. A decision reads "1 axis1: 深蓝 浅蓝", where 1 is the second entry, for they count
  // from 0.
  const result = plan(...args)
  if (result.kind === 'reject') return result.code
  if (result.kind === 'decision') {
    return `${result.entryIndex} ${result.axis}: ${result.candidates.map(({ name }) => name).join(' ')}`
  }
  const marks = { existing: '', created: '+', default: '?' }
  return result.cells
    .map(({ axis1, axis2, quantity }) =>
      [marks[axis1.kind] + axis1.name, marks[axis2.kind] + axis2.name, quantity].join('/'),
    )
    .join(' ')
}

describe('planning the cells of a spoken request', () => {
  // Entries that mean the same cell are added up: 黑色 in 2xl and 黑 in 两叉 give 2 + 3 = 5 pieces of
  // 黑/XXL. A size's own name goes before its meaning, so 大码 is L only where no 大码 exists. One open
  // question holds up the whole plan, even when another entry is clear.
  it.each([
    [
      'a new product gets what was said',
      '|',
      [said('黑色', 'xl码', 2), said('红')],
      '+黑色/+XL/2 +红/?不分码/1',
    ],
    [
      'another way to say it is the same cell',
      '黑 白 | M XXL',
      [said('黑色', '2xl', 2), said('黑', '两叉', 3)],
      '黑/XXL/5',
    ],
    [
      'a way of speaking makes no new one',
      '黑色 | M 38.5',
      [said('黑色的', '三十八码半')],
      '黑色/38.5/1',
    ],
    ['大码 is an L', '黑 | M L', [said('黑', '大码')], '黑/L/1'],
    ['unless it is a size of its own', '黑 | L 大码', [said('黑', '大码')], '黑/大码/1'],
    ['a homophone is the same colour', '黄 白 | M L', [said('皇色', 'm')], '黄/M/1'],
    ['a colour that the product lacks is new', '黑 深红 | M L', [said('酒红', 'M')], '+酒红/M/1'],
    ['new values are created once', '|', [said('黑', '38'), said('黑色', '三十八码')], '+黑/+38/2'],
    [
      'a height means the size printed with it',
      '黑 | 175/92A 180/96A',
      [said('黑', '175')],
      '黑/175/92A/1',
    ],
    [
      'what is left out and not split stays so',
      '黑 不分色 | M L',
      [said(undefined, 'M')],
      '不分色/M/1',
    ],
    ['the only colour goes without saying', '黑 | M L', [said(undefined, 'M')], '黑/M/1'],
    ['one of several colours does not', '黑 白 | M L', [said(undefined, 'M')], '?不分色/M/1'],
    ['0 pieces are kept', '黑 | M', [said('黑', 'M', 0)], '黑/M/0'],
    [
      'a shade is asked for, never guessed',
      '黑 深蓝 浅蓝 | M',
      [said('黑'), said('蓝色')],
      '1 axis1: 深蓝 浅蓝',
    ],
    ['a lone shade may still be another colour', '黑 深蓝 | M', [said('蓝', 'M')], '0 axis1: 深蓝'],
    [
      'one height of several sizes is asked for',
      '黑 | 175/92A 175/96A',
      [said('黑', '175')],
      '0 axis2: 175/92A 175/96A',
    ],
  ])('%s', (_, catalog, entries, expected) => {
    expect(planText(catalog, entries)).toBe(expected)
  })

  it('follows the choice that settled an earlier question', () => {
    // The choice names its entry, its axis and the ID of the value, so the same words that led to
    // a question now give a cell.
    const selections = [{ entryIndex: 0, axis: 'axis1', id: 'id-浅蓝' }] as const
    expect(planText('深蓝 浅蓝 | M', [said('蓝', 'M')], { selections })).toBe('浅蓝/M/1')
  })

  it('keeps names as spoken where the axes are no colours and sizes', () => {
    const options = { profile: 'general' } as const
    // Case still doesn't matter, but 码 is no longer taken for a size word: 3码 is neither 3 nor 3号
    // and becomes a value of its own.
    expect(planText('原味 | 500ML 3号', [said('原味', '500ml')], options)).toBe('原味/500ML/1')
    expect(planText('原味 | 3号 5号', [said('原味', '3码')], options)).toBe('原味/+3码/1')
  })

  it('lists what must be created, axis by axis', () => {
    // L was named first and twice, yet it is listed once and behind 白, as axis1 comes before
    // axis2.
    expect(plan('黑 | M', [said('黑', 'L'), said('白', 'L')])).toMatchObject({
      createdValues: [
        { axis: 'axis1', name: '白' },
        { axis: 'axis2', name: 'L' },
      ],
    })
  })

  it('fills in missing prices and refuses two prices for one cell', () => {
    const priced = (unitPrice?: number) => ({ ...said('黑', 'M'), unitPrice })
    const defaults = { defaultUnitPrice: 50, defaultArchiveUnitPrice: 99 }
    // The entry without a price joins the cell at 45; the default of 50 would only count if no
    // entry had named one. The archive price was never spoken and comes from its default.
    expect(plan('黑 | M', [priced(45), priced()], defaults)).toMatchObject({
      cells: [{ quantity: 2, unitPrice: 45, archiveUnitPrice: 99 }],
    })
    expect(planText('黑 | M', [priced(45), priced(50)])).toBe('conflicting_cell_prices')
  })

  it('counts one piece where none were named, unless the number matters', () => {
    const entries = [{ axis1Value: '黑', axis2Value: 'M' }]
    expect(planText('黑 | M', entries)).toBe('黑/M/1')
    // Here the plan isn't just for the structure, so a missing quantity is refused instead of read
    // as 1.
    expect(planText('黑 | M', entries, { allowStructureOnly: false })).toBe(
      'spec_quantity_required',
    )
  })
})

it('needs a matrix only when a real colour or size was named', () => {
  // Placeholders such as 不分色 and 均码 don't count as named, with or without blanks around them.
  expect(hasExplicitSpokenProductMatrixAxis([said(), said('不分色', ' 均码 ')])).toBe(false)
  expect(hasExplicitSpokenProductMatrixAxis([said(), said(undefined, 'M')])).toBe(true)
})

// The lookup gives a cell or undefined and asks nothing. It takes 酒红 for 红 when no other red is
// there, where planning would ask about a lone shade, and it fills in a size left out only if
// there is just one.
it.each([
  ['黑 白 | M L', '黑色', 'm码', '黑/M'],
  ['黑 酒红 | M', '红', undefined, '酒红/M'],
  ['深蓝 浅蓝 | M', '蓝', 'M', undefined],
  ['黑 白 | M L', '黑', undefined, undefined],
  ['黑 白 | M L', '红', 'M', undefined],
])('in %s, %s and %s name the cell %s', (catalog, axis1Value, axis2Value, expected) => {
  const [colors = '', sizes = ''] = catalog.split(' | ')
  const cell = resolveExistingSpokenProductMatrixCell({
    catalog: { axis1: values(colors), axis2: values(sizes) },
    profile: 'apparel',
    axis1Value,
    axis2Value,
  })
  expect(cell && `${cell.axis1.name}/${cell.axis2.name}`).toBe(expected)
})
