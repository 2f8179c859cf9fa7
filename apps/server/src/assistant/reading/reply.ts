/** "各两件", said after a question, completes the sentence that the question was about. */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import type { ChatTurn } from '../model'
import { cellsOf } from './cells'
import type { Page } from './page'
import type { GoodsPart, Group, Part } from './parts/parts'
import { isDeed } from './parts/state'
import { goodsOf } from './parts/takeGoods'
import { priceOfEach } from './pieces'
import type { SpokenWord } from './words/vocabulary'

/** More than a minute of speech. */
export const LONGEST_SENTENCE = 500

/** As the device keeps what the assistant has asked: never about more than a sentence. */
const askedSchema = z.object({
  screenAgentPendingGroups: z
    .array(z.object({ sourceText: z.string().max(LONGEST_SENTENCE), question: z.string() }))
    .min(1),
})

/**
 * The sentence that was left open, with the question put about it. The wording of the question
 * decides below how an answer is read.
 */
export type Asked = z.infer<typeof askedSchema>['screenAgentPendingGroups'][number]

/** The last question, of those that the user answers now. */
export function findQuestion(history: readonly ChatTurn[] = []): Asked | undefined {
  // Without any turn of the user this is -1, and the slice below then takes the whole history.
  const lastSaid = history.map(({ role }) => role).lastIndexOf('user')
  // A turn that does not fit the schema, for instance with a sentence above the longest length,
  // yields no question and is passed over.
  const answers = history.slice(lastSaid + 1).map(({ text }) => {
    return askedSchema.safeParse(parseStoredJson(text)).data?.screenAgentPendingGroups
  })
  return answers.flatMap((groups) => groups ?? []).at(-1)
}

/**
 * What stands ahead of "行不行" must end in a number, a unit or the like: "她问两百八行不行" gives "两百八", but
 * "这样行不行" proposes nothing.
 */
const PROPOSAL =
  /^(?:.{0,4}问[我你]?)?(.*[零一二两三四五六七八九十百千\d块元折件个条双套])(?:行不行?|可不可以|好不好|成不成|[行好成]吗|可以吗|怎么样)[啊呀]?[？?]?$/
/**
 * Also the mark by which readAgreement knows a proposal: both must use the same text, and a
 * question stored with other words would no longer be agreed to.
 */
const AGREE = '同意的话请说“行”'

/** "她问两百八行不行": what would be done, if the user agreed. */
export function readProposal(text: string): string | undefined {
  return PROPOSAL.exec(text)?.[1]
}

export function askToAgree(proposal: string): Asked {
  return { sourceText: proposal, question: AGREE }
}

/** "行，微信": what was proposed, with what is said beside the yes. Who names another amount has another proposal. */
export function readAgreement(
  { question, sourceText }: Asked,
  text: string,
  words: readonly SpokenWord[],
): string | undefined {
  const told = readCut({ question, sourceText }, words)
  if (told) return told
  // Fillers that say nothing are skipped, so a sigh ahead of the yes does no harm.
  const yes = words.find((word) => word.kind !== 'filler' || word.says)
  const isYes = yes?.kind === 'filler' && yes.says === 'enough' && /^[行好对嗯可成]/.test(yes.text)
  // One word of another kind, such as an amount, and this is no longer a plain yes.
  const isOnly = words.every(({ kind }) => AGREEING.includes(kind))
  return question === AGREE && isYes && isOnly ? `${sourceText}，${text.slice(yes.to)}` : undefined
}

const CUT = /便宜|优惠|[减降少扣让砍]/

/** "裙子便宜二十", then "每件" or "一共" */
function readCut({ question, sourceText }: Asked, words: readonly SpokenWord[]) {
  // The amount comes from the question, already in figures, and not from the spoken sentence.
  const [, yuan] = /^([\d.]+)元，每件还是一共？$/.exec(question) ?? []
  const [word, another] = words.filter(({ kind }) => kind !== 'filler')
  if (!yuan || another || !CUT.test(sourceText)) return undefined
  // With 20 this gives "一共便宜20元": a cut of the whole sum, so the goods of the sentence are left
  // out.
  if (word?.kind === 'total') return `一共便宜${yuan}元`
  // "裙子便宜二十" becomes "裙子每件便宜二十"; $& puts back the word that was found.
  return word?.kind === 'per' ? sourceText.replace(CUT, '每件$&') : undefined
}

