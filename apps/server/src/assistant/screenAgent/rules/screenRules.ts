/** Understands the usual sentences of a shop without a language model. It offers only what the screen lists. */

import type { ScreenPlanner } from '../planner'
import type { Answer, Rule } from './answer'
import { configureProduct } from './configure'
import { askToSave, setField, tapControl } from './controls'
import { addGoods } from './goods'
import { changeLine } from './lines'
import { choosePartner } from './parties'
import { changePrices } from './prices'

/** The first that understands a piece of the sentence answers it. */
const RULES: readonly Rule[] = [
  askToSave,
  setField,
  changePrices,
  changeLine,
  choosePartner,
  tapControl,
  configureProduct,
  addGoods,
]

export const screenRules: ScreenPlanner = {
  async planScreen({ text, snapshot }) {
    const intents: object[] = []
    const clarifications: object[] = []
    const wishes = splitWishes(text)
    for (const [index, sourceText] of wishes.entries()) {
      const origin = { groupRef: `wish${index + 1}`, sourceText }
      const answer = understand(sourceText, snapshot, wishes.slice(0, index))
      if ('step' in answer) intents.push({ ...origin, operation: answer.step })
      else clarifications.push({ ...origin, question: answer.question })
    }
    return { result: 'intent', intents, clarifications }
  },
}

function splitWishes(text: string): readonly string[] {
  return text
    .split(/[，。,；;！!？?]|然后|还有|再(?=加|来|把)/)
    .map((wish) => wish.trim().replace(/^(?:请|麻烦|帮我)*把?/, ''))
    .filter((wish) => wish !== '')
}

function understand(...[text, page, earlier]: Parameters<Rule>): Answer {
  for (const rule of RULES) {
    const answer = rule(text, page, earlier)
    if (answer) return answer
  }
  return { question: `“${text}”没听懂，请换个说法` }
}
