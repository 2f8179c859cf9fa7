/** "再来一件", "不对，三件" and "黑色两件", said on their own, are about the goods of the sentence before. */

import {
  parseAssistantJsonContent,
  parseScreenAgentStepsMessage,
  type ScreenAgentPageSnapshot,
} from '@corvane/shared/ai'
import { z } from 'zod'
import type { ChatTurn } from '../../model'
import { FIGURE, MONEY, NUMBER, UNIT } from '../spokenNumbers'
import { linesOf, placeOf } from './answer'
import { PRICE_WORD } from './configure'
import { readNamedProduct } from './namedProduct'
import { isSpecs } from './saidInOrder'

const COUNT = `(${NUMBER}${UNIT})`
const MORE = new RegExp(`^(?:再[来加要拿退]?|多[来加要拿]|加)${COUNT}$`)
const TAKEN_BACK = '(?:不对|不是|说?错了)[，,。\\s]*(?:应该)?(?:是|要)?'
const CORRECTED = new RegExp(
  `^(?:${TAKEN_BACK})?(?:数量)?(?:改成|改为)${COUNT}$|^${TAKEN_BACK}${COUNT}$`,
)
const SPECS_COUNTED = new RegExp(`^(.+?)(?:也|再)?[来加要拿]?${COUNT}$`)
/** "黑色改成三件", "红色卖一百五" */
const SPECS_CHANGED = new RegExp(
  `^(.+?)(?:那[件条双])?的?((?:改成|改为|卖|不要|去掉|便宜|贵|打?${FIGURE}折).*)$`,
)
/** "进价改成十八", "卖九十", "每件九十" */
const PRICED = new RegExp(
  `^(?:${PRICE_WORD}[改成为是要涨降加减便宜贵了]*|卖)(?:${MONEY}|${FIGURE})$`,
)
const OF_EACH = new RegExp(`^[每一][件条双套](?=(?:${MONEY}|${FIGURE})$)`)

/** The sentence as it would be if its goods had been named again. */
export function nameGoodsAgain(
  text: string,
  page: ScreenAgentPageSnapshot,
  history: readonly ChatTurn[] = [],
): string {
  const before = findGoods(history)
  const [line, another] = before ? findLines(before, page) : []
  // Goods that were scanned or picked since stand below: they may be meant.
  if (!before || !line || another || line !== linesOf(page).at(-1)) return text
  const place = `第${placeOf(line) ?? linesOf(page).indexOf(line) + 1}行`
  const more = MORE.exec(text)?.[1]
  const isOfList = !text.startsWith('再退') || line.collectionRef?.endsWith('Return')
  if (more && isOfList) return `${place}${before.cell}加${more}`
  const [, changed, corrected = changed] = CORRECTED.exec(text) ?? []
  if (corrected) return `${place}${before.cell}改成${corrected}`
  const [, changedSpecs = '', change] = SPECS_CHANGED.exec(text) ?? []
  if (change && isSpecs(changedSpecs, page)) return `${place}${changedSpecs}${change}`
  // Without a colour, it is the price of all: those that come later have it, too.
  const price = text.replace(OF_EACH, '单价')
  if (PRICED.test(price)) return place + price
  const [, specs = '', count] = SPECS_COUNTED.exec(text) ?? []
  if (!count || !isSpecs(specs, page)) return text
  // What is counted in a stocktake is no addition.
  return line.collectionRef === 'inventoryCheck'
    ? `${before.name ?? place} ${text}`
    : `${place}${specs}加${count}`
}

interface SpokenLine {
  readonly name: string | undefined
  readonly lineRef: string | undefined
  readonly cell: string
}

function findLines({ name, lineRef }: SpokenLine, page: ScreenAgentPageSnapshot) {
  return lineRef === undefined
    ? (readNamedProduct(name ?? '', page)?.lines ?? [])
    : linesOf(page).filter((line) => line.lineRef === lineRef)
}

const cellSchema = z.object({
  axis1Value: z.string().optional(),
  axis2Value: z.string().optional(),
  quantity: z.number().optional(),
})
const goodsSchema = z.object({
  args: z.object({
    productCode: z.string().optional(),
    productName: z.string().optional(),
    targetIdentity: z.string().optional(),
    lineRef: z.string().optional(),
    target: z.object({ lineRefs: z.array(z.string()).length(1) }).optional(),
    matrixQuantities: z.array(cellSchema).optional(),
    quantityPlan: z.object({ cells: z.array(cellSchema).optional() }).optional(),
  }),
})

/** The last that were added or changed, with their colour and size where it was only one that is wanted. */
function findGoods(history: readonly ChatTurn[]): SpokenLine | undefined {
  const said = parseAssistantJsonContent(history.at(-1)?.text)
  const { steps = [], execution } = parseScreenAgentStepsMessage(said) ?? {}
  if (execution?.status !== 'completed') return undefined
  const goods = steps.flatMap((step) => {
    const { productCode, productName, targetIdentity, target, ...counted } =
      goodsSchema.safeParse(step).data?.args ?? {}
    const name = productCode ?? productName ?? targetIdentity
    const lineRef = counted.lineRef ?? target?.lineRefs[0]
    const [cell, another] = counted.matrixQuantities ?? counted.quantityPlan?.cells ?? []
    const { axis1Value = '', axis2Value = '' } = (!another && cell?.quantity !== 0 && cell) || {}
    return (name ?? lineRef) ? [{ name, lineRef, cell: axis1Value + axis2Value }] : []
  })
  return goods.at(-1)
}
