/** What people say at the counter. A word that stands in no table is asked about: add none that changes a meaning as a particle. */

import type { ScreenAgentCollectionRef, ScreenAgentScreenId } from '@corvane/shared/ai'
import type { WordTable } from '../words/tokens'
import type { Axis, Deed, PriceRole, Word } from './wishes'

/** A word, and all that people say for it: deed('add')`要 买`. */
const says =
  (word: Word) =>
  (said: TemplateStringsArray, ...more: readonly string[]) =>
    [word, String.raw(said, ...more)] as const
/**
 * Carries nothing but its kind. tellUnread doesn't count particles among what is understood, so a
 * clause made of them and an unread word can still be left out when the goods are read in another
 * clause. Entries with isPlace or isFlaw are written with `says`, since they need the flag.
 */
const particle = says({ kind: 'particle' })
/**
 * Separates clauses: splitClauses cuts a sentence at each word of this kind and drops it, and
 * tellUnread puts a comma in its place. With 然后 between two clauses, one of them can be offered
 * without the other. A word that belongs to what stands beside it would tear a clause apart here.
 */
const pause = says({ kind: 'pause' })
/**
 * Announces a partner without saying of which sort. The same 给 stands before a customer on a sale,
 * a supplier on a purchase return and a shop on a transfer, so the sort has to come from the
 * screen.
 */
const cue = says({ kind: 'cue' })
/**
 * Names no field; UNREFUNDED needs one and is written with `says`. Credit counts as understood in
 * tellUnread: a clause that holds it beside an unread word is never offered as something to leave
 * out.
 */
const credit = says({ kind: 'credit' })
/**
 * Called with no axes, as for 各, it leaves open whether colours or sizes are meant, and the list
 * is then empty, not missing. 每样 names both axes. What covers only the remaining sizes carries
 * isRest and is written out.
 */
const each = (...axes: readonly Axis[]) => says({ kind: 'each', axes })
/**
 * Both arguments are target references and have to match those of the screen's operables. With a
 * button the same words point at two targets: 付了 on a sale holds settlement/paidAmount and
 * settlement/payInFull. Without one the key is still there, as undefined.
 */
const field = (name: string, button?: string) => says({ kind: 'control', field: name, button })
/**
 * A list is named where the words themselves say which one they are about: on an exchange 留着 takes
 * goods off salesExchangeReturn, and 不换 takes them off salesExchangeOut. Otherwise the key is
 * absent, so the deed by itself doesn't say which list it touches.
 */
const deed = (name: Deed, list?: ScreenAgentCollectionRef) =>
  says({ kind: 'deed', deed: name, ...(list && { list }) })
/**
 * Says which price an amount is: 进价 is the cost, 售价 the retail price and 成交 the price of the deal.
 * The entry for the price of a single piece, such as 单价, carries isOfOne as well and is written
 * with `says`.
 */
const role = (name: PriceRole) => says({ kind: 'role', role: name })

/**
 * Each of the eight characters becomes four alternatives, 32 in all: 一 gives |周一|下周一|星期一|礼拜一. The
 * text begins with a bar, so it can follow 回头 directly inside the braces of LATER; set at the
 * start of a group it would allow an empty alternative.
 */
const WEEKDAYS = '一二三四五六日天'.replace(/./g, '|周$&|下周$&|星期$&|礼拜$&')
/**
 * Has braces of its own, so it can be put into longer patterns as one choice. What follows decides
 * the meaning: 明天来拿 is a particle, as the goods are fetched later, while 明天付 is credit, as the
 * money comes later. 明天 by itself is in no table, since it may be either.
 */
const LATER = `{明天|后天|周末|下周|下礼拜|下个礼拜|下星期|下次|下回|月底|下个月|今晚|来拿|来取|来拿的时候|来拿衣服|来拿衣服的时候|改天|过几天|过两天|回头${WEEKDAYS}}`
/** Comes with the goods, and is none of them. */
const WRAPPING = '{袋子|塑料袋|包装袋|包装盒|小票|发票|吊牌|箱子|纸箱}'

/**
 * Given to every screen, the forms of new products included, so a word belongs here only if it
 * means the same on all of them; a bare 来 doesn't and stands in OF_SCREENS. Percentages are
 * changes: 半价 is -50 and 原价 is 0. askIfOdd passes over a percentage of 0 when it looks for a price
 * lowered twice, so 原价 must stay 0 and not become 100.
 */
