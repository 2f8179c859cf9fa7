/** Customers, suppliers and shops, by their names and the beginnings of them. */

import { KNOWN, readList, readPattern, type WordReader } from '../words/tokens'
import type { Word } from './word'

/** More than any two known words: 黑白服饰 is no reason to take 黑白 for a supplier. */
const BEGINNING = 2 * KNOWN + 1
/** More than four known words: only where nothing else explains the characters. */
const GUESS = 4 * KNOWN
const SHORTEST_FIRM = 4
const SURNAMES =
  '王李张刘陈杨赵黄周吴徐孙胡朱高林何郭马罗梁宋郑谢韩唐冯于董萧程曹袁邓许傅沈曾彭吕苏卢蒋蔡贾丁魏薛叶阎余潘杜戴夏钟汪田任姜范姚谭廖邹熊陆郝孔崔康邱秦史顾侯邵孟龙段雷汤尹黎易武乔贺赖龚'

export function readPartners(names: readonly string[]): readonly WordReader<Word>[] {
  const partner = (name: string): Word => ({ kind: 'partner', name })
  return [
    readList<Word>(names.map((name) => [name, partner(name)])),
    readList<Word>(
      names.flatMap((name) => partsOf(name, names).map((said) => [said, partner(name)])),
      BEGINNING,
    ),
    readPattern(/(?<!\d)1[3-9]\d{9}(?!\d)/, KNOWN, ([phone]) => ({ kind: 'partner', phone })),
    // Whoever is new to the shop: nobody else is named so plainly.
    readPattern(/[\u4e00-\u9fff](?:[姐哥总姨]|老板娘?|女士|先生|老师)/, GUESS, ([name]) =>
      partner(name),
    ),
    // "王五26011黑色M两件", "小李"
    readPattern(
      new RegExp(
        `(?<=^|[，。,；;\\s给])(?:[小老阿][${SURNAMES}]|[${SURNAMES}][\\u4e00-\\u9fff]{1,2}(?=\\d{4}|[，,要拿买来退]))`,
      ),
      GUESS,
      ([name]) => partner(name),
    ),
    readPattern(
      /(?:客户|供应商)(?:是|叫|改成|换成)?([^\d\s，。,；;]{2,3})(?=$|[，。,；;])/,
      GUESS + KNOWN,
      ([, name = '']) => partner(name),
    ),
  ]
}

/** 东街, 东街店 and 分店 for 东街分店, unless another is called so, too. People are called by their whole names. */
function partsOf(name: string, names: readonly string[]): readonly string[] {
  if (name.length < SHORTEST_FIRM) return []
  const lengths = Array.from({ length: name.length - 2 }, (_, index) => index + 2)
  const street = /^(.+)分店$/.exec(name)?.[1]
  return [
    ...lengths.map((length) => name.slice(0, length)),
    ...(street ? [`${street}店`, '分店'] : []),
  ].filter((said) => names.every((other) => other === name || !other.includes(said)))
}
