/**
 * What a sentence comes to on a screen. Every word of it belongs to something that was understood, or is asked about.
 *
 * A sentence is first said more plainly (`plainly`) and cut into words (`words`), which settle what they mean beside
 * each other (`settled`) and join into parts (`parts`); the plans make steps of them that the device can carry out.
 */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { screenAgentCollectionActivationRef } from '@corvane/shared/ai'
import type { ScreenWish } from '../../model'
import { findGoodsBefore, findStepsBefore } from '../before'
import { findConflict, findMismatch, joinPayments, payByMethod } from '../conflicts'
import { isExchange, isReturn, isTransfer, type Page, showList } from '../page'
import { askAboutRest, readClauses, splitClauses } from '../parts/clauses'
import type { Group, Part, Reading } from '../parts/parts'
import { readParts } from '../parts/readParts'
import { changeDiscount, isStepOrSum } from '../plainly/otherStep'
import { isOfLeftOrGone } from '../plainly/rephrased'
import { isInstead, restate, tellDifference } from '../plainly/restated'
import {
  askToAgree,
  findQuestion,
  joinSentences,
  readAgreement,
  readProposal,
  readReply,
} from '../reply'
import { readSentence } from '../words/sentence'
import type { SpokenWord } from '../words/vocabulary'
import type { ProductWords } from '../words/words'
import type { Answer } from './answer'
import type { Context } from './context'
import { contradictsItself } from './contradictions'
import { countInAll } from './countMeaning'
import { findCutTwice } from './cutTwice'
import { discountEachOnce, replaceDiscounts } from './discounts'
import { isDoubtful } from './doubts'
import { changeTaken, priceReturned } from './exchange'
import { isSwapDoubtful } from './exchangeDoubts'
import { planGoods } from './goods'
import { heldCells, readPayable } from './held'
import { joinSteps } from './joinSteps'
import { keepAsItIs } from './kept'
import { linesOf, numbersOn } from './lines'
import { askOffEach } from './offEach'
import { isOfUnnamed, isOneOfSeveral } from './oneOfSeveral'
import { askByOpenQuestion } from './openQuestion'
import { inOrder } from './order'
import { planOther, save } from './others'
import { findOutdated } from './outdated'
import { isToldOnly } from './toldOnly'
import { payTogether, priceOnlyLine } from './totals'
import { askWhichOne } from './whichOne'
import { withhold } from './withheld'

/**
 * Parts that settle what is due. One of them in the sentence sets `isSettled` for the planning of
 * every other part; on returns and transfers `planWish` adds the partner and the shop.
 */
const SETTLING: readonly Part['kind'][] = ['method', 'settles', 'reckoned']

/**
 * Which part of the sentence a step or question comes from, and the words that led to it.
 */
type Origin = Readonly<Record<'groupRef' | 'sourceText', string>>

/** In the form in which a language model answers, too. */
export interface ScreenPlan {
  readonly result: 'intent'
  intents: (Origin & { readonly operation: ScreenAgentStep })[]
  readonly clarifications: (Origin & { readonly question: string })[]
}

/**
 * Plans one sentence in two stages: a proposal is tried first and only asked about, and anything
 * else is restated against the page and the last user message before it is planned. Nothing is
 * carried out here; the steps are handed back.
 */
export async function planSentence(wish: ScreenWish): Promise<ScreenPlan> {
  const proposal = readProposal(wish.text)
  if (proposal) {
    const { result, intents, clarifications } = await planWish({ ...wish, text: proposal })
    const asked = { groupRef: 'rest', ...askToAgree(proposal) }
    // Nothing is done before; where a part of it is unclear, the whole sentence is.
    const isPartly = intents.length > 0 && clarifications.length > 0
    const questions = clarifications.length > 0 ? clarifications : [asked]
    // A proposal that is understood loses its steps and is put back as a question to agree to; one
    // that gives questions alone passes these on. With both steps and questions, the code goes on
    // and plans the sentence as it was said.
    if (!isPartly) return { result, intents: [], clarifications: questions }
  }
  const { snapshot, history } = wish
  const before = history?.filter(({ role }) => role === 'user').at(-1)?.text
  // The difference is told first, because `changeDiscount` works on the text that comes out of it,
  // and `restate` on the text after that.
  const text = changeDiscount(tellDifference(wish.text, snapshot, before), snapshot, before)
  const restated = restate(text, snapshot, findGoodsBefore(history)?.said)
  const plan = await planWish({ ...wish, text: restated })
  // Where the restated sentence stands instead of the said one and something is still asked, its
  // steps are dropped and only the questions remain.
  const isOpen = plan.clarifications.length > 0 && isInstead(text, restated)
  return isOpen ? { ...plan, intents: [] } : plan
}