const EVERYWHERE: WordTable<Word> = [
  pause`， {那个|来|来来}， 记一下， {补|进|配|调|拿}货， 然后 接着 还有 另外 外加 {不对|错了}{|，}还有 {打|拿|记|开|扫}多了， 多{打|拿|扫}了， {|给}{便宜|优惠}点{|吧|给她|给他}， 打折， 一起付， {货到|来货|到货|涨价|降价|涨|降|贵}{|了}，`,
  says({ kind: 'and' })`、 和 跟 与 以及`,
  particle`的 了 说 想 单子 已经 吧 啊 呀 啦 嘛 哈 呗 哦 噢 嗯 哎 呃 额 诶 喂 就是 呢 哟 喽 请 麻烦 把 将 那 用 也 先 整 对 好 没错 你好 谢谢 不好意思
     我 她 他 它 我们 他们 她们 {她|他|我|你}{|们}{俩|仨} {我|她|他|客人|老板}{说|自己|觉得} {帮|给}{我|她|他|您|你|我们|他们|她们} {有|有个|这个|这位|那个|那位}{人|大姐|客户} {老|熟}客{|户} 又回来 {打|来}{|了}{|个}电话{|来}
     {昨天|前天|上次|上周|刚|之前|原来}买{|的} 今天 现在 这{次|回} 包起来 马上 直接 顺便 应该 刚 刚才 急 正好 一样东西 {点|看|查}了下 唉 当场 最后 帮 顺手 ${LATER}{|来|再}{拿|取|送|买} {买|拿|要}得多 银行 {上回|上次}{|试|看}{|过} 忘了说 扫重了 等{等|下|一下} {讲|砍|还|磨}{|了}半天{|价} 半天
     这 {这|那}{边|批|单|些|几件|几条|几双|几个} 一批 试试 {|买来|拿来}送人 换着穿 {|再}{|去}{看看|想想|转转} {昨天|前天|上次|上周}那{条|件|个|双} 在 本单 就这{些|样} 给的是 款号 货号 颜色 尺码 码数 码子 腰围 {颜色|尺码}{有|是} 电话{|是|号码} 的货 名下
     ${WRAPPING}{|也|都}不{要|用}{|了} 不{要|用}${WRAPPING}{|了} 加{|一}{个|下}微信
     散{|装} 店里 挂着的 重新数 {|都}{数|点|盘}{过|完|好} {|又|再|重新}{|数|点|盘|清点|核对}{|了|过}{|第}{一|两|二|三|几}{遍|下} {一样|同样}的{码|尺码|颜色} {颜色|尺码|码|码子|码数}{|也|都}{不变|一样} {其他|其余|别的}{|的}{|都}{不打折|原价|按原价|照原价|不变|不动|对|没错|没问题} {另|另外|剩下}{的|一件|一条|一个}{|我们}{|自己}留{|着}`,
  says({ kind: 'particle', isPlace: true })`
    后面 {库房|仓库|货架|架子|架|柜子|柜台|橱窗|底下}{|上|里} {|第}{一|二|两|三|四}{楼|层|排}`,
  says({ kind: 'is' })`
    {|应该|其实|还}是 要的是 {|要|该|得}穿 实际{|是|只有|到|收到} 实到 {|都}一样是 {|送|发}来的是 应该{写|算|收}`,
  // 没收 may be about money.
  deed('remove')`{不|不用|没|别}{来|要|拿|买|卖|选|开|配|批|退|调|盘|数|点} 不用了`,
  says({ kind: 'percent', value: 0 })`
    {|还是|照|按|就|恢复|还是都|还是按|还是都按}{不打折|不讲价|原价}{|算} 不动 不变 没变 不打 留着`,
  says({ kind: 'percent', value: -50 })`{|算|按}半价 {|打}{|个}对折`,
  says({ kind: 'count', quantity: 2, unit: '个' })`俩`,
  says({ kind: 'count', quantity: 3, unit: '个' })`仨`,
  each()`各 一人`,
  each('colors', 'sizes')`每个规格 每样 每种 每个颜色每个码`,
  each('sizes')`{每个|每|各|各个|所有|全部|全}{码|尺码}`,
  says({ kind: 'each', axes: ['sizes'], isRest: true })`{其余|其他}{|的}{码|尺码}`,
  each('colors')`{每个|每|各|各个|所有|全部|全}{颜色|色}`,
]

