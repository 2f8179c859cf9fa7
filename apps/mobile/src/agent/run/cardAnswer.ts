/*
 * Turns words spoken while a card is open into a reply, a cancel or nothing. The card is flattened
 * into choices that each carry a ready reply, the choices are matched against the speech under
 * their position as id, and the id that comes back picks the reply.
 */
import type { AiCardAction } from '@corvane/shared/ai'
import {
  buildConfirmReply,
  buildSelectReply,
  type DecisionReply,
  getOptionDisplay,
  presentSelectOption,
  readDecision,
} from '../decision/replies'
import { resolveDecisionVoiceAnswer, YES } from './spokenAnswer'

type CardAnswer =
  { readonly kind: 'none' | 'cancel' } | { readonly kind: 'reply'; readonly reply: DecisionReply }

/** What is said while a card is open. Undefined for a card that can't be answered aloud. */
export function readCardAnswer(spoken: string, card: AiCardAction): CardAnswer | undefined {
  const choices = choicesOf(card)
  if (choices.length === 0) return undefined
  const shown = choices.map(({ label, name }, index) => ({ id: `${index}`, label, name }))
  const answer = resolveDecisionVoiceAnswer(spoken, shown)
  // "T恤不要了" is no refusal where that is what was asked about.
  const texts = [spoken, card.title + choices.map(({ label }) => label)]
  if (answer.kind === 'cancel' && texts.every((text) => text.includes('不要了'))) {
    return { kind: 'none' }
  }
  if (answer.kind !== 'select') return answer
  const choice = choices[Number(answer.id)]
  return choice && { kind: 'reply', reply: choice.reply }
}

function choicesOf({ cardId, title, payload }: AiCardAction) {
  const decision = readDecision({ payload })
  if (decision?.mode === 'confirm') {
    const reply = buildConfirmReply(cardId)
    // Without a label of its own the card offers YES alone, since flat() drops the empty array.
    return [YES, decision.confirmLabel ?? []]
      .flat()
      .map((label) => ({ label, name: undefined, reply }))
  }
  if (decision?.mode !== 'select') return []
  // "收150元：一共这么多，还是先付这些？"
  const [, ...asked] = /([^：，]+)，?还是([^？]+)/.exec(title) ?? []
  // For the title above, asked is ['一共这么多', '先付这些']: the first option answers to the one, the
  // second to the other, and a third would fall back on its category label.
  return decision.items.map((option, index) => {
    const { productCode, categoryLabel } = getOptionDisplay(presentSelectOption(option))
    const name = asked[index] ?? categoryLabel
    return { label: productCode, name, reply: buildSelectReply(cardId, option) }
  })
}
