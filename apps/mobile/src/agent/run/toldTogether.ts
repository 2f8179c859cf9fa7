/** What a long instruction has done, short enough to be read in passing. */

import { groupBy } from '@corvane/shared/records'

/** More would hide the cart that they are about. */
const MOST_NAMED = 3
const MOST_SENTENCES = 5

/** "已添加商品：A1" and "已添加商品：B2" are one sentence, and of many goods only the first are named. */
export function tellTogether(labels: Iterable<string>): string {
  const alike = [...groupBy([...labels].map(splitLabel), (label) => label.sentence).values()]
  const told = alike.slice(0, MOST_SENTENCES).map(tellAlike)
  const others = alike.slice(MOST_SENTENCES).flat().length
  return [...told, ...(others > 0 ? [`另有 ${others} 项`] : [])].join('；')
}

interface Label {
  /** Without its name, for which there is a `GAP`. */
  readonly sentence: string
  readonly name: string
}

const GAP = '\0'
const NAMED = [
  // 已添加商品：A1，请填写颜色尺码的数量
  /^([^：]+：)([^，；（]+)(.*)$/,
  // A1 在盘点列表中，请核对数量
  /^()([^，：]+)( [^ ：]+)$/,
]

function splitLabel(label: string): Label {
  const [, before, name, after] = NAMED.map((form) => form.exec(label)).find(Boolean) ?? []
  return name === undefined
    ? { sentence: label, name: '' }
    : { sentence: `${before}${GAP}${after}`, name }
}

function tellAlike(labels: readonly [Label, ...Label[]]): string {
  const names = labels.slice(0, MOST_NAMED).map(({ name }) => name)
  const all = labels.length > MOST_NAMED ? `等 ${labels.length} 款` : ''
  return labels[0].sentence.replace(GAP, () => names.join('、') + all)
}