/** Of goods on a list; on the form of a new product the fields have these names. */
const OF_LISTS: WordTable<Word> = [
  says({ kind: 'correction' })`
    {|供应商|客户|价钱|价格|单价|数量}{不对|错了}{|，不是} 不是 {不|不不}， {|供应商|客户}{说|写|打|看|报|数|搞|弄|记|拿|听|点|开|选|填}错{|码|款|颜色}{|了}{|，不是}`,
  says({ kind: 'this' })`{这|那}{个|款} 同{|一}款 {同样|一样|一模一样}的`,
  says({ kind: 'this', isOne: true })`{这|那}{件|条|双}`,
  says({ kind: 'per' })`每{件|条|个|双|套|只|盒|包|箱|手|打|袋|捆|扎}{|都}`,
  says({ kind: 'all' })`{|两样|三样|几样}都 全 全都 全部 所有 整单 全单 全场 统统 通通`,
  says({ kind: 'rest' })`其余 其他 剩 剩下 余下 余款 尾款 剩余 另一个 别的`,
  says({ kind: 'rest', isPart: true })`其中{|有} 里面{|有}`,
  says({ kind: 'total' })`
    一共 总共 {两|三|四|几}样{|东西}{|一共|总共|一起} 共 合计 总价 一起{|算} {|都|全|全部}加起来 打包 凑{一套|一起|个|到} 一口价`,
  says({ kind: 'new' })`
    新款 新品 新货 新建 新到 新{到|进|来}{|了}一款 {来|到|进|上}了{|一}{个|款|种}新{款|品|的}{|，}`,
  says({ kind: 'pieces' })`数量 件数 总数`,
  says({ kind: 'same' })`
    {|也|都}{|照|是}{一样|同样|这样}{|来|拿|要} {|也|都}{|拿|来|要|是}一样多 {|也|都}照{这样|样|这个|这个数}{|来|拿}{|一份}`,
  says({ kind: 'enough' })`就够 够 就{行|好|可以|成}{|了} {行|成}了 得了 {|就|还是}算了吧`,
  role('price')`
    价格 价 {|还是|就}老价{|钱} 算 按 成交 最低 {抹|砍|砍价|还|还价|谈|讲|便宜|涨|降|给|让}到 原来卖 打完折 折后 卖给{她|他}`,
  says({ kind: 'role', role: 'price', isOfOne: true })`
    单价{|给} {成交|批发|处理|清仓|活动|会员|优惠}价 特价 {进价|价格|价钱|价}{涨|降|跌}了{|点|些}，{|现在|这次}{|是}`,
  role('cost')`进价 成本 成本价 进货价 拿货价 进的`,
  role('retail')`售价 零售 零售价 吊牌价`,
  deed('more')`
    {|再|又|多}加{|上} {|再|又}多{拿|来|要|带|给} 再 又 多 {再|又|还|另外}{要|来} 另外拿 少{算|写}了 {|再}添 {涨|贵}{|了} 捎{带|上}`,
  deed('less')`{打|拿|记|开}多了 多{打|拿|扫|记|算|写}了 {少|便宜|让|降|减}{|掉} 少给`,
  says({ kind: 'deed', deed: 'less', isAgain: true })`{再|又}{少|便宜|让|降|减}`,
  deed('swap')`换成`,
  deed('set')`改 {改|加|减}到 {改|变}{成|为} {只|就|光}{要|拿|买} 只{有|能} 只肯{收|退} 就 只`,
  says({ kind: 'gift' })`
    {|是|是我|就|都}{|白|赠}送{|给}{|她} {不要|不收|不算|不用算|别算|不要算|免}{钱|费}`,
  deed('remove')`
    清空 {清空|删掉|清掉}{重来|重新来} 重来 {|又|就}不要 去掉 清掉 删除 删{|掉} {放|挂}回去 取消 划掉 拿掉 退掉`,
]

/**
 * Shared by the sale and the exchange. 记 counts as a cue only with 在 or 到 behind it, because on a
 * sale a bare 记 adds goods.
 */
const CUSTOMER = cue`客户{|是|改成|换成} {|卖}给 叫 {记|算}{在|到} 挂{|在}`
/**
 * Both groups may be empty, which gives 16 forms: `${WHOSE}账` takes in 账, 她账 and 厂里的账. A pattern
 * must therefore make sense with nothing in this place, and needs a fixed word beside it.
 */
