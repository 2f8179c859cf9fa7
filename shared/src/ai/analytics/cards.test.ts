/*
 * Pins down what a card shows and what the model is told when a card is wrong. Raw figures are
 * checked first, as texts and as changes in percent. Next come the builders, which turn tool
 * arguments into payloads, and last the validators, whose Chinese fault messages are compared word
 * for word and in order. The examples given to the model run through those same validators, so an
 * example and the checks can't drift apart. Payloads are compared with `toEqual`, which treats a
 * field set to undefined like an absent one.
 */
import { describe, expect, it } from 'vitest'
import {
  validateChartCardInput,
  validateInsightCardInput,
  validateListCardInput,
  validateMetricsCardInput,
} from './cardChecks'
import {
  ANALYTICS_CHART_CARD_EXAMPLE,
  ANALYTICS_LIST_CARD_EXAMPLE,
  ANALYTICS_METRICS_CARD_EXAMPLE,
  buildAnalyticsCardToolValidationHint,
} from './cardPrompt'
import { buildInsightCardPayload, buildListCardPayload, buildMetricsCardPayload } from './cards'
import { computeCompareDeltaPercent, formatAnalyticsCardScalar } from './figures'

describe('figures', () => {
  // Halves round away from zero on both sides: 0.125 gives 0.13 and -0.125 gives -0.13. A text is
  // only trimmed, never regrouped.
  it.each([
    [12000, '12,000'],
    [-5, '-5'],
    [1234.5, '1,234.50'],
    [0.125, '0.13'],
    [-0.125, '-0.13'],
    [' 320 ', '320'],
  ])('%j is written %s', (value, text) => {
    expect(formatAnalyticsCardScalar(value)).toBe(text)
  })

  // From 280 to 320 is 40 / 280 = 14.28…%, written +14.3%. The base counts without its sign, so
  // -50 to -25 is a rise of 50%. The sign comes from the unrounded change, which is why 10000 to
  // 9999 reads -0.0%. An empty text counts as 0, whereas '10,000' can't be read as a number and
  // gives no change at all.
  it.each([
    [280, 320, '+14.3%'],
    ['1e4', ' 12000 ', '+20.0%'],
    [100, 100, '0.0%'],
    [200, 150, '-25.0%'],
    [-50, -25, '+50.0%'],
    [10000, 9999, '-0.0%'],
    [800, 799, '-0.1%'],
    [1000, 997.5, '-0.3%'],
    [50, '', '-100.0%'],
    [0, 5, undefined],
    ['10,000', '12,000', undefined],
  ])('from %j to %j is a change of %s', (baseline, current, change) => {
    expect(computeCompareDeltaPercent(baseline, current)).toBe(change)
  })
})

describe('cards built from the arguments of the model', () => {
  it('compare two periods under Chinese names', () => {
    // The label is a column key in English, so the expected Chinese name has to come from the
    // table of labels.
    const compared = { label: 'salesAmount', baseline: 280, current: 320 }
    const shown = { label: '销售额', baseline: '280', current: '320' }
    // A blank change is worked out from the two figures, while one that the model wrote stays as
    // it is, even with fewer decimals.
    const compareMetrics = [
      { ...compared, deltaPercent: ' ' },
      { ...compared, deltaPercent: '+14%' },
    ]
    expect(buildMetricsCardPayload({ summary: ' 小结 ', compareMetrics })).toEqual({
      summary: '小结',
      groups: [
        {
          baselineLabel: '基准',
          currentLabel: '当前',
          metrics: [
            { ...shown, deltaPercent: '+14.3%' },
            { ...shown, deltaPercent: '+14%' },
          ],
        },
      ],
    })
  })

  it('hold the fields of their variant only', () => {
    // One set of arguments serves both variants, which shows that `billNo` and `details` don't
    // leak into a card of rows and that the blank `amount` disappears.
    const args = { billNo: ' XS001 ', details: [' ', '两件'], items: [], amount: '' }
    expect(buildListCardPayload({ ...args, variant: 'document' })).toEqual({
      variant: 'document',
      billNo: 'XS001',
      details: ['两件'],
    })
    // `rows` wasn't given, yet the card holds an empty list for it; `columns` stays undefined.
    expect(buildListCardPayload({ ...args, variant: 'rows' })).toEqual({
      variant: 'rows',
      rows: [],
    })
  })

  it('give no empty advice', () => {
    // The blank recommendation is filtered out, and the empty `caveats` leave no field behind.
    const args = { summary: '缺货', recommendations: ['  ', '补货'], caveats: [] }
    expect(buildInsightCardPayload(args)).toEqual({ summary: '缺货', recommendations: ['补货'] })
  })
})

