/**
 * What people say the same way in every shop, though their words differ: who wants something, why, and what holds
 * instead. Words that never change stand in the vocabulary.
 */

import { ENOUGH, FILLER } from './amounts'
import { NUMBER, PIECES, UNIT } from './spokenNumbers'
import { KNOWN, readPattern, type WordReader } from './tokens'
import type { ScreenWord } from './vocabulary'

const IN_ALL: ScreenWord = { kind: 'filler', says: 'inAll' }

/** Somebody without a name: "给她妹妹", and 他们. */
const PERSON = '(?:[我你她他咱]们?|您|人家|自己)'
const KIN =
  '(?:朋友|闺蜜|同事|同学|邻居|亲戚|妹妹?|姐姐?|妈妈?|爸爸?|婆婆|老公|老婆|女儿|儿子|孩子|厂[里家商]|店员)'
/** When something is to come that isn't there yet. */
export const LATER =
  '(?:下[次回趟]|下个?月|下个?(?:周|礼拜|星期)|月底|月初|周[一二三四五六日末]|年底|过[一两几]天|改天|明天|后天|以后|回头)(?:[她他]们?)?(?:再|来|一起)*'
const END = '(?=$|[，。,；;：:！!])'
const AXES = '(?:数量|件数|颜色|色|尺码|码数|尺寸|大小|码|号)'
/** Neither pieces nor a discount. */
const AMOUNT = `${NUMBER}(?!${UNIT}|[折码点\\d零一二三四五六七八九十百])`

const SAYINGS: readonly (readonly [said: string, word: ScreenWord])[] = [
  [`[给帮替]?(?:${PERSON}${KIN}?|${KIN})|给客人`, FILLER],
  // "太小了", and "有点长": why something is changed, not to what.
  [
    '(?:还是)?(?:有一?点|太|偏|不够|还是)[大小长短松紧肥瘦贵](?:了点?)?|[大小长短松紧肥瘦]了点?|不合适|不合身|不好看|不喜欢|[穿塞装扣系拉套]不[下上]|嫌[^，。,；;\\d]{1,3}(?=$|[，。,；;])',
    { kind: 'correction', isOfSize: true },
  ],
  // "看错了", "发错颜色了" and "尺码搞错了"
  [
    '(?:颜色|尺码|码)[搞弄拿选]?错[了啦]|[说搞弄拿发扫刷数看记点选写打输录报听装放挂算]错(?:颜色|尺码|码)?[了啦]',
    { kind: 'correction' },
  ],
  // "灰的也行" may be wanted instead, or not at all.
  [`也(?:行|可以)${END}`, { kind: 'correction' }],
  // "先不退了", and "别发了"
  ['先?[不别][发拿退调进盘]了', { kind: 'deed', deed: 'remove' }],
  // "把粉色那行删了"
  ['(?<=[^，。,；;])[那这]行', FILLER],
  // "刚才那件"
  [`(?:刚才)?那[${PIECES}]|[那这][批款些行]|一批`, FILLER],
  // "先付", but not the 先 of a name
  ['先(?![生锋进前])', FILLER],
  [`上次(?:那个|的)价|老价格|[跟和]?上次一样(?=${AMOUNT})`, FILLER],
  ['单号[:：]?[a-z\\d-]+', FILLER],
  // "打一件进去"
  [`打(?=${NUMBER}?${UNIT}[进上])|(?<=${UNIT})(?:进去|进来|上去)|加进去`, FILLER],
  // "卡其的少一点，各五件"
  [
    `[多少][拿来要进买带]?一?点${END}|(?:同一?[个款]?[码价色款]|(?:一样|相同|同样)的?(?:尺?码|颜色|大小)|(?:大小|尺码)一样)+`,
    FILLER,
  ],
  // "价格不变", and "其他的不动"
  [
    `(?:(?:其[他它余]|剩下|别|价格|价钱|价|钱|单价|进价|售价|批发价|金额|总价|总数|${AXES})的?(?:都|也|还是|还)?)+(?:不[变动改换]|没[变错动]|照旧|不用[改动变]|对的?)了?${END}|(?<![\\dXSML])(?:${AXES}[和跟、]?的?(?:都|也|还是|还)*)+(?:是?一样的?|相同|同样|没问题|没错)${END}`,
    ENOUGH,
  ],
  // "又数了一遍", and "按实收记"
  [
    '[再又]?[数点]了?(?:一?下|[一两三几]遍)|看了一?下|先?按实(?:[到收]|际[到收]?)的?[算记付给结][钱账]?',
    ENOUGH,
  ],
  [`${LATER}[补送发][来上]?${END}`, ENOUGH],
  // "明天下午三点来拿"
  [`(?:${LATER}|今天|[早晚]上|[上中下]午|${NUMBER}点半?)*过?来[拿取提]货?${END}`, ENOUGH],
  [`${LATER}[给付结](?:[钱款账]|(?![我你她他]))`, { kind: 'onCredit' }],
  // "不是再两件，是一共两件"
  [`不是(?:再|又|多|加)${NUMBER}${UNIT}[，,]?(?=是?(?:一共|总共|就|只))`, FILLER],
  // "不是五件，是六件": only the second holds.
  [
    `(?:不是${NUMBER}${UNIT}|${NUMBER}${UNIT}太[多少]了?)[，,]?(?=是?${NUMBER}${UNIT})`,
    { kind: 'correction' },
  ],
]

