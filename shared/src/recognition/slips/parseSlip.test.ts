import { expect, it, test } from 'vitest'
import { cleanBusinessPrefixes, parseBusinessNumber } from './businessFields'
import { parsePurchaseOcrTable } from './parseSlip'
import { tableOf } from './testTable'

const HEADER = '款号|名称|数量|单价|金额'
const parseLine = (line: string) => parsePurchaseOcrTable(tableOf(HEADER, line))

test.each<[string, object]>([
  ['K100|卫衣|3|12.5|37.5', { productIdentifier: 'K100__卫衣', amount: 37.5, issues: [] }],
  ['K100|卫衣|2x5=10|¥1,280.00|', { quantity: 10, unitPrice: 1280, amount: 12800 }],
  ['补K100|(童装)卫衣|3|12⁵|', { productIdentifier: 'K100__卫衣', unitPrice: 12.5 }],
  ['K100|卫衣|3|12.5|37.52', { issues: [{ code: 'AMOUNT_MISMATCH' }] }],
  ['K100|卫衣|2.5|12|', { issues: [{ code: 'INVALID_QUANTITY' }] }],
  ['K100|卫衣||12|60', { quantityMissing: true, issues: [{ code: 'AMOUNT_MISMATCH' }] }],
  // Neither 4548 nor 32: the user is asked.
  ['K100|卫衣|3|45/48|', { unitPrice: undefined, issues: [{ code: 'INVALID_PRICE' }] }],
  ['K100|卫衣|3+2|45|', { quantity: 0, issues: [{ code: 'INVALID_QUANTITY' }] }],
  [
    'K100(退)|卫衣|3|12|',
    { productIdentifier: 'K100__卫衣', issues: [{ code: 'SUSPECTED_RETURN_PREFIX' }] },
  ],
])('reads %s', (line, expected) => {
  expect(parseLine(line).items).toMatchObject([expected])
})

test.each([
  ['K100|卫衣|-2|12|', ['第2行: 检测到退货行']],
  ['合计||30||1200', []],
  ['K100|卫衣|?|?|', ['第2行: 数量和单价都无效：K100 卫衣 ? ?']],
  ['||||', []],
])('%s is no line of goods', (line, warnings) => {
  const leftOut = warnings.length
  expect(parseLine(line)).toMatchObject({ items: [], warnings, leftOut, errors: [] })
})

test.each(['半身裙(退)', '西装（退2件）', '衬衫退', '卫衣 (次品退回)', '[退货]大衣'])(
  'asks whether %s goes back',
  (name) => {
    const [item] = parseLine(`K100|${name}|3|12|`).items
    expect(item?.issues).toMatchObject([{ code: 'SUSPECTED_RETURN_PREFIX' }])
  },
)

test.each(['特价不退', '退潮蓝衬衫', '褪色牛仔裤', '大衣(可退换)', '退休老人装'])(
  'buys %s',
  (name) => {
    expect(parseLine(`K100|${name}|3|12|`).items).toMatchObject([{ issues: [] }])
  },
)

it('keeps a colour or size of which neither pieces nor price were read', () => {
  const slip = tableOf('款号|颜色|M|L|单价', 'K1|红|?|2|?', 'K2|黑|?||?')
  const { items, leftOut } = parsePurchaseOcrTable(slip)
  const issues = (own: (typeof items)[number]) => own.issues.map(({ code }) => code).join()
  expect(items.map((own) => [own.productIdentifier, own.sizeName, issues(own)])).toEqual([
    ['K1', 'M', 'INVALID_QUANTITY,INVALID_PRICE'],
    ['K1', 'L', 'INVALID_PRICE'],
    ['K2', 'M', 'INVALID_QUANTITY,INVALID_PRICE'],
  ])
  expect(leftOut).toBe(0)
})