describe('faults of a card, as the model reads them', () => {
  // Each case gives a validator, a payload and the full list of its faults. The second one shows
  // that checking goes on after a fault, so the model can mend everything in one go. An empty
  // chart series passes, while empty rows or columns of a list don't.
  it.each([
    [
      validateMetricsCardInput,
      { metrics: [] },
      ['metrics 需要 metrics[] 或 groups[] 至少一项非空'],
    ],
    [
      validateMetricsCardInput,
      {
        metrics: [1, { value: {} }],
        groups: [null, { currentLabel: '本月' }, { baselineLabel: '上月', metrics: [{}, 0] }],
      },
      [
        'metrics[0] 必须是对象',
        'metrics[1].label 必填 string',
        'metrics[1].value 必须是 string 或 number',
        'groups[0] 必须是对象',
        'groups[1].baselineLabel 必填 string',
        'groups[1].metrics 必须是非空数组',
        'groups[2].currentLabel 必填 string',
        'groups[2].metrics[0].label 必填 string',
        'groups[2].metrics[0].baseline 必须是 string 或 number',
        'groups[2].metrics[0].current 必须是 string 或 number',
        'groups[2].metrics[1] 必须是对象',
      ],
    ],
    [validateListCardInput, null, ['list.variant 必须是 rows/ranked/document']],
    [validateListCardInput, { variant: 'document' }, ['list.billNo 必填 string']],
    [
      validateListCardInput,
      { variant: 'ranked', items: [{ id: 'p1' }] },
      ['list.items[0].title 必填 string'],
    ],
    [
      validateListCardInput,
      { variant: 'rows', columns: [], rows: [] },
      ['list.columns 必须是非空数组', 'list.rows 不能为空'],
    ],
    [
      validateListCardInput,
      { variant: 'rows', columns: [{ key: 'qty', label: '数量' }], rows: [{ qty: true, x: null }] },
      ['list.rows[0].qty 必须是 string、number 或 null'],
    ],
    [
      validateChartCardInput,
      { kind: 'area', series: 'x' },
      ['chart.kind 必须是 bar/pie/line', 'chart.series 必须是数组'],
    ],
    [validateChartCardInput, { kind: 'bar', series: [] }, []],
    [
      validateChartCardInput,
      { kind: 'bar', series: [{ label: '07-01', value: '980' }] },
      ['chart.series[0].value 必须是有限 number'],
    ],
    [validateInsightCardInput, { summary: ' ' }, ['insight.summary 必填 string']],
  ])('%o finds in %j: %j', (validate, payload, faults) => {
    expect(validate(payload)).toEqual(faults)
  })

  it('come with an example that has none', () => {
    // Were an example faulty, the hint would teach the model the very mistake it is meant to mend.
    expect(validateMetricsCardInput(ANALYTICS_METRICS_CARD_EXAMPLE)).toEqual([])
    expect(validateListCardInput(ANALYTICS_LIST_CARD_EXAMPLE)).toEqual([])
    expect(validateChartCardInput(ANALYTICS_CHART_CARD_EXAMPLE)).toEqual([])
    expect(buildAnalyticsCardToolValidationHint('chart')).toBe(
      'chart 合法示例：{"title":"近30天销售趋势","summary":"按日汇总净销售额","kind":"line",' +
        '"series":[{"label":"07-01","value":1200},{"label":"07-02","value":980}]}',
    )
    expect(buildAnalyticsCardToolValidationHint('decision')).toBe('请按工具 schema 修正参数后重试')
  })
})