/** They hold before any other meaning of their words. */
const SURE_SAYINGS: typeof SAYINGS = [
  // "按八十算", "一共给两百六" and "最低两百四"
  [`[按给](?=${NUMBER})|(?:最低|一口价)(?=${AMOUNT})`, FILLER],
  // "好，她要了", and "给她包起来"
  [`(?<=^|[，。,；;])(?:[她他就]|[这那][件条个])+要了${END}`, ENOUGH],
  [
    `(?<=^|[，。,；;])(?:麻烦)?(?:[给帮替][她他您我])?(?:[包装叠]|打包)(?:一?下|好|起来|上)+${END}|(?<=^|[，。,；;])打包${END}`,
    ENOUGH,
  ],
  [`(?<=^|[，。,；;])(?:那[件条个])?也?算上${END}`, ENOUGH],
  // "小票她不要": the goods stay.
  [
    `(?<=^|[，。,；;])(?:(?:小票|收据|发票)(?:${PERSON}|客人|也|都|就)*不[要用]|不[要用](?:[开打给]张?)?(?:小票|收据|发票))[开打给]?了?${END}`,
    ENOUGH,
  ],
  // "时尚丽人补货", and "按三十九一件结"
  [`[补订送发交取供]货了?${END}|(?<=${NUMBER}${UNIT})结${END}`, FILLER],
  // "还是七十五吧": what is named last holds.
  [
    `还是(?=${AMOUNT})|(${NUMBER})就(?=\\1)|${NUMBER}(?:不好听|太少|太低|太高|太贵)了?[，,]?(?=${NUMBER})`,
    FILLER,
  ],
  // "抹个零，三百九": that is what all comes to, whatever the shop would round to.
  [
    `(?:抹[个了掉]*零头?|零头抹[了掉])(?:[，,](?:[总一]共|合计|总价|共|就)*[算收]?|[算收就])(?=${AMOUNT})`,
    { kind: 'total' },
  ],
  // "27到31一样四条"
  [`[也都]*一样(?=${NUMBER}${UNIT})`, { kind: 'each' }],
  // "白色XL呢，也一条"
  ['呢(?=[，,])', FILLER],
  // "这条清掉重来": only that one
  [`(?<=[那这][${PIECES}行款])清掉`, { kind: 'deed', deed: 'remove' }],
  // "订金一千，收到了", and "再搭件衬衫，不打折"
  [`(?<=[，,])(?:[钱款货]?(?:都|已经)?收到了?|不(?:打折|优惠|讲价|还价))${END}`, ENOUGH],
  // "整单谈到七百"
  [`(?:整单|全单|一单)(?:谈|讲|降|砍|压|算|收|给)*[到成]?(?=${AMOUNT})`, { kind: 'total' }],
  // "拿件26028墨绿S走", and "调两件走"
  [`(?<=[拿带买挑提调发送搬][^，。,；;！!]*)走了?${END}`, FILLER],
  // "尺码也改一下，XL"
  ['(?:颜色|尺码|码数?)[也要都]*[改换](?:一?下|一改)?[，,]', { kind: 'deed', deed: 'set' }],
  // "黑色L缺货，没来": why they are struck off
  ['(?:缺货|断货|没货)了?[，,](?=没[来到发]|不要|[去删]掉)', FILLER],
  // "M码有十件"
  [`(?<=[码号色SML])有(?=${NUMBER}${UNIT})`, IN_ALL],
  // "仓库还有一件，算进去"
  [`(?<=[，,])[都也]?[算加放记](?:进去|上去?|在内|一起)${END}`, ENOUGH],
  // "是八条，不是加八条"
  [`[，,]不是(?:再|又|多|加|一共)*${NUMBER}${UNIT}${END}`, FILLER],
  // "运费三十另算"
  [
    `(?:[运邮车]费|快递费?|改衣费|手工费)[^，。,]*(?:另[算付]|到付|自理|不[收算]|免了?|[我他她]们?[出付]了?)${END}`,
    ENOUGH,
  ],
  // "这条26062卡其M给她"
  [`[那这][${PIECES}款](?=\\d{4})`, FILLER],
  // "清空，重新开", and "全删了重来"
  [
    `(?<=^|[，。,；;])(?:列表|单子)?(?:全部?|都|整单)*(?:清空?|删)[掉了]*(?:列表|单子?)?[，,]?(?:重[新来]*|从头)(?:来|开|录|写|记|算|做)?(?:过|单|一[张遍])?${END}`,
    { kind: 'clear' },
  ],
  // "就这一件，没别的了"
  [`(?<=^|[，。,；;])(?:没有?|不[要用加买拿])(?:别的|其[他它]的?)了?${END}`, ENOUGH],
  // "卡其发错了，不收"
  ['[发送配装]错了?[，,](?=不[收要]|[退去删])', FILLER],
  [`(?<=[，,])不收${END}`, { kind: 'deed', deed: 'remove' }],
  // "把她名字填上", and "新货，26043"
  [`(?<=名字?)[也都]*[填写记录加][上好进]去?${END}|(?<=^)新货(?=[，,])`, FILLER],
  // "下面加26024"
  ['(?<=^|[，,])(?:下面|接下来|后面)(?=[再还]?[加来录记])', FILLER],
  // "加个L码，四条"
  [`(?<=[加补来拿配])个(?=[\\dXSML]+码?[，,]${NUMBER}${UNIT})`, FILLER],
  // "换个大点的码，L吧"
  [
    `(?:[换要拿]|给她)?[${PIECES}]?[大小长短]一?[点些]的?(?:尺?码|号)?[，,]`,
    { kind: 'correction', isOfSize: true },
  ],
  // "多扫了一条", and "少录了两件"
  [`多[扫打录记算按输写数点]了?(?=${NUMBER}${UNIT})`, { kind: 'deed', deed: 'remove' }],
  [`[少漏][扫打录记算按输写数点]了?(?=${NUMBER}${UNIT})`, { kind: 'deed', deed: 'more' }],
  // "少了两件，实收八件": the second says how many there are.
  [
    `[少多缺漏]了?${NUMBER}${UNIT}[，,](?=(?:实[收到际]|只|就|一共|总共)[有是到收剩了]*${NUMBER}${UNIT})`,
    FILLER,
  ],
  [`实[收到际][了有]?(?=${NUMBER}${UNIT})`, IN_ALL],
  // "再抹个零", "只能退四件", "都还是M码" and "让她补十块"
  ['再(?=抹|凑)|(?<=[只就才])[能肯]|(?<=[都也])还是|[让叫][她他](?=[补付给])', FILLER],
  // "能少点吗，两百五", and "这次要的多": people talk before they say what they want.
  [
    `(?:能不?能?|可以)?再?(?:少|便宜|优惠)一?[点些](?:吗|嘛|不|呗)?(?=[，,])|降价(?=[，,])|(?:有|是)?(?:折扣|特价|活动价?)(?=[，,])|[要拿进买]得?的?多(?=[，,])`,
    FILLER,
  ],
  // "厂家只收六件"
  [`只[肯能]?[收认](?=${NUMBER}${UNIT})`, IN_ALL],
  // "杏色的扫错了，拿掉": why it goes
  [
    `[看说记写听拿扫录输选装发点打]错了?[，,](?=[就都先]?(?:把它)?(?:[删去拿撤剔划][掉了除]|不要|取消)了?吧?${END})`,
    FILLER,
  ],
  // "L退掉不要"
  ['退掉?了?(?=不要)', FILLER],
  // "都按一百五给", and "价钱给错了，应该两百一"
  [`(?<=按${NUMBER}(?:块钱?|元)?)[给卖算走进拿收结]${END}`, FILLER],
  [
    `(?:价钱?|价格|单价|进价|售价|批发价)(?:又|也|都|有点)*(?:[打报写标给算说输]?错[了啦]|不[对准]|[降涨变改]了)[，,](?=[^，。,\\d]{0,8}${AMOUNT})`,
    { kind: 'priceName', role: 'price' },
  ],
  // "客人嫌贵不买了"
  ['嫌[贵大小长短厚薄](?=不)', FILLER],
  // "颜色换雾蓝", and "换个大小，M码"
  ['(?<=颜色|尺码|码数?)[要也都]*换成?(?=.)', { kind: 'deed', deed: 'set' }],
  ['换个?(?:大小|尺码|码数?|颜色)[，,]', { kind: 'deed', deed: 'set' }],
  // "同款没有XL了，换26031": why something else is taken
  [
    '(?<=^|[，,])(?:[同这]款)?没有?[她他]?的?[^，,\\d]{0,4}[码号色货SML]了?[，,](?=[她他就]*[换拿要])',
    FILLER,
  ],
  // "王娟付的钱", and "给东街送去"
  [`(?<=.)(?:[付给]的[钱款]|开的[单票])${END}|(?<=[送发带拿调拨])去${END}`, FILLER],
  // "一件白色一件藏青，尺码跟这件一样"
  [`(?:尺?码|颜色|大小)[也都]?[跟和][^，,]{1,4}一样的?${END}`, FILLER],
  // "白色还没数"
  [`还没[数点盘]完?${END}`, ENOUGH],
  // "太多了，拿三件"
  [`(?:有点|拿|太)多了[，,][拿来要给调送退]?(?=${NUMBER}${UNIT})`, IN_ALL],
  // "也一起到了", and "再包一条"
  [
    `(?:一起|一并|一块儿?)(?=[到来送发拿带补退调寄买要]+[了走]?${END})|(?<=[也再她我])包(?=${NUMBER}[件条双套])`,
    FILLER,
  ],
  // "这张是恒丰的单"
  ['[这那]张(?:单子?)?(?:都?是)?', FILLER],
  // "改一下，S码两件M码一件"
  ['(?<=^|[，,])改(?:一?下|一改)[，,]', { kind: 'deed', deed: 'set' }],
  // "不止，是八个"
  ['不止(?:[这那]么?[些点个多]*)?[，,](?=是|有|一共)', FILLER],
  // "拆开，M六件L六件", and "当时打折卖的"
  ['[拆分]开[来了]?[，,]|(?:当时|那时|上次)?(?:打折|特价|活动)[时]?[买卖拿]的(?=[，,])', FILLER],
  // "他们放不下": why there are fewer
  [`(?:[他她]们?|店里|那边)?(?:[放摆挂装]不[下了]|没地方[放摆挂]?)了?${END}`, FILLER],
  // "八块不要了，收她一百五"
  [`${NUMBER}块钱?(?:零头)?(?:也|就|都)*(?:不[要收算]|[免抹去])[了掉]+[，,](?=[收算给])`, FILLER],
  // "太多了，减掉四件"
  ['(?:有点|拿|太)[多少]了?(?=[，,])|漏了?(?=[，,][^，,]*一样)', FILLER],
  // "另外两件也要"
  [`另外?(?=${NUMBER}${UNIT}也?[要拿])`, { kind: 'deed', deed: 'more' }],
  // "进了两样": which, is said next.
  ['[进来要拿退调买]了?[两三四五六几][样款种](?=[，。,；;])', ENOUGH],
]

const readerOf = (cost: number) => (saying: (typeof SAYINGS)[number]) =>
  readPattern<ScreenWord>(new RegExp(saying[0], 'i'), cost, () => saying[1])

export const readSayings: readonly WordReader<ScreenWord>[] = [
  ...SAYINGS.map(readerOf(KNOWN)),
  ...SURE_SAYINGS.map(readerOf(KNOWN - 1)),
]
