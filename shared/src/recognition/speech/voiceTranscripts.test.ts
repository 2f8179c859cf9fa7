/*
 * Builds recogniser events with artificial timings and checks where
 * normalizePurchaseAgentTranscript inserts spaces. The phrases mark pauses with spaces, which
 * speak turns into gaps in time, so the text handed over contains none of them.
 */
import { describe, expect, it } from 'vitest'
import { buildVoiceAsrInput } from './voicePurposes'
import { normalizePurchaseAgentTranscript } from './voiceTranscripts'

/** Speaks one character each 100 ms and rests for half a second at every space. */
function speak(phrase: string) {
  const tokens: string[] = []
  const timestamps: number[] = []
  let now = 0
  for (const character of phrase) {
    // A space only advances the clock. In 一零零三 三件 the token behind it comes 600 ms after the one
    // before, far above the 200 ms that count as a pause when the usual step is 100.
    now += character === ' ' ? 500 : 100
    if (character === ' ') continue
    tokens.push(character)
    timestamps.push(now)
  }
  return { text: `${tokens.join('')}。`, tokens, timestamps }
}

describe('an instruction spoken without commas', () => {
  it.each([
    ['a quantity', '一零零三 三件', '一零零三 三件', ['adhesionSplit']],
    ['another code', 'T1003 T1004', 'T1003 T1004', ['adhesionSplit']],
    ['another code of digits only', '1003 1004', '1003 1004', ['adhesionSplit']],
    ['a size', '一零零三 三十八码 两件', '一零零三 三十八码两件', ['shoeMaSizeSplit']],
  ])('is split where the speaker paused before %s', (_, phrase, split, steps) => {
    const event = speak(phrase)
    const heard = buildVoiceAsrInput(event.tokens.join(''), event)
    const { primary, appliedSteps } = normalizePurchaseAgentTranscript(heard)
    expect({ primary, appliedSteps }).toEqual({ primary: split, appliedSteps: steps })
  })

  // In T100 3004 the run behind the pause doesn't begin with a letter as T100 does, so it is not
  // taken for another code.
  it.each(['T10 03两件', '一零零 三两件', 'T100 3004'])(
    'keeps a code together in which the speaker only hesitated: %s',
    (phrase) => {
      const event = speak(phrase)
      const heard = buildVoiceAsrInput(event.tokens.join(''), event)
      expect(normalizePurchaseAgentTranscript(heard).primary).toBe(phrase.replace(' ', ''))
    },
  )

  it('ignores the pauses once the user has changed the text', () => {
    // One 三 has become 四, so the joined tokens no longer equal the text and the timings are
    // dropped.
    const heard = buildVoiceAsrInput('一零零四三件', speak('一零零三 三件'))
    expect(normalizePurchaseAgentTranscript(heard).primary).toBe('一零零四三件')
  })
})