const WHOSE = '{|她|他|她们|他们|我|我们|厂里}{|的}'
/** What a partner has on the account. */
const HELD = '预存|预存款|余额|退款|退货款|退的钱|退货的钱|账上的钱'
/** No money is handed over: the account takes it. */
const ON_ACCOUNT = `
  {|货款}{|先}{记|挂}{|在|到}${WHOSE}账{|上|户} {算|存|放|留}{|在|到}${WHOSE}账{上|户} 账上 ${LATER}{|来}{|买|买东西|拿货}{|再}{抵|扣}{|扣|掉} 用${WHOSE}{|上次}{|的}{${HELD}}{付|抵|扣}
  {|下次}{|再}{冲|抵|扣}{|掉|扣}${WHOSE}{|上次|下次|以前|之前}{|的}{欠款|货款|账|欠的|定金|${HELD}}
  从${WHOSE}欠${WHOSE}{里|里面}{扣|抵} 从${WHOSE}{|欠}${WHOSE}{|上次|下次|下批}{|的}{欠款|货款|账|钱|下次|下批|定金|${HELD}}{|里|上|里面}{扣|抵|冲|减}{|掉}`
/**
 * Holds two things under one kind: money that an account takes, from ON_ACCOUNT, and money that
 * comes later, as in 欠, 月结 or 明天付. Whoever gets the word can't tell them apart. The purchase
 * return builds its credit from ON_ACCOUNT alone, so what is added below that doesn't reach it.
 */
const CREDIT = credit`${ON_ACCOUNT}
  {|还|全|都}欠{|着|账} 赊{着|账} {|账}{|先|都}{记|挂}{着|上|下} {|钱|账|货款|等}${LATER}{|来}{|了}{|再|一起}{|给他们|跟他们}{给|付|结|算|拿来|带来|送来|转我|转给我|转过来}{|钱|账|清}
  月结 {|先}{打|写}{|了}{|个|张}欠条 记一下 记{|一}下账 {|还}没{|有}{付|给|转}{|钱|款} 没收钱 不付{|钱|款} 先不{给|结}{|钱|账} {|还}差 ${LATER}{|再|一起}{给|跟}{他|他们|厂里}{|结|结账|结清|算|付}`
/** On a purchase 补 brings goods. */
const LEFT = credit`${LATER}{|再|一起}补{|给我|上}`
/**
 * The field is the end of a target reference, as in settlement/difference/refunded. These patterns
 * name the money or the account, and that is needed: 不退钱 leaves the money unpaid, but a bare 不退 is
 * a deed that takes the goods off the list. Dropping 钱 from a pattern would mix up the two.
 */
const UNREFUNDED = says({ kind: 'credit', field: '/refunded' })`
  钱{|还|先}{没|不|不用}退{|给她|给他} 不{|用|要}{|给}{|她|他}退{钱|款|现金}{|给}{|她|他} 退{|在|到}${WHOSE}账{上|户}`
/**
 * The first group may be empty, so 5 beginnings and 11 faults make 55 forms, from a bare 破 to
 * 有个小洞. It is used twice in REASONS: behind 都 as a plain particle, and behind 这件, 这条 or nothing
 * with isFlaw set.
 */
