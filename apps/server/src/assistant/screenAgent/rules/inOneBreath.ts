/** "退2001两件换2002一件", "调2001三件到东门店": several wishes that no pause divides. Who gets the goods comes first. */

import { DRAFT_REF, type ScreenAgentPageSnapshot } from '@corvane/shared/ai'
import { isBuyer, isPerson, readBuyer } from '../spokenBuyer'
import { FIGURE, NUMBER, UNIT } from '../spokenNumbers'
import { countSpecs, readKnownSpecs } from '../spokenSpecs'
import { linesOf } from './answer'

const COUNT = `${FIGURE}${UNIT}`
/** "王姐退2001一件" */
const BACK = /^(?!客户|顾客)([^我要想给]{2,4})(?=[退换][a-z\d])(.+)$/i
const EXCHANGED = new RegExp(`^([a-z]*\\d{3,})换成?([a-z]*\\d{3,})(.*?)(${COUNT})?$`, 'i')
const SWAPPED = new RegExp(
  `^退?([a-z]+-?\\d+|\\d{3,})(.+?)(${NUMBER}${UNIT})?换成?(.+?)(${NUMBER}${UNIT})?$`,
  'i',
)
/** "退袜子一双换外套一件" */
const OTHER_GOODS = `(?!${COUNT})[\\u4e00-\\u9fff]{2,}${COUNT}`
const NEXT_LIST = new RegExp(
  `(?<=${UNIT}|\\d|^(?:客户|顾客).+)(?=[退换](?:${COUNT})?[a-z\\d])|(?<=${UNIT})(?=换${OTHER_GOODS})`,
  'i',
)
const TAKEN = new RegExp(`(?<=${UNIT})换成(?=${OTHER_GOODS})`)

/** "进价六十售价一百二" */
const NEXT_PRICE = new RegExp(`(?<=${FIGURE}|[块元])(?=成本|进|零?售价?|卖)`)

export function splitByList(text: string, page: ScreenAgentPageSnapshot): readonly string[] {
  const { context, toolNames } = page
  if (linesOf(page)[0]?.lineRef === DRAFT_REF) return text.split(NEXT_PRICE)
  if ('customerId' in context) {
    const [, name = '', rest = ''] = BACK.exec(text) ?? []
    return isBuyer(name) ? [`客户${name}`, ...splitExchange(rest)] : splitExchange(text)
  }
  if (toolNames.includes('addSalesProduct')) {
    // "王姐要两件2001", "王姐来了"
    const { name = text, rest } = readBuyer(text)
    if (name !== text && rest) return [`客户${name}`, rest]
    return isPerson(name) && !/^[客顾]/.test(text) ? [`客户${name}`] : [text]
  }
  if ('supplierId' in context) return splitPartner(text, '退给', GIVEN_BACK)
  return 'targetShopId' in context ? splitTransfer(text) : [text]
}

const GIVEN_BACK = [
  new RegExp(`^(?<goods>.+${COUNT})退?给(?<to>.+)$`),
  /^给(?<to>.+?)退(?<goods>.+)$/,
]
const SENT = [
  new RegExp(`^(?<goods>.+${COUNT})(?:(?:调|发|送)?[到给往去]|调)(?<to>.+)$`),
  /^(?:(?:调|发|送)?[到给往去])?(?<to>[\u4e00-\u9fff]+?店)要?(?<goods>.*\d.*)$/,
]

const FETCHED = /^(?:.*从)?([\u4e00-\u9fff]+?店).*[过回]来/
const FROM = /^从([\u4e00-\u9fff]+?店)[调发送拿]?出?(.*\d.*)$/

function splitTransfer(text: string): readonly string[] {
  // "南门店调过来2001三件": another shop sends its goods itself, whatever they are.
  const sender = FETCHED.exec(text)?.[1]
  if (sender) return [`从${sender}调出`]
  const [, source, rest = text] = FROM.exec(text) ?? []
  const wishes = splitPartner(rest, '调到', SENT)
  return source ? [`从${source}调出`, ...wishes] : wishes
}

function splitPartner(text: string, verb: string, patterns: readonly RegExp[]): readonly string[] {
  for (const pattern of patterns) {
    const { to, goods } = pattern.exec(text)?.groups ?? {}
    if (to && goods) return [verb + to, goods]
  }
  return [text]
}

function splitExchange(text: string): readonly string[] {
  const [, back, out, specs = '', counted = ''] = EXCHANGED.exec(text) ?? []
  // "26246换2001红色M": the red one is what he takes.
  if (back && out) return [`退${back}${counted}`, `换${out}${specs}${counted}`]
  const [, code, from = '', givenBack, to = '', given = givenBack ?? '一件'] =
    SWAPPED.exec(text) ?? []
  const [returned, taken] = [readKnownSpecs(from), readKnownSpecs(to)]
  if (code && returned && taken && countSpecs(returned) > 0 && countSpecs(taken) > 0) {
    // "2001红色M换L": the large one is red, too.
    const kept = (['axis1', 'axis2'] as const).filter((axis) => taken[axis].length === 0)
    const same = kept.flatMap((axis) => returned[axis]).join('')
    return [`退${code}${from}${givenBack ?? given}`, `换${code}${same}${to}${given}`]
  }
  return text.replace(TAKEN, '换').split(NEXT_LIST)
}
