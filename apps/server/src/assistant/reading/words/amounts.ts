/** What the words around an amount of money have in common. */

import { NUMBER, readNumber, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

/** Nothing but a colour or a size, up to the end of the clause */
export const SPEC_ONLY =
  '(?!\\d{4}|[一两二三四五六七八九十\\d]+[件条个双套])[^，。,；;！!裤裙包鞋靴衣衫恤服套褂袄帽袜货款]{1,6}(?:$|[，。,；;！!])'
export const END = '(?=$|[，。,；;！!])'
/** "400整", but 整单 is another word. */
export const AMOUNT = `${NUMBER}(?:块钱?|元)?(?:整(?![单套]))?(?!${UNIT}|[折码\\d.X]|成(?!交))`
export const PERSON = '(?:[我你她他您]们?|客人|对方|人家)'

export const money = (said: string, word: ScreenWord): WordReader<ScreenWord> =>
  readPattern(new RegExp(said, 'i'), KNOWN - 1, () => word)

export const FILLER = { kind: 'filler' } as const
export const ENOUGH = { kind: 'filler', says: 'enough' } as const
export const TOTAL = { kind: 'total' } as const

export function readYuan(said: string | undefined): number | undefined {
  return readNumber(said?.replace(/块钱?|元|整/g, ''))
}