const FLAW = '{|有|有个|有个小|有点}{脏|破|瑕疵|毛病|问题|质量问题|洞|污渍|色差|线头|起球}'
/** No pieces; a stocktake asks what is meant by them. */
const BUTTONS = '{少|掉|缺}{|了}{|一|两|三|几}{|个|颗|粒}扣子'
/** Why goods come back or are cheaper: that is for the remark, if anybody wants one. */
const REASONS: WordTable<Word> = [
  particle`试了{|一}下 没{穿|洗|拆|剪}{过|封|吊牌} 没{还|讲}价 {拿|带}回{去|家}试{|试} {穿|洗}{了|过}{一|两|几}次{|就} 吊牌{|都|还}{在|没了|剪了} 太多 家里{|有} 穿着好 {一样|同样}大 {发|寄|送}错{|了}{|码|款|货} 送{到|过去|货上门} 送到{|她|他}{家|公司} {|小码|大码}卖不{动|掉} 滞销 过季 换季
    都${FLAW} {|都|全}是{破|坏|脏|次}的 客人退回来的 {|又|再}看了{|看} 没{|有}{毛病|问题} 不好卖 有{|一}点{|点}`,
  says({ kind: 'particle', isFlaw: true })`
    {|这件|这条}${FLAW} 质量不{好|行} {|全是}线头{|有点多|多} 扣子不对 {|这件|这条}{袖口|领口|袖子|下摆|裤脚|口袋|里子|胸口|后背} 掉色 褪色 发霉 染色 串色 开线 脱线 勾丝 抽丝 变形 缩水 掉毛
    {|拉链}{|是|都}{坏|掉|断}{|的} 拉链有{问题|毛病} {扣子|油渍|油污|虫眼} ${BUTTONS} {袖子|裤腿|裤脚}{不一样长|一长一短} {太|很|掉得}{厉害|多} {洗|擦|弄}不掉 印子`,
]
/** How goods came from a supplier, and how they were looked at there. */
const DELIVERY = particle`供应商{|选|改成|换成} 从 ${BUTTONS} {|又|再}{数|点}了{|数|点|下} {拆|打}开{|来|箱子}{|一}{看|数|点} {|才|没}{发现|看见|看到} {|同}一个箱子{|里}{|来}的 {送货单|单子|张单子}{|上}
   {|压|放|夹}{|在|着}{箱子|袋子|包裹|纸箱|车}{里|里面|上} 底下 下面 {|还}压着 扫过了 忘了 从里面 {跟|和}{这个|那个|上面|刚才}{|的}{|是}{一样|同样}的{码|尺码|颜色} {厂家|厂里|厂里面|老板|对方|师傅|司机|业务员} 答应 同意 过{来|去} 快递 那就 货到付款 因为 开的 {|还是|按}{上次|原来|以前}{|那个|的}{价|价钱|价格}
   {|跟他们|跟厂里|跟厂家|跟老板}{说|讲|谈}好{了|的} {那|这}{里|会儿} 当时 那时候 所以 怎么 你 {可以|能}修 是{厂里|厂家|他们|老板}送{|来|过来}的 {很|太|比较}严重 还{能|可以}卖 打折卖{|掉} 投诉 比{上次|上回|以前|原来}
   {昨天|前天|上周|上个月|前几天|之前} {|少发|我们要}{订|定|下单|少发}的 上{次|回}{欠|少|差|缺}{|发|送}的 {少|缺}的 {早上|上午|中午|下午|晚上} 去 货 能 断货 让{他|他们|司机}`
/**
 * The table for both forms of a new product. Since wordsOf leaves OF_LISTS out for them,
 * corrections and the words for removing are given again here. 卖 shows why the tables are kept
 * apart: here it points at form/retailPrice, on a purchase it names the retail price, and on a
 * sale it adds goods.
 */
const FORM: WordTable<Word> = [
  field('form/retailPrice')`{|零售|准备|打算}卖{|价} 零售 {吊牌|标|定}价`,
  field('form/costPrice')`进 {进|拿}货 {拿|买}的 {进|拿}来`,
  particle`有 给 {|也|都}是 {只|就}{|有|是|要}{|一个|一种} {|还}{|都}有{|一|这}{|个|些} 进了 {|再|增}加{|上}{|个|一个|一种} {新款|新品|新货|新款式|新的|新商品}{|录入} {我|名字|名称}{不对|错了|说错了|写错了}， 新增 新建 春夏 秋冬 {春|夏|秋|冬}{天|季}
       均码 均色 {|都}{不|没|没有}{|分}{颜色|尺码|颜色和尺码|码|规格} {颜色|尺码|码}{|也|都}不分 {|商品}{款号|货号|编码|编号|名称|名字|品名}{|改成} 叫 {漏|忘}{|了}{|说|写|记}{|了}{|一个|，} {到|来}{|货}了
       {录|登记|记|输|加|写}{进去|上去|上|一下} 先{放|进|来} {录|建|加|上|开}{|一}个{新款|新品|新的} 厂里 厂家 第一次{进|来|卖} 家`,
  says({ kind: 'correction' })`{不对|错了|说错了|写错了}， 不是`,
  says({ kind: 'is' })`{|还是}{改成|改为|改|换成|变成}`,
  deed('remove')`
       {|把它|就|没有，|没进，|没做，|没出，|没有了，|没进了，|不做了，|不出了，}{去掉|删掉|删|取消|不要|拿掉}`,
]

