/** What a question takes over from those before it: "上个月呢" asks of the same goods. */

import type { ShopWords } from '../words/words'
import { findWithin, type Period } from './days'
import { type FilterWord, type Notion, readQuestionWords } from './questionWords'

export type Word = ReturnType<typeof readQuestionWords>[number]

const LONGEST_ADDITION = 20
/** Also where it says when: "上个月买了多少". "付了多少货款" and "退了多少货" may be of the whole shop. */
const OF_SOMEBODY = /(?:买|拿|给|[付退](?![了过]?多少货))[了过]?(?:多少|什么|几)/
/** "店员业绩" and "畅销款" are asked of the whole shop, and "哪款卖得最好" isn't. */
const LISTS = 'best|worst|missing|trend|monthly|compared|customers|clerks|categories'

/** Who doesn't say when, or not of what, means what was asked about before: "上个月呢", "退了多少货", "白色还有吗". */
export function goesOn(question: string, known: ShopWords, now: Date): boolean {
  if (question.length > LONGEST_ADDITION) return false
  const said = readQuestionWords(question, known, now).map(labelOf).join(' ')
  const says = (labels: string) => new RegExp(`\\b(?:${labels})\\b`).test(said)
  const namesSubject = says('unknown|shop|allShops|product|category|customer|supplier|clerk')
  const namesTime = says('days|ever|hour') || (says('now') && !says('stock|owed'))
  const isOfShop = /生意/.test(question) || (says(LISTS) && !/[卖买拿][得的了]/.test(question))
  const isOpen = !namesTime || says('pronoun|color|size|method') || OF_SOMEBODY.test(question)
  if (isOpen && !namesSubject && !isOfShop) return true
  // "今天怎么样" and "26011有几件" say all.
  if (!says('notion')) return !/怎|如何|\d有/.test(question)
  return /呢\P{L}*$/u.test(question) && !/多少|几|哪|什么|谁|怎/.test(question)
}

function labelOf(word: Word): string {
  if (word.kind === 'filter') return word.by
  return word.kind === 'notion' ? `notion ${word.notions.join(' ')}` : word.kind
}

/** The words of the last question, and those of the others for which it has none. */
export function joinQuestions(
  questions: readonly string[],
  known: ShopWords,
  now: Date,
): readonly Word[] {
  let words: readonly Word[] = []
  let asked: Period | undefined
  for (const question of questions) {
    const own = readQuestionWords(question, known, now).map((word) => {
      if (word.kind !== 'days') return word
      asked = findWithin(asked, word.part) ?? word.period
      return { ...word, period: asked }
    })
    const all = [...words.filter((word) => !own.some((other) => isInsteadOf(other, word))), ...own]
    words = all.map((word, at) =>
      isSupplier(all, at, known) ? { ...word, by: 'supplier' as const } : word,
    )
  }
  return words
}

const OF_GOODS = /product|category|color|size/
const OF_SALES = /product|category|color|size|customer|clerk/
/** Of whom or what there are such figures. */
const NARROWED_BY: Partial<Record<Notion, RegExp>> = {
  sold: OF_SALES,
  profit: OF_SALES,
  returned: OF_SALES,
  cost: OF_SALES,
  goods: OF_SALES,
  netProfit: /^$/,
  stock: OF_GOODS,
  bought: /supplier/,
  suppliers: /supplier|method/,
  payable: /supplier/,
  spent: /customer|supplier|method/,
  received: /customer|method/,
  expenses: /method/,
  owed: /customer|supplier/,
  clerks: /^$/,
  customers: /customer|clerk/,
  best: /category|customer|clerk/,
}

/** After "26011黑色还有几件", 白色 is another colour of it, 裤子 are other goods, and 付了多少 is about none. */
function isInsteadOf(word: Word, before: Word): boolean {
  if (word.kind === 'notion' && before.kind === 'filter') {
    // 谁 are others than those who were named.
    if (/谁|客户|厂家|供应商/.test(word.text) && /customer|supplier|clerk/.test(before.by))
      return true
    return word.notions.some((notion) => NARROWED_BY[notion]?.test(before.by) === false)
  }
  // What wasn't understood may be the name of who buys or owes, and is nothing to 毛利.
  if (before.kind === 'unknown') return word.kind === 'notion' && !/[买拿给付退欠]/.test(word.text)
  // Known of now only.
  if (word.kind === 'notion' && before.kind === 'days') {
    return word.notions.some((notion) => /stock|owed|payable/.test(notion))
  }
  if (word.kind === 'filter' && before.kind === 'filter') {
    return word.by === before.by || !isDetail(word)
  }
  return word.kind === before.kind || (saysWhen(word) && saysWhen(before))
}

function saysWhen({ kind }: Word): boolean {
  return /days|ever|hour|now/.test(kind)
}

/** "白色" and "微信" say nothing of whose they are. */
function isDetail({ by }: FilterWord): boolean {
  return /color|size|method/.test(by)
}

/** A supplier who buys here, too, is asked about as one where the shop owes or pays him: "欠锦绣制衣厂多少". */
function isSupplier(words: readonly Word[], at: number, { suppliers }: ShopWords): boolean {
  const [before, word] = [words[at - 1], words[at]]
  if (word?.kind !== 'filter' || word.by !== 'customer') return false
  const said = words.map(labelOf).join(' ')
  const isBehind = before?.to === word.from && /[欠付给]了?$/.test(before.text)
  const isMeant = /bought|payable|suppliers/.test(said) || (isBehind && /owed|spent/.test(said))
  return isMeant && suppliers.some((name) => name.includes(word.value))
}