/**
 * Reads the sentence, plans its parts one after another, then tests the finished steps against the
 * words. The later tests can empty the steps again, so their order counts: each adds its question
 * to those asked before, and saving comes last because it depends on there being none.
 */
async function planWish(wish: ScreenWish): Promise<ScreenPlan> {
  const { text, snapshot, history } = wish
  const plan: ScreenPlan = { result: 'intent', intents: [], clarifications: [] }
  const { reading, products, unclear } = await readWish(wish)
  const clauses = readClauses(reading)
  // Adds the question without looking for the same one, unlike `addAnswer`.
  const askBack = (question: string, sourceText = text) =>
    plan.clarifications.push({ groupRef: 'rest', sourceText, question })
  // Runs from the inside out: counts in all are settled first, then what an exchange takes, and
  // only then the payments over the goods.
  const meant = payTogether(
    changeTaken(countInAll(reading, snapshot), reading, snapshot),
    snapshot,
    products,
  )
  const { parts: paid, question: unpaid } = joinPayments(meant, readPayable(snapshot))
  const parts = inOrder(payByMethod(paid, snapshot), snapshot)
  // The first question found wins, and nothing of the sentence is planned beside it.
  const conflict = unclear ?? findConflict(parts) ?? findMismatch(parts, snapshot)
  if (conflict) {
    askBack(conflict)
    return plan
  }
  const [withheld, clear] = withhold(parts, reading, clauses)
  const before = findGoodsBefore(history)
  // "S退给恒丰": who gets goods that stand there changes nothing of them.
  const isLeaving = isReturn(snapshot) || isTransfer(snapshot)
  const settling = isLeaving ? [...SETTLING, 'partner', 'shop'] : SETTLING
  const isSettled = parts.some(({ kind }) => settling.includes(kind))
  // Taken from all parts, not only from the clear ones, so withheld goods still count when it is
  // decided whether goods stand alone. Without any goods `every` is true as well.
  const goods = parts.filter((part) => part.kind === 'goods')
  // "26030白色M和26029米色M", too, are one of each.
  const isAlone =
    goods.length === 1 || goods.every(({ groups }) => groups.every(({ count }) => !count))
  const known = { before, isAlone, isSettled, products }
  // `page` moves on when a step opens another list, while `snapshot` stays as the device sent it.
  let page = snapshot
  for (const [index, part] of clear.entries()) {
    if (part.kind === 'save') continue
    const sourceText = [...part.clauses].map((clause) => clauses[clause]?.text).join('，')
    const isOfGoods = part.kind === 'settles' && part.what === 'total'
    if (isPaidForNothing(part, plan, snapshot)) {
      askBack('还没有商品，请先说商品，再说金额', sourceText)
      continue
    }
    const isLeft = part.kind === 'difference' && withheld.length > 0
    // A total or a difference is not applied while a question is open. With one of two goods
    // unclear, "一共三百" would be spread over the wrong pieces, so the answer is "合计300元还没有做".
    if (isLeft || ((isOfGoods || part.kind === 'difference') && plan.clarifications.length > 0)) {
      // What all comes to is known with the goods.
      askBack(`${isOfGoods ? '合计' : '差价'}${part.yuan}元还没有做`, sourceText)
      continue
    }
    // `planPart` runs once, on the page as it stood before this part. A list opened by one of its
    // answers therefore counts from the next part on.
    for (const answer of planPart(priceOnlyLine(part, goods, page), {
      ...known,
      page,
      said: sourceText,
    })) {
      // The number is the place among the clear parts. Parts that were skipped or asked about use
      // up theirs, so the numbers may have gaps.
      addAnswer(plan, answer, { groupRef: `wish${index + 1}`, sourceText })
      page = pageAfter(answer, page)
    }
  }
  if (unpaid) askBack(unpaid)
  const isOnTop = clear.some((part) => part.kind === 'goods' && part.groups.some(isMore))
  // Goods added on top of what stands there leave the discounts of earlier steps alone; otherwise
  // the new steps are compared with those already done.
  if (!isOnTop) {
    const [line, another] = linesOf(snapshot)
    const isOneOnly = line !== undefined && !another && heldCells(line, []).length < 2
    const done = findStepsBefore(history)
    const shown = { page: snapshot, products }
    // `plan.intents` is still the old list while this runs, so `includes` tells by identity which
    // steps `replaceDiscounts` left as they were. Only these go through `discountEachOnce`; a
    // replaced step is not changed a second time.
    plan.intents = replaceDiscounts(plan.intents, done, isOneOnly).flatMap((wish) => {
      return plan.intents.includes(wish) ? discountEachOnce(wish, done, shown) : [wish]
    })
  }
  const question = askAboutRest(clauses, withheld)
  if (question) askBack(question)
  else if (parts.length === 0 && !unpaid) {
    const isKept =
      reading.isConfirming || reading.parts.length > 0 || clauses.some(({ isStory }) => isStory)
    const answers = isKept ? keepAsItIs(snapshot, { ...known, said: text }) : []
    // Questions from `keepAsItIs` are dropped. Without a step from it, the sentence counts as not
    // understood.
    const kept = answers.filter((answer) => 'step' in answer)
    for (const answer of kept) addAnswer(plan, answer, { groupRef: 'kept', sourceText: text })
    if (kept.length === 0) askBack(`“${text}”没听懂，请换个说法`)
  }
  // Taken once, before the tests below. Even if one of them empties `plan.intents`, the later ones
  // still judge the steps that had been planned.
  const steps = plan.intents.map(({ operation }) => operation)
  // "黑的不加了" may take back what was added a moment ago.
  const isTakenBack = before && reading.words.some(isNoMore)
  // Doubts that matter only as long as nothing else is asked. With a question open already, the
  // steps beside it are kept.
  const isUnclearNow =
    isTakenBack ||
    isOfLeftOrGone(text, snapshot, before?.said) ||
    isStepOrSum(text, before?.said) ||
    isDoubtful(reading.words, steps, { page: snapshot, products, before })
  // Stronger than the doubts above: these drop the steps even when other questions are open.
  const isUnlikely =
    contradictsItself(splitClauses(reading.words), steps) ||
    isOneOfSeveral(reading.words, steps, snapshot) ||
    (plan.clarifications.length > 0 && isOfUnnamed(reading.words, snapshot)) ||
    isToldOnly(reading.words, steps, snapshot) ||
    (isExchange(snapshot) && isSwapDoubtful(reading.words, steps, snapshot))
  if (isUnlikely || (plan.clarifications.length === 0 && isUnclearNow)) {
    plan.intents = []
    askBack(`“${text}”没听懂，请换个说法`)
  }
  // An outdated step adds a question but leaves the steps in place, unlike the two tests after it.
  // Where the sentence settles an amount, it isn't tested.
  const outdated = parts.some(isOfMoney) ? undefined : findOutdated(steps, snapshot)
  if (outdated) askBack(outdated)
  // "每件减四块，再减十二" says so plainly.
  const cutTwice = /再|另外/.test(text) ? undefined : findCutTwice(steps, snapshot)
  if (cutTwice) {
    plan.intents = []
    askBack(cutTwice)
  }
  // `askOffEach` is only reached when `askWhichOne` has nothing to ask.
  const whichOne =
    askWhichOne(reading.words, steps, snapshot) ?? askOffEach(reading.words, steps, snapshot)
  if (whichOne) {
    plan.intents = []
    askBack(whichOne)
  }
  const saved = clear.find(({ kind }) => kind === 'save')
  if (saved?.kind === 'save') {
    // What is saved wrong is hard to find again.
    if (plan.clarifications.length > 0) askBack('还没有保存', '保存')
    else addAnswer(plan, save(saved.targetRef, snapshot), { groupRef: 'save', sourceText: '保存' })
  }
  return plan
}