/** Money, in the fields of that part of the screen. */
const money = (of: string): WordTable<Word> => [
  field(`${of}/discount`)`{|一共|给}抹{|掉}`,
  says({ kind: 'control', button: `${of}/roundOff` })`
    去{|掉|个}零头 {|那点}{零头|尾数|零钱|几毛|几毛钱|几块钱}{|就|都}{|她|他|他们|人家|给|给她|给他|帮她|帮他}{不要|不收|抹|抹掉|去掉|免|不算|算}`,
  field(`${of}/paidAmount`, `${of}/payInFull`)`
    {|货款|款}{|都|钱都|钱全|一起|一次}{付|给|结}{|钱|款|清|齐|完|掉|过|过款|过钱}了 一次{付|结}清 账{|都}结清{|了} {|账|两|都}清了 交了 首付 付过 已付 扫码付 {扫|扫码|扫过|扫过来}了 {收到|到账}{|了} {收钱|钱收}了 {买|埋}{|过}单了 结过账了 {先|今天|现在}{付|给} {先|上次|上回}{付|给}了`,
  says({ kind: 'control', field: `${of}/paidAmount`, button: `${of}/payInFull`, method: 'other' })`
    转{|了|来|账了} 转{|给}我{|们}{|了} 刷了 转{|账}过{来|去}{|了} {钱|转账|货款}{|已经}到{|账}了 刷{了|的}卡 划{|了|的}卡 打过去{|了} {打|转}到账上了`,
]