const AGREEING: readonly SpokenWord['kind'][] = [
  'filler',
  'pause',
  'button',
  'method',
  'reckoned',
  'onCredit',
]

/** Completes the goods that were asked about; false for others of the same sentence, which are done already. */
export type Reply = (goods: GoodsPart) => boolean

/** Nothing when the answer is a sentence of its own. */
export function readReply({ question }: Asked, words: readonly SpokenWord[]): Reply | undefined {
  // Two words are enough to tell the short answers; the longer ones are checked in full by the
  // functions called below.
  const [word, another] = words.filter(({ kind }) => kind !== 'filler')
  if (!word) return undefined
  const isCount = word.kind === 'count' || word.kind === 'number'
  const isEach = word.kind === 'each' || (word.kind === 'all' && word.isOfThese)
  const isAlone = !another || another.kind === 'count' || another.kind === 'number'
  if (question.startsWith('每个规格') && isEach && isAlone) {
    return ({ groups }) => {
      // A count for exactly one cell was never in doubt. The others keep their count and are only
      // marked as meant for each.
      const asked = groups.filter(({ count, specs }) => count && cellsOf(specs).length !== 1)
      for (const group of asked) group.isEach = true
      return asked.length > 0
    }
  }
  if (/再加.*还是一共/.test(question)) return readCountReply(words)
  if (question.endsWith('每件还是一共？')) return readAmountReply(words)
  const most = /(\d+)件都去掉？$/.exec(question)?.[1]
  if (most) return readRemovalReply(words, Number(most))
  // The unit may be a word of its own behind the number, or the whole answer: to "80件，还是80元？" both
  // "件" and "块" will do.
  const unit = /^[件块元]/.exec(another?.text ?? word.text)?.[0]
  if (question.endsWith('元？') && (word.kind === 'yuan' || unit)) {
    const isMoney = word.kind === 'yuan' || unit !== '件'
    // Filter and not some, which would stop at the first group and leave the figures of the others
    // unsettled.
    return ({ groups }) => groups.filter((group) => settleFigure(group, isMoney)).length > 0
  }
  // From here on an answer is one word; with more it is read as a sentence of its own.
  if (another) return undefined
  const of = goodsOf(word)
  if (question.endsWith('哪款商品？') && of) {
    return (goods) => {
      // Looked at before the name is filled in: goods that had one already are not those asked
      // about.
      const isAsked = goods.of === undefined
      goods.of ??= of
      return isAsked
    }
  }
  if (question.endsWith('几件？') && isCount) {
    const count = { quantity: word.kind === 'count' ? word.quantity : word.value, unit: '件' }
    return ({ groups }) => {
      // Goods that were only named have no group to carry the count, so one is made that adds
      // them.
      if (groups.length === 0) groups.push({ deed: 'add', specs: [], prices: {} })
      const asked = groups.filter((group) => !group.count)
      for (const group of asked) group.count = count
      return asked.length > 0
    }
  }
  return undefined
}

const IN_COUNT_REPLY: readonly SpokenWord['kind'][] = ['deed', 'total', 'filler', 'count', 'pause']

/** "再加三件，还是一共三件？" */
function readCountReply(words: readonly SpokenWord[]): Reply | undefined {
  const isMore = words.some((word) => word.kind === 'deed' && ['add', 'more'].includes(word.deed))
  const isInAll = words.some(
    (word) =>
      word.kind === 'total' || (word.kind === 'filler' && word.says && word.says !== 'alike'),
  )
  const isAnswer = words.every(({ kind }) => IN_COUNT_REPLY.includes(kind))
  // Both or neither of the two leave the question open, and any other kind of word makes it a new
  // sentence.
  if (isMore === isInAll || !isAnswer) return undefined
  const said = words.find((word) => word.kind === 'count')
  return ({ groups }) => {
    // Groups without a count were not part of the question and stay as they are.
    const asked = groups.filter(({ count }) => count)
    // "一共二十件" of several colours says nothing of each.
    if (said && asked.some(({ count }) => asked.length > 1 && count?.quantity !== said.quantity)) {
      return false
    }
    for (const group of asked) {
      // To "再加三件，还是一共三件？" the answer "再加" makes it three on top of what is there, and "一共" makes
      // it three in the end. A count said with it replaces the old one.
      group.deed = isMore ? 'more' : 'set'
      if (said) group.count = said
    }
    return asked.length > 0
  }
}

