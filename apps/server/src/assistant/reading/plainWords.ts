/** The same in fewer or plainer words, whatever stands on the screen. */

import { OTHER_SPEC } from './otherPieces'
import { NUMBER, PIECES, UNIT } from './spokenNumbers'

/**
 * Turns a spoken sentence into plainer wording with regular expressions alone, without looking at
 * any page. simplify sends the text through the whole SIMPLER table, each rule working on what the
 * one before it left, while countRight applies MISCOUNTED by itself and is not part of simplify.
 * Text that no rule matches comes back as it was. The patterns are put together from the string
 * fragments below and from imported ones, so a change to one fragment reaches every rule that
 * embeds it.
 */
const COUNT = `${NUMBER}${UNIT}`
const PAUSE = '[，,。]'

/** "少扫了一件，再加一件L" is one, "换回M" a change like any other, and in "是鹅黄，扫错了" the end only says why. */
const SAME_AGAIN = new RegExp(`[少漏][扫录打记算写数点]了?(${COUNT})${PAUSE}(?=再?[加补来添拿]\\1)`)
/**
 * Letter sizes such as S, XXL or 2XL; number sizes like 28 are not covered and are spelled out as
 * two digits where a rule wants them. The group does not capture, so $1 in the rules that embed it
 * keeps its meaning.
 */
const SIZE = '(?:\\dX|X*)[SML]'
const MISREAD = '[扫录打记写算数]'
/** "三件L两件XL", and "XL四件，L三件" */
const TWO_PILES = `(?:${COUNT}${OTHER_SPEC}${PAUSE}?${COUNT}${OTHER_SPEC}|${OTHER_SPEC}${COUNT}${PAUSE}?${OTHER_SPEC}${COUNT})`
/**
 * One to three characters, a verb and a size. In 墨绿要L粉的要M the rule finds this twice in a row, the
 * second time only looking ahead, and sets a comma between them: 墨绿要L，粉的要M.
 */
const WANTED_SIZE = '[^，,。\\d]{1,3}[要换改]成?(?:[\\dX]*[SML]|\\d\\d)码?的?'

/**
 * The garment part may be missing, but the closing 的 may not. 风衣开线的就一件，退一件 becomes 风衣退一件; the rule
 * asks for the same count twice, so three flawed and one returned stay as they were said.
 */
const FLAWED =
  '(?:带子|拉链|扣子|袖子|领子|袖口|领口)?(?:断|坏|破|开线|脱线|掉色|褪色|起球|脏|有洞)了?的'

/**
 * Order counts, since a rule may need the wording that an earlier one produces: 灰的不要了换回米色 first
 * gets 换成 for 换回, and only then does the rule that looks for 换成 behind 不要了 put in the comma. Much
 * of the context stands in lookaheads and lookbehinds, which are tested but not replaced. A rule
 * must also not catch the result of another: 往大拿一号 becomes 换大一号, and the later rule that adds 换
 * leaves it alone because its name part excludes 换. That later rule carries the g flag so that
 * both halves of 毛衣拿大一号，裙子小一号 are changed.
 */
