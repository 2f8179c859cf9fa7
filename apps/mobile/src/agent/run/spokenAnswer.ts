/** Reads an answer that is spoken while the agent asks the user to choose. */

import { withoutSmallTalk } from '@corvane/shared/recognition'
import { readOrdinal } from './ordinals'

export type SpokenDecisionAnswer =
  { readonly kind: 'none' | 'cancel' } | { readonly kind: 'select'; readonly id: string }

interface Option {
  readonly id: string
  /** As the user sees it. */
  readonly label: string
  /** What goods are called, below their number, or what a question calls the choice. */
  readonly name?: string | undefined
}

const NONE: SpokenDecisionAnswer = { kind: 'none' }

const NUMERALS = '0-9一二贰两俩三叁四肆五伍六陆七柒八捌九玖十拾壹'
const LINE_OF_THE_LIST = new RegExp(`第[${NUMERALS}]+行`)
const PLACE_OF_AN_OPTION = new RegExp(`^第([${NUMERALS}]+)[个款项]?$`)
/** As choices say it. */
export const YES = '没错'
const CONSENT = /^(?:对|是|嗯|好|行|可以|就这样|确认|确定)+的?$/
const REFUSAL = /^不[对是]$|都不[对是]|取消|算了|不要了|叉掉|关掉|关闭/
const FILLER =
  '(?:我要的是|我要|那?就[要是行好]?|[帮给]我|拿|[这那][个款行件条双]|商品|尺码|码数|颜色|都是|都要|还是|不不|[的选都吧啊呀嗯哦])+'
const LAST_FILLERS = new RegExp(`${FILLER}$`)
const FIRST_FILLERS = new RegExp(`^${FILLER}`)
/** What a few words of a choice don't choose: a way out ("新的", "是这个"), and what was said before it is confirmed. */
const NOT_NAMED = new RegExp(`^(?:新建|都不是).*|^.*(?=${YES})`)
/** "每个码两件，2XL没有" says more than which option it is. */
const COUNT = new RegExp(`[${NUMERALS}][件条个双套只]|没`)

export function resolveDecisionVoiceAnswer(
  spokenText: string,
  options: readonly Option[],
): SpokenDecisionAnswer {
  const names = options.flatMap(({ label, name = label }) => [label, name])
  const answer = normalise(withoutSmallTalk(spokenText, names)).replace(CONSENT, YES)
  if (!answer || options.length === 0 || LINE_OF_THE_LIST.test(answer)) return NONE
  if (REFUSAL.test(answer)) return { kind: 'cancel' }
  const labelled = options.map(({ id, label, name = '' }) => {
    const text = normalise(label + name).replace(NOT_NAMED, '')
    return { id, label: normalise(label), name: normalise(name), text }
  })
  const end = answer.replace(LAST_FILLERS, '')
  const rest = end.replace(FIRST_FILLERS, '')
  if (!rest) return NONE
  if (/^(?:新建|创建)/.test(rest)) {
    return selectOnly(labelled.filter(({ label }) => label.startsWith('新建')))
  }
  const exact = selectOnly(labelled.filter(({ label }) => label === answer))
  if (exact.kind === 'select') return exact
  const whole = labelled.filter(({ label }) => isSaidWhole(label, answer))
  // 李姐服饰 is a part of 成都李姐服饰, too.
  const longest = whole.filter(({ label }) => whole.every((other) => !isWithin(label, other.label)))
  if (whole.length > 0) return selectOnly(longest)
  const place = PLACE_OF_AN_OPTION.exec(rest)?.[1]
  if (place !== undefined) {
    const option = labelled[(readOrdinal(place) ?? 0) - 1]
    return option ? { kind: 'select', id: option.id } : NONE
  }
  const named = selectOnly(labelled.filter(({ label, name }) => [label, name].includes(rest)))
  if (named.kind === 'select') return named
  // 都 begins the name 都市丽人, too.
  const part = [end, rest].find((said) => labelled.some(({ text }) => isPartOfName(said, text)))
  return part ? selectOnly(labelled.filter(({ text }) => isPartOfName(part, text))) : NONE
}

function isSaidWhole(label: string, answer: string): boolean {
  return label.length >= 3 && answer.includes(label) && !COUNT.test(answer.replace(label, ''))
}

function isWithin(name: string, longer: string): boolean {
  return name !== longer && longer.includes(name)
}

/** "一" is in "一共150", too. */
const SAYS_NOTHING = new RegExp(`^[不是${NUMERALS}]$`)

/** "20" is no part of 12001, but "26011" is one of 26011圆领T恤. */
function isPartOfName(said: string, text: string): boolean {
  return !SAYS_NOTHING.test(said) && partsOf(text).includes(partsOf(said))
}

function partsOf(text: string): string {
  return ` ${text.match(/[0-9A-Z]+|./g)?.join(' ')} `
}

function selectOnly(options: readonly Option[]): SpokenDecisionAnswer {
  const [option, another] = options
  return option && !another ? { kind: 'select', id: option.id } : NONE
}

function normalise(text: string): string {
  return text.replace(/[\s，。,.、!！?？]/g, '').toUpperCase()
}