function isOfMoney({ kind }: Part): boolean {
  return kind === 'settles' || kind === 'reckoned'
}

/** "收一百", before any goods stand there: nothing would be left of the amount. */
function isPaidForNothing(part: Part, { intents }: ScreenPlan, page: Page): boolean {
  // Paying nothing, as on credit, passes without goods. So does a page that tells no product lines
  // at all, since only an empty list counts as empty, and a sentence that has planned a tool call
  // before the amount.
  const isPaid = part.kind === 'settles' && part.what === 'paid' && part.yuan > 0
  const isEmpty = page.context.productLines?.length === 0
  return isPaid && isEmpty && !intents.some(({ operation }) => operation.op === 'invoke')
}

/**
 * Fits "不加", "不再加" and "别添", but only in words that were read as filler.
 */
function isNoMore({ kind, text }: SpokenWord): boolean {
  return kind === 'filler' && /[不别]再?[加添增]/.test(text)
}

function isMore({ deed }: Group): boolean {
  return deed === 'more'
}

/** With the answer to what was asked before, where it is one. */
async function readWish({ text, snapshot, history, findWords }: ScreenWish): Promise<{
  readonly reading: Reading
  readonly products: readonly ProductWords[]
  /** A question that comes before all else. */
  readonly unclear?: string | undefined
}> {
  const asked = findQuestion(history)
  // The words of the earlier question are looked up along with the new ones, since that sentence
  // may be read again below.
  const known = await findWords(asked ? `${text} ${asked.sourceText}` : text, numbersOn(snapshot))
  const words = readSentence(text, known, snapshot)
  // "便宜的不加" doesn't say to which goods something is added.
  const reply = asked && !words.some(isNoMore) && readReply(asked, words)
  const { products } = known
  // An agreement goes ahead of a reply: the sentence agreed to is read in place of the short
  // answer.
  const agreed = asked && readAgreement(asked, text, words)
  if (agreed)
    return { reading: readParts(readSentence(agreed, known, snapshot), snapshot), products }
  if (!reply) {
    const alone = readParts(words, snapshot)
    const whole = asked && joinSentences(asked, text, { parts: alone.parts, page: snapshot })
    const together = whole ? readParts(readSentence(whole, known, snapshot), snapshot) : alone
    // What wasn't understood then is no help now.
    const isClear = together.leftovers.flat().length <= alone.leftovers.flat().length
    // The joined sentence is taken when it leaves no more words over than the new one alone, a tie
    // included. Otherwise the new sentence stands for itself.
    const reading = isClear ? together : alone
    const isOpen = asked && !(whole && isClear)
    const before = isOpen ? readSentence(asked.sourceText, known, snapshot) : []
    const unclear = askByOpenQuestion(before, { parts: alone.parts, text, page: snapshot })
    return { reading, products, unclear }
  }
  const reading = readParts(readSentence(asked.sourceText, known, snapshot), snapshot)
  // The answer only picks among the goods of the sentence asked about; its other parts are not
  // done now.
  const parts = reading.parts.filter((part) => part.kind === 'goods' && reply(part))
  return { reading: { ...reading, parts }, products }
}