/** "去掉一件，还是三件都去掉？" */
function readRemovalReply(words: readonly SpokenWord[], held: number): Reply | undefined {
  const isAll = words.some(({ kind }) => kind === 'all')
  const said = words.find((word) => word.kind === 'count')
  const isAnswer = words.every((word) => {
    // "那就退三件" says how many stay.
    const isOther = /[退调留]/.test(word.text)
    return (['filler', 'all', 'count'].includes(word.kind) && !isOther) || isDeed(word, 'remove')
  })
  // "都" takes the number held from the question, 3 in "3件都去掉？"; else the count said is used. Zero
  // means that neither was given.
  const quantity = isAll ? held : (said?.quantity ?? 0)
  if (!isAnswer || quantity === 0) return undefined
  return ({ groups }) => {
    // Only a removal without a count was in doubt. It becomes "less" with a number, so that the
    // rest can stay.
    const asked = groups.filter(({ deed, count }) => deed === 'remove' && !count)
    for (const group of asked)
      Object.assign(group, { deed: 'less', count: { quantity, unit: '件' } })
    return asked.length > 0
  }
}

/** "650元，每件还是一共？" */
function readAmountReply(words: readonly SpokenWord[]): Reply | undefined {
  const isOfEach = words.some(({ kind }) => kind === 'per' || kind === 'each')
  const isInAll = words.some(({ kind }) => kind === 'total')
  // Needs exactly one of the two; "每件" and "一共" together settle nothing.
  if (isOfEach === isInAll) return undefined
  return ({ groups }) => {
    // Only a price marked as a possible total was asked about, so cuts and settled prices are not
    // touched.
    const asked = groups.filter(
      ({ prices: { price } }) => price?.kind === 'set' && price.mayBeTotal,
    )
    for (const group of asked) {
      const { price } = group.prices
      if (price?.kind !== 'set') continue
      group.prices.price = priceOfEach(price)
      if (isOfEach) continue
      // "一共" with 650 moves the amount from the price to the total; left in both, it would also
      // count as the price of each piece.
      delete group.prices.price
      group.total = price.value
    }
    return asked.length > 0
  }
}

/** "80件，还是80元？" */
function settleFigure(group: Group, isMoney: boolean): boolean {
  const { figure } = group
  // Compared with undefined, so a figure of 0 is settled too. It is deleted below, and a second
  // call finds nothing to do.
  if (figure === undefined) return false
  delete group.figure
  if (isMoney) group.prices.price = { kind: 'set', value: figure }
  else group.count = { quantity: figure, unit: '件' }
  return true
}

/**
 * "酒红的，XL", while nothing stands on the screen: of the goods that were asked about. Both sentences in one, the goods
 * first.
 */
export function joinSentences(
  { sourceText, question }: Asked,
  text: string,
  { parts, page }: { readonly parts: readonly Part[]; readonly page: Page },
): string | undefined {
  const goods = parts.filter((part) => part.kind === 'goods')
  // Once lines stand on the screen, the words may be about those, and the sentences are not
  // joined.
  const isEmpty = (page.context.productLines ?? []).length === 0
  if (!isEmpty || goods.length === 0) return undefined
  // The new words name no product at all, so the earlier sentence has to come first and supply it.
  if (goods.every(({ of }) => of === undefined)) return `${sourceText}，${text}`
  // "二十七码四条", then "是26024卡其"
  const isNamed = goods.every(({ of, groups }) => of && groups.every(({ count }) => !count))
  // Here the new words supply the product and no count, which makes "是26024卡其，二十七码四条". A count of
  // their own would make them a full sentence.
  return isNamed && question.endsWith('哪款商品？') ? `${text}，${sourceText}` : undefined
}