/** 来 brings goods to a customer and to the shop, and on a transfer nobody knows where to: each screen has its own verbs. */
const OF_SCREENS: Readonly<Record<ScreenAgentScreenId, WordTable<Word>>> = {
  sales: [
    CUSTOMER,
    CREDIT,
    LEFT,
    ...REASONS,
    deed('add')`
      {|改|又说|又想|还是}要 {|来|改|还是}{买|拿} {拿|带}{走|上} 来 卖 卖{出|出去} {|来}{拿|进|配|批|补|订}货 选 挑 看{中|上} 开 配 批 批发 下单 {|再}搭 记 {|要}补 订`,
    deed('also')`也{要|来|拿|买|带}{|了|上}`,
    deed('swap')`{|要}换{|成|个|件|条|一下} {|要}换{|个}{颜色|码|尺码}，{|要|换|换成|拿}`,
    says({ kind: 'rest' })`有 {坏|破|脏}的`,
    particle`{尺码|颜色|码数|尺寸}不对 凑整 凑个整 {搞|做|有|}活动 {算|收}{|个}整数 给批发价， 试{|穿}{了|过} 过来 批发价给{她|他} {|我要}开{|个|一}单 的单 刷 扫{|码} 货款
         {上次|上回|以前|之前}{|的|欠的}{|钱|账}{|还|先}{欠着|没付|没给|没结} 来{拿|买}{衣服|东西} 老板{|娘} 可以 {买|埋}单 不结账`,
    field('settlement/paidAmount', 'settlement/payInFull')`{|已经}给我{|们}了 收了`,
    ...money('settlement'),
  ],
  purchase: [
    CREDIT,
    DELIVERY,
    pause`{|一共|总共}{一|两|三|四|五|几}{样|款|种|样货|款货|包货|箱货|批货}， 便宜{|了}，`,
    particle`收下 {进价|价格}不变 货款 {拿|要|进|订}{得|的}多 也留下 给的`,
    deed('add')`
      {来|送|收|进|到|补|发|拉}货{|来} 来 发 送 {发|送|寄|拉|拿|带|运|补}来 到 收 进 补 拿 要 收到 有 入 入库 {进|来|到|送|送来|发}的货{|里}{有|是} 补发 还{到|送|进}`,
    deed('remove')`没{|有}{到|送|发|来|收到} 不{收|进} {退|带|拿|拉|送}{回|走}`,
    says({ kind: 'gift' })`不用再{给|付}钱 是人家送的`,
    role('retail')`卖`,
    field('document/paidAmount', 'document/payInFull')`给{他|她|他们|老板|厂里|厂家|对方|司机}了`,
    ...money('document'),
  ],
  purchaseReturn: [
    DELIVERY,
    cue`退给 给 退回`,
    credit`${ON_ACCOUNT}`,
    UNREFUNDED,
    particle`有 回去 {|发|寄|拿}{送|来} 给{厂里|厂家|供应商} 只肯 扣{|掉} 抵掉 换货 {尺码|颜色|码数|尺寸}不对 {这个|这笔|退货的}钱 按{这|那}个价{|钱|格}{|退|算} {|就}按{进价|成本价}{|退|算} {多|错}{发|送}
       留{着|下}{|来}{|自己}卖 {剩下那|另|另一|另外一|剩下一}{个|件|条|双}{|我们}{|自己}`,
    ...REASONS,
    deed('less')`留`,
    deed('remove')`留下{|不退} 就不退 不{给|让|肯}退 退不了 {|让|被}{|客人|人家}买走 卖掉`,
    deed('add')`{|要}退{|货，} 退{掉|回去|厂} 返厂 收 收回`,
  ],
  salesReturnExchange: [
    // "来换，26005酒红S换M": the goods say themselves which way they go.
    pause`来换， {|来|要}换{码|个码|个颜色}，`,
    // Why they come back changes nothing, and which way the money goes, the goods say.
    particle`{当时|原来|那时候|买的时候}{|是|才} 只是 {尺码|颜色|码数|尺寸}不对 不想要 给的 买的 卖的 {|来}换{衣服|裤子|裙子} 要不{|就} {贵|便宜|好}{|一}点的 穿不{下|上} 上 从 多退少补 没{|有}看{中|上}{|别的} 没有{她|他}{|想}要的 {|又}改{|了}主意
         {|有}{打折|打了折|原价|特价|会员价|活动|搞活动}{|时|的时候}{买|卖|拿}的 让{她|他|客人} 客户把`,
    CUSTOMER,
    ...REASONS,
    credit`差价{|先}{挂|记|欠}{账|着} {存|留}{|在}{|她|他}{店里|这里|着}`,
    UNREFUNDED,
    role('price')`卖{她|他} {当时|原来|那时候|买的时候}{收|付|卖|花}{|了}`,
    field('settlement/paidAmount', 'settlement/payInFull')`给我{|们}了 先补{|了}`,
    ...money('settlement'),
    field('settlement/difference/either')`{|相}差 {多|剩}{|出来} 剩下的钱`,
    CREDIT,
    LEFT,
    field('settlement/difference/collected')`{|还|要|得|还得|还要}补`,
    field('settlement/difference/refunded')`
      {应|}退{|给}{她|他} {|再}补给{她|他} 退{款|钱}{|给}{|她|他} 钱{|已经|都}{退|给|退给}{|她|他} 原路退{|回}
      {找|还|转}{|给}{她|他} {|其余|剩下|另外}{一件|一条|一个|两件|的}退{钱|款}`,
    // "不用补" says that nothing is due, and "差十块不收了" lets her off.
    says({ kind: 'value', targetRef: 'settlement/difference/either', value: 0 })`
      {价钱|价格|价}{|都|是}一样 一样的{价钱|价格|价} 不{|用|要}补{|钱|差价} 不{|用}退差价 差价不{|用}退
      不{|用}补{|也}不{|用}退 不{|用}退{|也}不{|用}补`,
    says({ kind: 'value', targetRef: 'settlement/difference/collected', value: 0 })`
      {|就}不{|用|要}{|跟|找}{|她|他|客人}{|再}收{|钱|差价} 不要{她|他}的 不{用|要|让}{她|他|客人}{|再}补{|差价} 差价{|就}不{用|要}补`,
    deed('back')`
      {|要|来|客户|换货|来换货}退{|货|货，|货的，|掉|回|回来|到} {拿|带|寄|送}{回来|过来|来|回}`,
    says({ kind: 'deed', deed: 'out', isSwap: true })`
      {|过来|拿来|拿过来|拿回来|退了|退掉|退的这件|退的那件}{|来|要|想|给她}换{|成|出|个|件|条|一下|货|货的} {|要}穿 {|还是}要
      {|来|要}换{|个}{颜色|码|尺码}，{要|换|换成|拿} 换{件|个|条}{贵|便宜|好}点的，`,
    deed('out')`{再|又|另外|还|还要|还要再|也}{拿|要|买|带} {拿|换|带}走 买 {|还是}拿 看{中|上}`,
    deed('remove', 'salesExchangeOut')`{|客户|退了，}不换{|别的|其他的}`,
    deed('remove', 'salesExchangeReturn')`
      {|又}{不|不用|没|别}退 {|她|他}{|说|又说|又|自己}留{着|下}{|穿}`,
    deed('swap', 'salesExchangeOut')`
      {拿|换|新拿|拿走}的{那|这}{件|条|个}{|是|改成|换成} {拿|拿走}的是`,
    deed('swap', 'salesExchangeReturn')`
      退的也是 {退|拿回来}的{那|这}{件|条|个}{是|改成} {拿回来|拿来}的是`,
    says({ kind: 'count', quantity: 1, unit: '件' })`
      {|一件|一条|一个|一双}{新|好|同款|一样|一模一样|同样}的`,
  ],
  inventoryCheck: [
    says({ kind: 'count', quantity: 0, unit: '件' })`
      {|记}零 {|全|都|全都}卖{完|光} {|一件|一条|一个|一双}{|都|也}{没|没有|没得了|没货|不剩|没剩}`,
    says({ kind: 'pieces' })`{一共|总共|加起来|合计}{|一共}{|还|就}{|有|是|剩}`,
    deed('add')`{|现|数了}有 盘 盘点 盘到 数 数到 数出来 点 实际 {|还}剩 {挂|放|摆|穿|混}{着|了}`,
    // "藏青只有28码" doesn't say whether there are others.
    says({ kind: 'is' })`{|就}只{有|剩|找到|数到} 就{|剩|有|算|记}`,
    // Who counted one too many has one fewer.
    deed('less')`多{数|盘|点} {数|盘}多`,
    deed('more')`
      又有 {|再|又}{找|看|翻}{到|见|出|出来} 漏{|数} 少{数|盘|点} {数|盘}{少|漏} {|都|忘了|没}{|要|得}{算|加|记}{上|上去|进去} {也要|没|忘了}算`,
    deed('also')`{|不对|不对，|错了|错了，|数错了|数错了，}还有 {还|也}{挂|放|摆|穿}着`,
    deed('restore')`恢复账面{|数} 按账面`,
    says({ kind: 'particle', isPlace: true })`
      {|最}{上|下|里|外|前|后}{面|边|头} 门口 楼上 楼下 {店|柜|抽屉|箱子|角落|试衣间|收银台|顶|模特}{|身}{|上|里|边上} 拆开`,
    particle`{一排|一层|一堆|行}{|是} {数|盘|点}{|了}{的是|下来} {|剩}得不多 所以 {|看}不清楚 还没{数|盘|点}{|完} 再看`,
  ],
  inventoryTransfer: [
    cue`给 到 去 往 {调|发|送}{到|去|给} 调往 调入`,
    deed('add')`
      {调|发|要|补|配}货 {也|再}给 缺 调 发 送 带 放 拿 来 拨 配 调拨 要 补 {|先|就}给{她们|他们|那边}{|送|带|拿|调|发} {等着|急着}要`,
    particle`过去 {缺|没|断}货 断码 卖{断|完|光} {|自己}{|都|也|就}{不够|不多}{|卖} 没有 {|都}{卖不动|不好卖} 快 {订|定}了 那边还有， {|自己}留{|着}， {|要}留{|着}{一件|一条|一个}`,
    deed('remove')`不{|用}{送|发|给|带}`,
    deed('set')`{只|还是}{给|送|带|拿|调}`,
    says({ kind: 'pieces' })`{一共|总共}{|要|给}`,
    deed('fill')`按库存{|填|填数量} 有多少调多少 全部调走`,
  ],
  purchaseOcr: [
    deed('remove')`跳过 不加{|入} 没{|有}{到|送|发|来|收到}{|货}`,
    deed('add')`到{|货} 来 送 发 收{|到}`,
    deed('less')`缺`,
  ],
  purchaseDraft: FORM,
  salesDraft: FORM,
}

/** To whom goods go that don't come from a supplier. */
export const PARTNERS: Partial<Record<ScreenAgentScreenId, 'customers' | 'shops'>> = {
  sales: 'customers',
  salesReturnExchange: 'customers',
  inventoryTransfer: 'shops',
}

/**
 * Puts together what can be understood on one screen, the screen's own words first. Nothing is
 * dropped when a word stands in two tables: on a purchase 送 is in the table as a delivery and,
 * further down, as a gift.
 */
export function wordsOf(screenId: ScreenAgentScreenId): WordTable<Word> {
  // OF_SCREENS is a full Record, so a new screen id doesn't compile until it has a table.
  const own = OF_SCREENS[screenId]
  // Compares the array itself, not what is in it. Both forms have to refer to the same FORM: a
  // copy, or a spread with a few words more, would bring in OF_LISTS, where 数量 or 价格 are no longer
  // names of fields.
  return [...own, ...EVERYWHERE, ...(own === FORM ? [] : OF_LISTS)]
}