it('finds the columns under the names that suppliers give them', () => {
  const slip = tableOf('华美服饰', '货号|品名|单位|数量单价', 'K100|卫衣|件|5 12|')
  expect(parsePurchaseOcrTable(slip).items).toMatchObject([
    { productIdentifier: 'K100__卫衣__件', quantity: 5, unitPrice: 12, amount: 60 },
  ])
  const { items, errors } = parsePurchaseOcrTable(tableOf('款号|数量', 'K100|5'))
  expect([items, errors]).toEqual([[], ['缺少必需列: 单价']])
})

it.each([
  ['款号|数量|单价|备注', 'K1|5|10|注：少一件', 'K2|5|10|退货', 'K3|-5|10|', '|10||合计'],
  ['款号|S|M|单价|备注', 'K1|2|3|10|注：少一件', 'K2|2|3|10|退货', 'K3|-2|-3|10|', '|4|6||合计'],
])('buys goods with a note, and none that went back: %s', (...lines) => {
  const { items, leftOut } = parsePurchaseOcrTable(tableOf(...lines))
  expect(new Set(items.map(({ productIdentifier }) => productIdentifier))).toEqual(new Set(['K1']))
  expect(leftOut).toBeGreaterThanOrEqual(2)
})

test.each([
  ['退', 0],
  ['摘要：退 材质：棉', 0],
  ['次品退换', 0],
  ['第十三天退货', 0],
  ['昨天退货', 0],
  ['退2件', 1],
  ['特价不退货', 1],
  ['特价不接受退换', 1],
  ['7天退换', 1],
  ['半个月退换', 1],
  ['三天内退货', 1],
  ['售出不予退换', 1],
  ['七天无理由退货', 1],
])('of goods with the remark %s it buys %i', (remark, bought) => {
  const { items } = parsePurchaseOcrTable(tableOf('款号|数量|单价|备注', `K1|5|10|${remark}`))
  expect(items).toHaveLength(bought)
})

it('reads two tables side by side one after the other', () => {
  const half = '款号|数量|单价'
  const slip = tableOf(`${half}|${half}`, 'K1|2|10|K2|3|20', 'K3|1|5|||')
  const { items, leftOut } = parsePurchaseOcrTable(slip)
  const goods = items.map(({ productIdentifier, amount }) => [productIdentifier, amount])
  expect([goods, leftOut]).toEqual([
    [
      ['K1', 20],
      ['K3', 5],
      ['K2', 60],
    ],
    0,
  ])
})

it('tells when the sizes of a line don’t add up to what the slip says', () => {
  const slip = tableOf(
    '款号|颜色|S|M|数量|单价|金额',
    'K1|红|2|3|5|10|50',
    'K1|蓝||3|5|10|50',
    'K2|黑|1|1||10|30',
    'K2|白|1|1|||20',
  )
  expect(parsePurchaseOcrTable(slip).warnings).toEqual([
    'K1 蓝：各尺码共 3 件，与单据合计不符，请核对',
    'K2 黑：各尺码共 2 件，与单据合计不符，请核对',
  ])
})

it('tells of goods whose pieces were not read in any size', () => {
  const slip = tableOf('款号|颜色|S|M|单价', 'K1|红|2|3|10', '|蓝|||', 'K2|黑|||10')
  expect(parsePurchaseOcrTable(slip).warnings).toEqual(['K2 黑：没有识别到件数，请核对', '蓝'])
})

test.each([
  ['款号', '退K100', 'K100'],
  ['款号', '新K100', 'K100'],
  ['款号', '退', '退'],
  ['名称', '退货', '退货'],
  ['名称', '卫衣(童装)', '卫衣(童装)'],
])('%s %s is %s', (field, text, value) => {
  expect(cleanBusinessPrefixes(text, field).value).toBe(value)
})

test.each([
  ['12·5', 12.5],
  ['$8', 8],
  ['12.5.3', 12.5],
  ['无', undefined],
])('%s is the number %s', (text, value) => {
  expect(parseBusinessNumber(text).value).toBe(value)
})
