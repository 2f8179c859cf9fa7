/** Reads an answer that is spoken while the agent asks the user to choose. */

import { readOrdinal } from './ordinals'

export type SpokenDecisionAnswer =
  { readonly kind: 'none' | 'cancel' } | { readonly kind: 'select'; readonly id: string }

interface Option {
  readonly id: string
  /** As the user sees it. */
  readonly label: string
}

const NONE: SpokenDecisionAnswer = { kind: 'none' }

const NUMERALS = '0-9一二贰两俩三叁四肆五伍六陆七柒八捌九玖十拾壹'
const LINE_OF_THE_LIST = new RegExp(`第[${NUMERALS}]+行`)
const PLACE_OF_AN_OPTION = new RegExp(`^第([${NUMERALS}]+)[个款项]?$`)
const REFUSAL = /都不对|取消|算了|不要了|叉掉|关掉|关闭/
const FILLERS =
  /我要的是|我要|就那个|就要|那个|这个|这款|那款|这行|那行|商品|尺码|码数|颜色|都是|都要|还是|不不|就是|[的选都吧啊呀嗯哦]/g
/** "每个码两件，2XL没有" says more than which option it is. */
const COUNT = new RegExp(`[${NUMERALS}][件条个双套只]|没`)

export function resolveDecisionVoiceAnswer(
  spokenText: string,
  options: readonly Option[],
): SpokenDecisionAnswer {
  const answer = normalise(spokenText)
  if (!answer || options.length === 0 || LINE_OF_THE_LIST.test(answer)) return NONE
  if (REFUSAL.test(answer)) return { kind: 'cancel' }
  const labelled = options.map(({ id, label }) => ({ id, label: normalise(label) }))
  if (/^(?:新建|创建)/.test(answer)) {
    return selectOnly(labelled.filter(({ label }) => label.startsWith('新建')))
  }
  // Before fillers go: a name may hold one, and may be part of another name.
  const exact = selectOnly(labelled.filter(({ label }) => label === answer))
  if (exact.kind === 'select') return exact
  const rest = answer.replace(FILLERS, '')
  if (!rest) return NONE
  const place = PLACE_OF_AN_OPTION.exec(rest)?.[1]
  if (place !== undefined) {
    const option = labelled[(readOrdinal(place) ?? 0) - 1]
    return option ? { kind: 'select', id: option.id } : NONE
  }
  return selectOnly(labelled.filter(({ label }) => resembles(label, rest)))
}

function resembles(label: string, rest: string): boolean {
  if (!label) return false
  if (label === rest) return true
  if (label.length >= 3 && rest.includes(label)) return !COUNT.test(rest.replace(label, ''))
  // Digits and letters alone are too little: "20" is in many item numbers.
  return /[^0-9A-Z]{2}/.test(rest) && label.includes(rest)
}

function selectOnly(options: readonly Option[]): SpokenDecisionAnswer {
  const [option, another] = options
  return option && !another ? { kind: 'select', id: option.id } : NONE
}

function normalise(text: string): string {
  return text.replace(/[\s，。,.、!！?？]/g, '').toUpperCase()
}
