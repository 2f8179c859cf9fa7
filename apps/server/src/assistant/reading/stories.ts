/** "看错单子了", "她嫌贵": why something is said. Beside what is understood it needs no remark. */

import type { SpokenWord } from './vocabulary'

const TELLING: readonly SpokenWord['kind'][] = ['unknown', 'filler']
/** What happened, or how things are; a name alone may be goods that nobody knows. */
const STORY =
  /[了过着遍下]$|有点|嫌|砍价|还价|太[多少]$|[塞装]不下$|^都有|^[她他我].+看$|^(?:都是|也是|有点|刚|还在).*的?$|^[她他].+的$/
/** Whoever refuses, gives back, pays or counts wants something done. */
const OF_WEIGHT =
  /[不别没未无免除先退换调改减扣抵欠赊付给收找补赔送钱款价元块折双半俩仨几两号码色反另零\d]|重[新来]|[掉走齐]|一[样起]/

export function isStory(clause: readonly SpokenWord[]): boolean {
  const text = clause.map((word) => word.text).join('')
  const told = clause.filter(
    ({ kind }) => kind !== 'filler' && kind !== 'priceName' && kind !== 'cue',
  )
  const isLight = (word: SpokenWord) => word.kind !== 'unknown' || !OF_WEIGHT.test(word.text)
  return (
    clause.some(({ kind }) => kind !== 'filler') &&
    STORY.test(text) &&
    clause.every(isTelling) &&
    told.every(isLight)
  )
}

/** "又数了一遍", and 涨价了 without an amount */
function isTelling(word: SpokenWord): boolean {
  const isAgain = word.kind === 'deed' && /^(?:[又再]|数了?)$/.test(word.text)
  return (
    isAgain ||
    TELLING.includes(word.kind) ||
    (word.kind === 'cue' && word.isUnnamed) ||
    (word.kind === 'all' && word.isOfThese) ||
    (word.kind === 'per' && word.text.startsWith('这')) ||
    (word.kind === 'correction' && word.isOfSize) ||
    word.kind === 'priceName' ||
    (word.kind === 'dearer' && /[贵涨]/.test(word.text))
  )
}
