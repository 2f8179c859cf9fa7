/** The fields and buttons of the screen, by the labels and aliases that the device gives for them. */

import type { ScreenAgentOperable } from '@corvane/shared/ai'
import { KNOWN, readList, readPattern, type WordReader } from '../words/tokens'
import type { Word } from './word'

export function readControls(
  operables: readonly ScreenAgentOperable[],
): readonly WordReader<Word>[] {
  const controls = operables.filter(isSpokenOf)
  const named = controls.flatMap(({ label, aliases = [], ...control }) =>
    [label, ...aliases].map((said) => ({ said, ...control })),
  )
  const find = (name: string, type: ScreenAgentOperable['type']) =>
    named.find((each) => each.said === name && each.type === type)?.targetRef
  return [
    ...controls.filter(isText).map(readText),
    readList<Word>(
      named.map(({ said }) => {
        return [said, { kind: 'control', field: find(said, 'input'), button: find(said, 'button') }]
      }),
    ),
  ]
}

/** Whom and what it is about is said by names, and lines by theirs. */
function isSpokenOf({ targetRef, lineRef }: ScreenAgentOperable): boolean {
  return !lineRef && !/^(?:header|search|collections|form\/productCode)/.test(targetRef)
}

function isText({ type, value }: ScreenAgentOperable): boolean {
  return type === 'input' && typeof value === 'string'
}

/** Of what is written on buttons, all may stand in a pattern. */
function escapePattern(text: string): string {
  return text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
}

/** Up to the end of its clause a field takes whatever is said. */
function readText({ label, aliases = [], targetRef }: ScreenAgentOperable): WordReader<Word> {
  const names = [label, ...aliases].map(escapePattern).join('|')
  return readPattern(
    new RegExp(`(?:${names})(?:写上?|一下[，,]?|是|改成|改为)?((?:(?!然后)[^，。,；;])+)`),
    KNOWN,
    ([, value = '']) => ({ kind: 'value', targetRef, value: value.trim() }),
  )
}
