/** "再来一件", "不对，三件" and "黑色两件", said on their own, are about the goods of the sentence before. */

import {
  parseAssistantJsonContent,
  parseScreenAgentStepsMessage,
  type ScreenAgentCollectionRef,
  screenAgentCollectionRefSchema,
} from '@corvane/shared/ai'
import { z } from 'zod'
import type { ChatTurn } from '../model'
import type { Specs } from './parts/parts'

export interface GoodsBefore {
  /** That sentence failed: nobody knows what became of it. */
  readonly isLost?: boolean
  readonly lineRef?: string | undefined
  readonly name?: string | undefined
  /** Where only one colour and size was wanted: more of them means more of it. */
  readonly specs: Specs[]
  /** The colour or size that all of them have. */
  readonly shared?: Specs
  readonly quantity?: number | undefined
  /** Each colour and size, where several were counted. */
  readonly cells?: readonly z.infer<typeof cellSchema>[]
  /** All goods that were spoken of since the screen was opened, the latest last */
  readonly told?: readonly GoodsBefore[]
  /** So many came in beside those that stood there. */
  readonly added?: number | undefined
  /** They came in, and nobody said how many: one of each was taken for wanted. */
  readonly isUncounted?: boolean
  /** The sentence itself. */
  readonly said?: string | undefined
  /** Other goods were spoken of in the same sentence. */
  readonly hasOthers?: boolean
  readonly list?: ScreenAgentCollectionRef | undefined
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
    collectionRef: screenAgentCollectionRefSchema.optional(),
    quantity: z.number().optional(),
    target: z.object({ lineRefs: z.array(z.string()).length(1) }).optional(),
    matrixQuantities: z.array(cellSchema).optional(),
    quantityPlan: z.object({ cells: z.array(cellSchema).optional() }).optional(),
  }),
})

/** What each sentence before came to. */
export function findStepsBefore(history: readonly ChatTurn[] = []) {
  return history.flatMap(({ role, text }) => {
    const said = role === 'assistant' ? parseAssistantJsonContent(text) : undefined
    return parseScreenAgentStepsMessage(said) ?? []
  })
}

/** The last that were added or changed. */
export function findGoodsBefore(history?: readonly ChatTurn[]): GoodsBefore | undefined {
  const done = findStepsBefore(history)
  // "张芳的" and "微信" leave the goods those that were spoken of.
  const spoken = done.filter(({ steps }) => !steps.every(isBesideGoods)).at(-1)
  if (!spoken) return undefined
  const { steps, execution } = spoken
  if (execution?.status !== 'completed') return { isLost: true, specs: [] }
  const goods = goodsOf(steps)
  const [last] = goods.slice(-1)
  const hasOthers = goods.some(
    ({ name, lineRef }) => name !== last?.name || lineRef !== last?.lineRef,
  )
  const said =
    spoken === done.at(-1) ? history?.filter(({ role }) => role === 'user').at(-1)?.text : undefined
  const told = done.flatMap((each) => {
    return each.execution?.status === 'completed' ? goodsOf(each.steps) : []
  })
  const isUncounted = last?.isUncounted === true && !hasOthers
  return last && { ...last, told, hasOthers, said, isUncounted }
}

function goodsOf(steps: readonly unknown[]): readonly GoodsBefore[] {
  return steps.flatMap((step): readonly GoodsBefore[] => {
    const {
      productCode,
      productName,
      targetIdentity,
      target,
      collectionRef: list,
      ...counted
    } = goodsSchema.safeParse(step).data?.args ?? {}
    const name = productCode ?? productName ?? targetIdentity
    const lineRef = counted.lineRef ?? target?.lineRefs[0]
    const cells = counted.matrixQuantities ?? counted.quantityPlan?.cells ?? []
    // "换成S", and none is left in L
    const [cell, another] = cells.filter(({ quantity }) => quantity !== 0)
    const isOne = cell && !another
    const quantity = isOne ? cell.quantity : counted.quantity
    const specs = isOne ? [specsOf(cell)] : []
    const added = isOne && counted.matrixQuantities ? quantity : undefined
    const isUncounted =
      (productCode ?? productName) !== undefined &&
      [quantity, ...cells.map((each) => each.quantity)].every((pieces) => pieces === undefined)
    return (name ?? lineRef)
      ? [
          {
            name,
            lineRef,
            specs,
            shared: sharedSpecs(cells),
            quantity,
            cells,
            added,
            isUncounted,
            list,
          },
        ]
      : []
  })
}

/** Who buys, and how it is paid */
function isBesideGoods(step: unknown): boolean {
  const { toolName = '', targetRef = '' } = besideSchema.safeParse(step).data ?? {}
  return /^resolve|paymentMethod|payInFull|paidAmount/.test(toolName + targetRef)
}

const besideSchema = z.object({ toolName: z.string().optional(), targetRef: z.string().optional() })

type Cell = Omit<z.infer<typeof cellSchema>, 'quantity'>

/** "黑色27三条28四条" are all black. */
export function sharedSpecs(cells: readonly Cell[]): Specs {
  const [color, otherColor] = new Set(cells.map(({ axis1Value }) => axis1Value))
  const [size, otherSize] = new Set(cells.map(({ axis2Value }) => axis2Value))
  return {
    first: 'colors',
    colors: color && !otherColor ? [color] : [],
    sizes: size && !otherSize ? [size] : [],
  }
}

function specsOf({ axis1Value, axis2Value }: z.infer<typeof cellSchema>): Specs {
  return {
    first: 'colors',
    colors: axis1Value ? [axis1Value] : [],
    sizes: axis2Value ? [axis2Value] : [],
  }
}
