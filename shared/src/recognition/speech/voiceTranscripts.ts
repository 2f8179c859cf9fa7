/** Whole spoken instructions, such as T1003三十八码两件, on their way to the assistant. */

import { collectSizeAdhesionInsertions, separateAt, type TokenTiming } from './codeSizeSplit'
import { isVoiceOrderCodeLike, NUMERAL_CHARACTERS } from './spokenCodes'
import { cleanAsrTrailingPunctuation } from './voiceFilters'
import { buildVoiceNormalizeResult } from './voiceNormalisers'
import { beginsWithQuantity } from './voiceNumbers'
import type { VoiceAsrInput, VoiceNormalizeResult } from './voiceTypes'

export interface SplitTranscript {
  readonly normalizedText: string
  /** Where a code was cut off from what followed it. */
  readonly matches: readonly { readonly index: number }[]
  readonly sizeMatches: readonly { readonly index: number; readonly kind: string }[]
}

const CODE_RUN = new RegExp(`[A-Za-z${NUMERAL_CHARACTERS}-]+`, 'g')
const ONLY_HESITATION = /^[\s嗯呃哦噢诶唉啊，。、…？！,.?!]*$/

/** A pause lasts at least twice as long as the usual step from one character to the next. */
const PAUSE_FACTOR = 2

export function normalizePurchaseAgentTranscript(input: VoiceAsrInput): VoiceNormalizeResult {
  const text = input.rawText.trim()
  const timed = hasTimingOf(input, text)
  const { normalizedText, matches, sizeMatches } = splitAiOrderAsrByTimestampGap({
    text,
    tokens: timed ? (input.tokens ?? []) : [],
    timestamps: timed ? (input.timestamps ?? []) : [],
  })
  const steps = sizeMatches.map(({ kind }) => `${kind}SizeSplit`)
  return buildVoiceNormalizeResult(normalizedText, [
    ...(matches.length > 0 ? ['adhesionSplit'] : []),
    ...new Set(steps),
  ])
}

/** Empty when the speaker only hesitated. */
export function normalizeQuickSaleTranscript(input: VoiceAsrInput): VoiceNormalizeResult {
  const result = ONLY_HESITATION.test(input.rawText)
    ? buildVoiceNormalizeResult('', [])
    : normalizePurchaseAgentTranscript(input)
  logQuickSaleTranscriptPipeline(result)
  return result
}

/** Customers' names and prices are spoken at the counter: none of it goes into the run log. */
export function logQuickSaleTranscriptPipeline(_result: VoiceNormalizeResult): void {}

/** Parts codes, sizes and quantities that were spoken without a break the recogniser could write. */
export function splitAiOrderAsrByTimestampGap({
  text,
  tokens,
  timestamps,
}: {
  readonly text: string
  readonly tokens: readonly string[]
  readonly timestamps: readonly number[]
}): SplitTranscript {
  const timing = { ranges: tokenRanges(tokens), timestamps }
  const sizeMatches = collectSizeAdhesionInsertions(text, timing)
  const matches = findPausesBehindCodes(text, timing)
    .filter((index) => sizeMatches.every((size) => size.index !== index))
    .map((index) => ({ index }))
  const starts = [...sizeMatches, ...matches].map(({ index }) => index)
  return { normalizedText: separateAt(text, starts), matches, sizeMatches }
}

/** The times belong to the recogniser's own text, not to one that the user has changed. */
function hasTimingOf({ rawText, tokens = [], eventText }: VoiceAsrInput, text: string): boolean {
  return (
    tokens.length > 0 &&
    tokens.join('') === text &&
    eventText !== undefined &&
    cleanAsrTrailingPunctuation(eventText) === cleanAsrTrailingPunctuation(rawText)
  )
}

function tokenRanges(tokens: readonly string[]): TokenTiming['ranges'] {
  let end = 0
  return tokens.map((token) => {
    const start = end
    end += token.length
    return { start, end }
  })
}

/** A pause inside a code is only a hesitation: what follows must be a quantity or another code. */
function findPausesBehindCodes(text: string, timing: TokenTiming): number[] {
  return Array.from(text.matchAll(CODE_RUN)).flatMap(({ 0: run, index: start }) => {
    const steps = stepsWithin(timing, { start, end: start + run.length })
    const usual = steps.map(({ pace }) => pace).sort((a, b) => a - b)[Math.floor(steps.length / 2)]
    if (usual === undefined) return []
    return steps
      .filter(({ pace }) => pace >= PAUSE_FACTOR * usual)
      .map(({ index }) => index)
      .filter((index) => startsSomethingNew(text.slice(start, index), text.slice(index)))
  })
}

interface Step {
  readonly index: number
  /** How long each character of the token before took. */
  readonly pace: number
}

function stepsWithin(
  { ranges, timestamps }: TokenTiming,
  run: { readonly start: number; readonly end: number },
): Step[] {
  return ranges.flatMap(({ start }, token) => {
    const previous = ranges[token - 1]
    const began = timestamps[token - 1]
    const now = timestamps[token]
    if (!previous || began === undefined || now === undefined) return []
    return start > run.start && start < run.end
      ? [{ index: start, pace: (now - began) / (start - previous.start) }]
      : []
  })
}

function startsSomethingNew(code: string, rest: string): boolean {
  if (!isVoiceOrderCodeLike(code)) return false
  if (beginsWithQuantity(rest)) return true
  const next = rest.match(CODE_RUN)?.[0] ?? ''
  const isSameKind = /^[A-Za-z]/.test(code) ? /^[A-Za-z]/.test(next) : next.length === code.length
  return isVoiceOrderCodeLike(next) && isSameKind
}
