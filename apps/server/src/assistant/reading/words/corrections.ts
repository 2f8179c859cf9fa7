/** What a sentence says again of the one before, because that was wrong. */

import type { Page } from '../page'
import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const IN_ALL: ScreenWord = { kind: 'filler', says: 'inAll' }
const CORRECTED = new RegExp(
  `(?<=^[哦哎啊]?[，,]?)(?:不对|[说看]?错了)[啊，,]*(?=([^，,。]{1,8}?)(?:的|就|只|要|是|应该|有)*${NUMBER}${UNIT}(?:$|[，。,]))`,
)

/** "不对，2XL只要一件", of those that stand there: so many hold. In another colour they may be others. */
export function readCorrected({ context }: Page): WordReader<ScreenWord> {
  const { productLines = [] } = context
  const counts = 'counts' in context ? (context.counts ?? []) : []
  const names = [...productLines, ...counts].flatMap((line) =>
    namesOf(line.cells ?? []).map(withoutKind),
  )
  return readPattern(CORRECTED, KNOWN - 1, ([, said = '']) =>
    names.includes(withoutKind(said)) ? IN_ALL : undefined,
  )
}

const NOT_SO_MANY = new RegExp(
  `(?:不是)(${NUMBER})[，,](?:应该|其实)*是?(?=${NUMBER}(?:$|[，。,]))`,
)

/** "不是八，是十八", where eight stand at another price: it is their count that was wrong. */
export function readNotSoMany({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  const [line, another] = productLines
  return readPattern(NOT_SO_MANY, KNOWN - 3, ([, said]) => {
    const number = readNumber(said)
    const isCount = !another && line?.quantity === number && line?.unitPrice !== number
    return isCount ? { kind: 'quantityName' } : undefined
  })
}

/** "不是26011，是26012", where 26011 stands */
export function readNotThese({ context: { productLines = [] } }: Page): WordReader<ScreenWord> {
  return readPattern(/不是([a-z]*\d{3,})[，,]/i, KNOWN - 3, ([, number = '']) => {
    const [line, another] = productLines
    const isHeld = !another && line?.label?.toUpperCase().includes(number.toUpperCase())
    return isHeld ? { kind: 'correction' } : undefined
  })
}

/** "四十九，看错了": it was the sentence before that was wrong. */
export const readSlipBehind = readPattern<ScreenWord>(
  /(?<=^[^，。,；;]{1,8})(?<!\d{4}.*)[，,][看说记写听算]错了$/,
  KNOWN - 1,
  () => IN_ALL,
)

/** "退回来的是雾蓝，粉色扫错了": what holds was said ahead of it. */
export const readWrongOther = readPattern<ScreenWord>(
  /(?<=是[^，。,；;]{1,6})[，,][^，。,；;\d]{0,3}[看说记写听扫录打拿]错了$/,
  KNOWN - 2,
  () => ({ kind: 'filler' }),
)

interface CellName {
  readonly axis1Value: string
  readonly axis2Value: string
}

function namesOf(cells: readonly CellName[]): readonly string[] {
  return cells.flatMap(({ axis1Value: color, axis2Value: size }) => [color, size, color + size])
}

/** 红 is as good as 红色. */
export function withoutKind(name: string): string {
  return name.replace(/[色码]/g, '').toUpperCase()
}
