/** How many pieces there are, in plainer words. */

import { OTHER_SPEC } from '../otherPieces'
import { NUMBER, PIECES, UNIT } from '../spokenNumbers'
import { COUNT, PAUSE, type Plainer } from './plainer'

/** "少扫了一件，再加一件L" is one. */
const SAME_AGAIN = new RegExp(`[少漏][扫录打记算写数点]了?(${COUNT})${PAUSE}(?=再?[加补来添拿]\\1)`)
/** "三件L两件XL", and "XL四件，L三件" */
const TWO_PILES = `(?:${COUNT}${OTHER_SPEC}${PAUSE}?${COUNT}${OTHER_SPEC}|${OTHER_SPEC}${COUNT}${PAUSE}?${OTHER_SPEC}${COUNT})`
const FLAWED =
  '(?:带子|拉链|扣子|袖子|领子|袖口|领口)?(?:断|坏|破|开线|脱线|掉色|褪色|起球|脏|有洞)了?的'

export const COUNTS: readonly Plainer[] = [
  [SAME_AGAIN, ''],
  // "先打一件26020酒红M"
  [new RegExp(`^(?:先|再|帮我|给她)*打(?=${NUMBER}[${PIECES}]\\d{4})`), ''],
  // "五件里头三件L两件XL", "不，七件里XL四件，L三件" and "六件不全是L，三件L三件XL"
  [
    new RegExp(
      `(?<=^|${PAUSE})${COUNT}(?:里[头面]?|不[全都]*是${OTHER_SPEC}${PAUSE})(?=${TWO_PILES}$)`,
      'i',
    ),
    '',
  ],
  // "S补到跟M一样多"
  [/[补加凑减改][到成得]?(?=[跟和同与][^，,]{1,5}一样多$)/, ''],
  // "T恤两件变五件"
  [new RegExp(`(?<=${COUNT})变成?(?=${COUNT}$)`), '改成'],
  // "27的缺三条，只到两条", and "XL的厂里只发了三件"
  [new RegExp(`[缺少差]了?${COUNT}${PAUSE}(?=只[到来发收]了?${COUNT}$)`), ''],
  [new RegExp(`厂[里家商](?=只[到来发给]了?${COUNT}$)`), ''],
  // "三件，不是两件", and "不要两件，要三件"
  [new RegExp(`^(${COUNT})${PAUSE}不是${COUNT}$`), '是$1'],
  [new RegExp(`^不要${COUNT}${PAUSE}要(?=${COUNT}$)`), '是'],
  // "只发得出两条", "再放两件L的进去，同色" and "每件少退四块"
  [new RegExp(`(?<=[发调送拿退][得的]?)得?出来?(?=${COUNT}$)`), ''],
  // "一半留店里，一半送东街分店"
  [
    new RegExp(
      `^一半(?:自己|[给在]?店里)?留[^，,。]{0,4}${PAUSE}(?:另外?|剩下?的?)?(?=一半[调退送发])`,
    ),
    '',
  ],
  // "风衣开线的就一件，退一件", and "带子断了的一共六个，都退"
  [new RegExp(`${FLAWED}(?:就|只有|有)(${COUNT})${PAUSE}就?退\\1$`), '退$1'],
  [new RegExp(`^${FLAWED}(?=(?:一共|总共)${COUNT}${PAUSE}[都全]退$)`), ''],
  [new RegExp(`(?<=[到来]了)(?!\\d{4})(${NUMBER})$`), '$1件'],
  // "有五条压着，退三条", and "架上只剩三件，那就三件"
  [new RegExp(`有${COUNT}[^，,。\\d${PIECES}]{0,3}${PAUSE}(?=[就只先]*[退调发送]${COUNT}$)`), ''],
  [new RegExp(`(?<=[剩有]下?了?(${COUNT}))${PAUSE}(?:那|就|只|[退调发送要拿])+\\1$`), ''],
  // "一样退两条", of two goods or sizes; but of 也一样退两条 the count is what is alike.
  [new RegExp(`^一样(?=[退调发送拿要来]${COUNT}$)`), '每样'],
  // "退一手，酒红，每码一条": as many as there are sizes
  [new RegExp(`(?:${NUMBER})[手套](?=${PAUSE}(?:[^，,。\\d]{1,4}${PAUSE})?每个?[尺码色颜])`), ''],
  // "有一条昨天卖掉了"
  [
    new RegExp(
      `^([^，,。\\d有其]{0,5}?)(?:其中)?有?(${COUNT})(?:已经|刚才?|昨天|今天|前天|都|被?客?人)*(?:卖[掉光出]|买走|找不[着到]|丢)了$`,
    ),
    '$1少$2',
  ],
  // "六件太多，去掉四件"
  [new RegExp(`^${COUNT}(?:有?点|太)多了?${PAUSE}(?=[去拿减撤划]掉?${COUNT}$|少)`), ''],
  // "M到了八件，还差两件"
  [new RegExp(`(?<=[到来收]了?${COUNT})${PAUSE}还[差少缺]${COUNT}没?[到来]?$`), ''],
  // "三件里去掉一件白的", and "三件里一件卡其，一件豆绿，一件焦糖"
  [
    new RegExp(`^${COUNT}里[头面]?(?=[去拿删减]掉?${COUNT}|${COUNT}[^，,。]{1,4}${PAUSE}${COUNT})`),
    '',
  ],
  // "六条到了四条", and "订的六条，实收五条"
  [new RegExp(`(?:订[的了]?)?${COUNT}${PAUSE}?[只就]?(?=(?:到了?|来了|实收|实到)${COUNT})`), ''],
  [new RegExp(`实[收到](?=${COUNT})`), '到了'],
  [new RegExp(`差(${COUNT})没[到来发送]`), '少$1'],
  // "一包26068，粉色M二十件，L十件"
  [new RegExp(`^${NUMBER}大?[包箱捆袋](?=\\d{4,}[^，,。]*${PAUSE}.*${NUMBER}[${PIECES}])`), ''],
  // "M来了两包，一共十条", and "26011到了一箱，四十件"
  [
    new RegExp(
      `${NUMBER}大?[包箱捆袋]${PAUSE}(?:(?:[总一]?共|合计|加起来)[是有]?(?=${COUNT})|(?=(?:\\d\\d+|[^，,。\\d]?[十百][^，,。\\d]{0,3})${UNIT}(?:$|${PAUSE})))`,
    ),
    '',
  ],
  [new RegExp(`^还是(?=[要拿]${COUNT}吧?$)`), ''],
  // "剩下的下次再退"
  [
    new RegExp(
      `^(?:剩下?|其[他它余]|另外?)的?(?:${COUNT})?[先就都]*(?:下[次回]|以后|改天|回头|过几天)再?[退调发送]了?$`,
    ),
    '就这些',
  ],
  // "裤子涨到三条", and "一个都没坏，不退了"
  [new RegExp(`[涨提升添]到(?=${COUNT})`), '加到'],
  [new RegExp(`^一${UNIT}[都也]没(?:坏|问题|毛病|开线)了?${PAUSE}`), '全部'],
  // "不不，还是五件"
  [new RegExp(`^(?:不+|不对|算了)${PAUSE}还是[要拿退调发]?(?=${COUNT}吧?$)`), '一共'],
  // "要一条算了", and "给她两件得了"
  [
    new RegExp(`(?<=(?<![不别再又多还加])[要拿给来调退留][她他]?${COUNT})(?:算了|得了|拉倒)$`),
    '就行',
  ],
  // "2XL我一件没拿", "M刚被人买走，撤掉" and "M我扣一件下来"
  [new RegExp(`(?<=[^，,。])[我她他]一${UNIT}[都也]?没[拿要]啊?$`), '不要'],
  [/[刚已经]*被(?:人|客人|顾客|[她他])?[买拿挑订][走掉]?了?(?=[，,])/, ''],
  [new RegExp(`(?<=[留扣]下?${COUNT})下?来$`), ''],
  // "有两条粉的开线，没收"
  [
    new RegExp(
      `^有(${COUNT})([^，,。\\d]{1,4}?的)(?:开线|脱线|起球|掉色|染色|色差|有洞|[破坏脏])了?(?:${PAUSE}[^，,。\\d]*)?${PAUSE}[没不]收了?$`,
    ),
    '$2有$1开线，不收',
  ],
  [new RegExp(`^[哎唉]?算了[，,](?=${COUNT}[^不]*$)`), '不对，'],
]