const SIMPLER: readonly (readonly [said: RegExp, plain: string])[] = [
  [SAME_AGAIN, ''],
  // "先打一件26020酒红M"
  [new RegExp(`^(?:先|再|帮我|给她)*打(?=${NUMBER}[${PIECES}]\\d{4})`), ''],
  // "五件里头三件L两件XL", and "不，七件里XL四件，L三件"
  [new RegExp(`(?<=^|${PAUSE})${COUNT}里[头面]?(?=${TWO_PILES}$)`, 'i'), ''],
  // "衬衫颜色分一下，藏青两件，墨绿四件"
  [new RegExp(`(?:颜色|尺?码)(?:重新)?[分拆]一?下${PAUSE}`), ''],
  // "粉的十件，白的十件，刚才扫成一个色了"
  [new RegExp(`${PAUSE}(?:我|刚才|都|全)*${MISREAD}成同?一[个种款]?(?:颜?色|尺?码)了$`), ''],
  // "说是XL，其实拿的2XL"
  [
    new RegExp(
      `^说的?是(${SIZE}|${OTHER_SPEC})${PAUSE}其实[拿要来到发给]的?是?(?=(?:${SIZE}|${OTHER_SPEC})$)`,
      'i',
    ),
    '$1换成',
  ],
  // "外套S太小，拿L"
  [
    new RegExp(
      `^([^，,。\\d]{1,5}?${SIZE})(?:太|有点|偏)?[大小]了?${PAUSE}[拿换要来]成?(?=${SIZE}码?的?$)`,
      'i',
    ),
    '$1换成',
  ],
  // "往大拿一号"
  [/^往([大小])[里了]?[拿换挑]?(?=一个?[号码]$)/, '换$1'],
  // "T恤两件变五件"
  [new RegExp(`(?<=${COUNT})变成?(?=${COUNT}$)`), '改成'],
  // "后加的三件要M"
  [new RegExp(`^(?:后来?|刚才?|新)加的(${COUNT})[要换拿]成?(?=${OTHER_SPEC}$)`, 'i'), '$1换成'],
  // "27的缺三条，只到两条", and "XL的厂里只发了三件"
  [new RegExp(`[缺少差]了?${COUNT}${PAUSE}(?=只[到来发收]了?${COUNT}$)`), ''],
  [new RegExp(`厂[里家商](?=只[到来发给]了?${COUNT}$)`), ''],
  // "雾蓝的也照这样来一套"
  [/[照按]这样[来配]一[套份]$/, '一样'],
  [/(?:还是)?(?:要)?[换改]回(?:成|到)?(?![来去原])/, '换成'],
  [/(?<=是[^，,。]{1,6})[，,](?:我|刚才)*(?:[扫拿录打点记看写搞弄说][错反]|看走眼)了$/, ''],
  [/(不是[^，,。是\d]{1,4})(?=是[^，,。]{1,4}$)/, '$1，'],
  // "毛衣拿大一号，裙子小一号": no second one
  [
    new RegExp(
      `(?<=^|${PAUSE})([^，,。\\d再又加多也还来换改比]{1,6}?)[拿要]?(?=[大小][一两]个?[号码]的?(?:$|${PAUSE}))`,
      'g',
    ),
    '$1换',
  ],
  [/^(?=[大小][一两]个?[号码]的?吧?$)/, '换'],
  // "卡其的还是28"
  [/^([^，,。\d]{1,5})还是要?(?=(?:[\dX]*[SML]|\d\d)码?的?吧?$)/i, '$1换成'],
  // "三件，不是两件", and "不要两件，要三件"
  [new RegExp(`^(${COUNT})${PAUSE}不是${COUNT}$`), '是$1'],
  [new RegExp(`^不要${COUNT}${PAUSE}要(?=${COUNT}$)`), '是'],
  // "只发得出两条", "再放两件L的进去，同色" and "每件少退四块"
  [new RegExp(`(?<=[发调送拿退][得的]?)得?出来?(?=${COUNT}$)`), ''],
  [/(?<=[放加装塞添][^，,。]*)进去(?=$|[，,。])/, ''],
  [new RegExp(`(每[${PIECES}])少退(?=${NUMBER}(?:块钱?|元)?$)`), '$1减'],
  // "M码卖得动，只退三件"
  [/(?<=^[^，,。]{1,6})(?:还|都|也)*(?:卖得[动好快掉]|好卖)(?=[，,][只就留])/, ''],
  // "只调修身的那款，另外两款去掉"
  [
    new RegExp(
      `^([只就][调退要送发][^，,。\\d]{1,5}的)那[款个种](?:${PAUSE}(?:另外?|其[他它余]|剩下?)的?(?:${NUMBER}[款个种样])?[都就先]*(?:[去拿删]掉|不[要调退送发]))?了?$`,
    ),
    '$1',
  ],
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
  // "一百三十一打到我们卡里了" are no dozens.
  [
    new RegExp(
      `(${NUMBER}(?:块钱?|元)?)打[到进](?:[我他她你]们?)?的?(?:银行)?(?:卡|账户?)[里上]*了?$`,
    ),
    '$1收到了',
  ],
  // "墨绿要L粉的要M"
  [new RegExp(`(${WANTED_SIZE})(?=${WANTED_SIZE})`, 'i'), '$1，'],
  // "28的去掉一条，换成29"
  [new RegExp(`(?:[去拿减]掉|减)(${COUNT})${PAUSE}(?=[换改]成?${OTHER_SPEC}$)`, 'i'), '$1'],
  // "再来一件，换个颜色，灰的": it is the new one that is grey.
  [
    new RegExp(
      `([再又多加添][^，,。\\d]{0,3}?${COUNT}${PAUSE})[换改]成?(?:个(?:颜色|尺?码)${PAUSE})?(?=${OTHER_SPEC}$)`,
      'i',
    ),
    '$1',
  ],
  // "衬衫颜色扫错，鹅黄的"
  [/(颜色|尺?码)([扫拿录打])错[，,]是?(?=[^，,。]{1,4}$)/, '$1$2错了，是'],
  [new RegExp(`(?<=[到来]了)(?!\\d{4})(${NUMBER})$`), '$1件'],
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
  // "灰的不要了换成米色"
  [/(?<=不要了?)(?=[换改]成)/, '，'],
  [new RegExp(`^还是(?=[要拿]${COUNT}吧?$)`), ''],
  // "换成26012，白色M的"
  [/((?:换|改)成?\d{4,})[，,](?=[^，,。\d]{0,4}(?:[SMLX\d]+)码?的?$)/i, '$1'],
  // "S码的没有，来的全是M"
  [
    new RegExp(`^(.{1,4}?)的?没有?[来到]?${PAUSE}[发送]?[来到]的[全都]*是(?=${OTHER_SPEC}$)`, 'i'),
    '$1换成',
  ],
  // "米色的L缺货，拿XL代替"
  [
    /^([^，,。]{1,6}?)(?:缺货|没货|断货|断码)了?[，,][就先]?[拿用发给换]成?([^，,。]{1,4}?)(?:代替|顶上?|顶替|吧)$/,
    '$1换成$2',
  ],
  [new RegExp(`^[哎唉]?算了[，,](?=${COUNT}[^不]*$)`), '不对，'],
  [/^(?:又[变改]了|算了|哎)[，,]?还是(?=(?:X*|\dX)[SML]码?的?吧?$)/i, '不对，是'],
]