function planPart(
  part: Exclude<Part, { readonly kind: 'save' }>,
  context: Context,
): readonly Answer[] {
  if (part.kind === 'goods') {
    const answers = planGoods(part, context)
    return answers.length > 0 ? answers : [{ question: `“${context.said}”没听懂，请换个说法` }]
  }
  // A difference may come down to a price of returned goods, and is then planned as goods.
  // Otherwise it goes to `planOther` with the rest.
  const refunded = part.kind === 'difference' ? priceReturned(part, context.page) : undefined
  if (refunded) return planGoods(refunded, context)
  return [planOther(part, context.page) ?? { question: `“${context.said}”在这里做不了` }]
}

function addAnswer({ intents, clarifications }: ScreenPlan, answer: Answer, origin: Origin): void {
  if ('question' in answer) {
    const { question } = answer
    // Two parts that raise the same question ask it once, with the origin of the first.
    const isAsked = clarifications.some((each) => each.question === question)
    if (!isAsked) clarifications.push({ ...origin, question })
    return
  }
  // Only the last step can be joined, so steps keep their order. The joined step takes its place
  // with the origin of the later answer.
  const joined = joinSteps(intents.at(-1)?.operation, answer.step)
  if (joined) intents.pop()
  intents.push({ ...origin, operation: joined ?? answer.step })
}

/** What is said next is about the list that the step before has opened. */
function pageAfter(answer: Answer, page: Page): Page {
  const target = 'step' in answer && answer.step.op === 'tap' ? answer.step.targetRef : ''
  const list = (['salesExchangeReturn', 'salesExchangeOut'] as const).find(
    (each) => target === screenAgentCollectionActivationRef(each),
  )
  return list ? showList(page, list) : page
}
