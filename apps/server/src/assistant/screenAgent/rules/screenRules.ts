/** Understands the usual sentences of a shop without a language model. It offers only what the screen lists. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import type { ScreenPlanner } from '../planner'
import { isTakenBack, splitWishes } from '../splitWishes'
import { ONE_BUYER } from '../spokenBuyer'
import { type Answer, callLinesByPlace, type Rule } from './answer'
import { completeAnswer } from './askedBefore'
import { configureProduct } from './configure'
import { save, setField, setNote, tapControl } from './controls'
import { nameGoodsAgain } from './goOn'
import { addGoods, countPieces } from './goods'
import { splitByList } from './inOneBreath'
import { addToLine, changeLine, clearList } from './lines'
import { pageAfter, readNamedList } from './namedLists'
import { joinSteps } from './oneProduct'
import { choosePartner } from './parties'
import { askOfWhich, changePrices } from './prices'
import { splitCounts } from './saidInOrder'
import { changeSlipRow, nameSlipRow } from './slip'
import { countOnNewLine, fillFromStock, restoreBook } from './stock'

/** The first that understands a piece of the sentence answers it: the fewer words a rule takes, the earlier it stands. */
const RULES: readonly Rule[] = [
  save,
  // A note may hold any words: it takes them before a rule finds goods or prices in them.
  setField,
  setNote,
  changePrices,
  countOnNewLine,
  restoreBook,
  fillFromStock,
  // "第一行是2001" names goods; without a slip, it counts them.
  nameSlipRow,
  changeSlipRow,
  changeLine,
  addToLine,
  clearList,
  choosePartner,
  tapControl,
  // Without the verb of their list, goods would be added to the one that is shown.
  changeNamedList,
  configureProduct,
  askOfWhich,
  // Takes nearly any word for the name of goods.
  addGoods,
]

export const screenRules: ScreenPlanner = {
  async planScreen({ text, snapshot, history }) {
    const intents: { groupRef: string; sourceText: string; operation: ScreenAgentStep }[] = []
    const clarifications: object[] = []
    const said = nameGoodsAgain(completeAnswer(text, snapshot, history), snapshot, history)
    const wishes = splitWishes(countPieces(said, snapshot))
      .flatMap(splitCounts)
      .flatMap((wish) => (isTakenBack(wish) ? [wish] : splitByList(wish, snapshot)))
    let page = snapshot
    for (const [index, sourceText] of wishes.entries()) {
      const origin = { groupRef: `wish${index + 1}`, sourceText }
      const answer = understand(sourceText, page, wishes.slice(0, index)) ?? {
        question: `“${sourceText}”没听懂，请换个说法`,
      }
      if ('step' in answer) {
        const joined = joinSteps(intents.at(-1)?.operation, answer.step)
        if (joined) intents.pop()
        intents.push({ ...origin, operation: joined ?? answer.step })
        page = pageAfter(answer.step, page)
      } else clarifications.push({ ...origin, question: answer.question })
    }
    const buyers = intents.filter(({ operation }) => isOfBuyer(operation))
    if (buyers.length > 1) {
      const origin = { groupRef: 'wish1', sourceText: text }
      return { result: 'intent', intents: [], clarifications: [{ ...origin, question: ONE_BUYER }] }
    }
    // What is paid is looked at against the goods and the customer that were named with it.
    const sorted = [false, true].flatMap((isLast) =>
      intents.filter(({ operation }) => isSettling(operation) === isLast),
    )
    return { result: 'intent', intents: sorted, clarifications }
  },
}

function isOfBuyer(step: ScreenAgentStep): boolean {
  return step.op === 'invoke' && step.toolName === 'resolveSalesCustomer'
}

function isSettling(step: ScreenAgentStep): boolean {
  return 'targetRef' in step && /\/(?:discount|paidAmount)$/.test(step.targetRef)
}

function understand(...[said, page, earlier]: Parameters<Rule>): Answer | undefined {
  if (isTakenBack(said)) return undefined
  const text = callLinesByPlace(said, page)
  for (const rule of RULES) {
    const answer = rule(text, page, earlier)
    if (answer) return answer
  }
  return undefined
}

/** "退2001三件", "换出的都打八折" */
function changeNamedList(...[text, page, earlier]: Parameters<Rule>): Answer | undefined {
  const named = readNamedList(text, page)
  return named && understand(named.text, named.page, earlier)
}