/** Why another count holds, on every screen: "酒红的没这么多，三条", "不止一件，三件" and "27码的扫重了，只有一条" */
const MISCOUNTED = new RegExp(
  `(?:没有?[这那]么多|不止(?:${COUNT})?|(?:同一[件条个款])?[扫录打数点记]重了?(?=[，,][^，,]{0,3}[就只是])|后面[漏少][了打写输]*个零|[多漏][扫录打]了?|[扫写打录算记]成${COUNT}了?)${PAUSE}(?=(是|只)?[有是]?(${COUNT}[了吧]?$)?)`,
)
/**
 * Both captures sit in the lookahead, so the count itself stays in the text and only the excuse
 * before it goes. 酒红的没这么多，三条 becomes 酒红的是三条, as a bare count needs 是 to be read as a correction.
 * In 27码的扫重了，只有一条 the word 只 is already there, so nothing is put in: 27码的只有一条. Without a count at
 * the end the excuse is dropped too.
 */
export const countRight = (text: string): string =>
  text.replace(MISCOUNTED, (_all, told, count) => (count && !told ? '是' : ''))

/**
 * A pattern without the g flag changes its first match only. Since replace starts from the
 * beginning each time, the shared expressions carry nothing over from one sentence to the next.
 */
export const simplify = (text: string): string =>
  SIMPLER.reduce((said, [pattern, plain]) => said.replace(pattern, plain), text)
