/**
 * The words that people say at the counter, whatever the shop. A new one goes into the table, a new kind of word into
 * `ScreenWord`, too: then the compiler asks in `readParts.ts` what it does. Verbs are built from their cores and the
 * small words that go with all of them: 付, 付了 and 先付过了.
 */

import { PAYMENT_METHOD_PICKER_VALUES, type PaymentMethod } from '@corvane/shared/ledger'
import type { FigureWord } from './figures'
import type { SpecWord } from './specs'
import { PACKS, PIECES } from './spokenNumbers'
import { build, type Token, type WordTable } from './tokens'

export type ScreenWord =
  | FigureWord
  | SpecWord
  /** Ends a clause. */
  | { readonly kind: 'pause' }
  /** Joins words, and ends nothing. */
  | { readonly kind: 'joint' }
  /** "跟米色一样" names what it is like. */
  | { readonly kind: 'filler'; readonly says?: Saying; readonly like?: string }
  | { readonly kind: 'question' }
  /** Understood, and still nobody knows what to do. */
  | { readonly kind: 'unclear' }
  /** "不对": takes back what stands before it. "太小了" only where another size follows. */
  | { readonly kind: 'correction'; readonly isOfSize?: boolean }
  /** Goods by their number, by a part of their name, or by both. */
  | {
      readonly kind: 'product'
      readonly number?: string | undefined
      readonly name?: string | undefined
      /** No product has it, but it is clearly one. */
      readonly isGarment?: boolean
    }
  | { readonly kind: 'newGoods' }
  /** Where the business knows the name, it ends where it ends. */
  | { readonly kind: 'partner'; readonly name: string; readonly isKnown?: boolean }
  | { readonly kind: 'shop'; readonly name: string; readonly isKnown?: boolean }
  /** Who is named behind it. */
  | { readonly kind: 'cue'; readonly whom: Whom; readonly isUnnamed?: boolean }
  | { readonly kind: 'deed'; readonly deed: Deed }
  | { readonly kind: 'each' }
  | { readonly kind: 'rest' }
  /** "都" means those that were just spoken of, if any were. */
  | { readonly kind: 'all'; readonly isOfThese?: boolean }
  /** Of all that stands there, and not of the goods that were just spoken of. */
  | { readonly kind: 'total'; readonly isOfAll?: boolean }
  /** "每件", and 一件 ahead of a price */
  | { readonly kind: 'per' }
  | { readonly kind: 'priceName'; readonly role: PriceRole }
  /** The retail price that the shop reckons from the cost. */
  | { readonly kind: 'markup' }
  | { readonly kind: 'dearer'; readonly sign: 1 | -1 }
  | { readonly kind: 'quantityName' }
  | { readonly kind: 'stockName' }
  | { readonly kind: 'method'; readonly method: PaymentMethod }
  /** "余下四十九下次给" says itself how much is left to pay. */
  | { readonly kind: 'onCredit'; readonly isRest?: boolean; readonly owed?: number | undefined }
  /** Reckoned where the goods are. */
  | { readonly kind: 'reckoned'; readonly control: 'payInFull' | 'roundOff' }
  /** "又付了一百", beside what was paid before */
  | { readonly kind: 'settles'; readonly what: 'paid' | 'discount'; readonly isMore?: boolean }
  /** What is left between the goods of an exchange. */
  | { readonly kind: 'difference'; readonly side: DifferenceSide; readonly yuan: number }
  /** A field that holds a text, with the text. */
  | { readonly kind: 'field'; readonly field: string; readonly value: string }
  | { readonly kind: 'button'; readonly targetRef: string }
  /** The last button of a screen, or a document that is to be saved by hand. */
  | { readonly kind: 'save'; readonly targetRef?: string | undefined }
  | { readonly kind: 'clear' }
  | { readonly kind: 'specMode'; readonly mode: 'single' | 'multi' }
  /** "按盒" */
  | { readonly kind: 'countedBy'; readonly unit: string }

/** A word with its place in the sentence. */
export type SpokenWord = Token<ScreenWord>

/** The customer pays it, or gets it; of 差价三十 the goods say which. */
export type DifferenceSide = 'collected' | 'refunded' | 'either'

export type Whom = 'customer' | 'supplier' | 'target' | 'source' | 'anyone'
/** That of the document, where nobody says of which he speaks; 零售价 is what the catalogue asks. */
export type PriceRole = 'price' | 'cost' | 'retail' | 'archive'

/** What a small word says of a count: 就两件 are two in all, and 两件够了 changes nothing. */
export type Saying = 'inAll' | 'enough' | 'alike'

export type Deed =
  | 'add'
  /** "再来": more of the same. */
  | 'more'
  | 'set'
  | 'only'
  | 'remove'
  | 'giveBack'
  | 'takeOut'
  | 'send'
  /** For nothing: 赠送 and 送她. */
  | 'present'
  | 'fetch'
  | 'count'
  | 'none'
  | 'newLine'
  | 'restore'
  | 'fill'
  /** 进 and 卖 move goods or name a price. */
  | 'buy'
  | 'sell'

const deed = (name: Deed) => ({ kind: 'deed', deed: name }) as const
const cue = (whom: Whom) => ({ kind: 'cue', whom }) as const
const priceName = (role: PriceRole) => ({ kind: 'priceName', role }) as const

/** Stands behind a verb and says no more than that it is done. */
const DONE = '|了|过|过了|好|好了|完|完了'
/** By which goods come on a list. */
const ADDING = '加|添|增加'
const WANTING = '来|要|拿|买|订|定|选|挑|带|配|搭|装|捎|开|记|登记|录|录入'
const TAKING = `${ADDING}|${WANTING}`
const PAYING = '付|支付|给|收|交|转|汇|结'
const MONEY = '钱|款|货款|全款|现款'
const NOT_YET = '没|没有|还没|未|先不|暂不|暂时不'
const LEFT = '其余|其他|其它|其她|剩下|剩余|余下'
const CODES = '码|尺码|号|尺寸|码数|码子|号码'
const COLORS = '色|颜色|花色'

const PAYMENT_WORDS: Readonly<Record<PaymentMethod, string>> = {
  wechat: build('微信', '|支付|付款|收款|转账'),
  alipay: build('支付宝', '|支付|付款|收款|转账'),
  cash: '现金 付现 现付 现结',
  other: '刷卡 银行卡 转账 银行转账 对公转账',
}

export const VOCABULARY: WordTable<ScreenWord> = [
  [{ kind: 'pause' }, '， 。 , ； ; ： : ！ ! ？ ? 然后'],
  [{ kind: 'joint' }, '、 和 跟 与 还有 以及'],
  // What people put between their words.
  [
    { kind: 'filler' },
    `算 同款 那 这 的 了 啦 喽 吧 啊 哦 哈 呀 呃 额 嘛 呗 哟 请 麻烦 帮忙 我要 把 将 一下 老板 老板娘 先生 女士 小姐 美女 帅哥 亲 你好 您好 喂 谢谢 另外 为 叫
     有 今天 现在 刚才 商品 用 方式 付款方式 支付方式 写 写个 写上个 电话 手机 手机号 电话号码 款号 货号 应该 该 便宜点 货 收货 单 单子 整 整数 码数 码子
     已经 货款 得了 答应了 当时 那时候 两样 三样 几样 两款 三款 钱 包起来 打包 包好 装起来 给便宜了 给优惠了 所以 先按 又回来了 回来了
     ${build('试', '过|完|完了|穿了|下来')} ${build('讲|说|谈|商量|定', '好|好的|妥了|定了|下来|下来了|成了|拢了')}
     ${build('又|还', '说|讲|问|想')} 要求 名字 质量不行 质量不好 质量有问题 质量太差
     ${build('|有|有点|都', '开线|脱线|起球|掉色|褪色|色差|染色|抽丝|勾丝|线头|瑕疵|次品|残次品|污渍|破洞|变形|缩水|发霉|破了|脏了')} 另 外 外加
     同时 顺手 顺带 顺路 最后 最终 倒是 但是 可是 而且 因为 毕竟 总算 赶紧 确实 真的 当然 特意 不好意思 没关系 没事 这样 接着 供的 齐的 齐全 没码了 断码了 没她的码了
     没合适的码 两个码 两个颜色 几个颜色 又看上 又看中 还看上 也看上 给批发价 给个批发价 按批发价 成交 这么多 那么多 拿这么多 老客户 老顾客 熟客 穿 说 想 觉得
     看上 看中 试了 试过了 挑了 选了 顺便 干脆 直接 其实 刚 刚刚 刚好 正好 哎 唉 诶 哎呀 等下 等一下 等等 来着 算了 反正 讲 打电话来 来电话 打电话说 没看见 没看到 没注意 没留意 ${build('别', '忘|漏|落', '了')} 本来 原来 也就 话 里 里面 里头
     店里 架上 货架上 仓库 仓库里 箱子里 袋子里 不过 重来 重新 重新来 重录 重新录 一份 橱窗里 那边 这边 不讲价 不讲价了 不还价 不砍价 收下 讲好了 说好了 谈好了
     ${build('|登|录|开', '记|录|写', '一下|下来')} 外面 改主意了 不用了 别急 不急 不着急 稍等 慢慢来 昨天 前天 前几天 昨晚 上周 上星期 上个月 早上 上午 中午 下午 晚上 待会儿 等会儿 一会儿
     这次 这回 当场 还真 嘞 慢慢 慢走 拜拜 欢迎光临 辛苦了 得 倒 照 后来 这儿 那儿 最多 司机 熟人 人家`,
  ],
  [
    { kind: 'filler', says: 'inAll' },
    `${build('就|就是|应该是|其实是', '|要|有')} ${build('只|才|就', '到|来|收到|发|找到|找着|翻到', '|了')} 只 只有 ${build('|要|发|送', '要|来|退|发|调|进|拿|买|送', '的是')}
     所以是 就行 就好 就可以 就够 就够了 是 就剩 只剩下 只认 认`,
  ],
  [
    { kind: 'filler', says: 'enough' },
    `够 够了 对数 数对 数对的 没少 没多 可以 可以了 行 行了 对 对的 对了 没错 没问题 是的 就这些 就这样 就这么多 好的 好 好了 嗯 嗯嗯 不变 没涨 没涨价 不动 没变 不用动 不用改 照旧
     合适 正合适 刚合适 合身 对吧 是吧 好吧 不便宜 不抹了 不抹零 再看看 看看 再想想 ${build('|先|都|都先', '不|别', '|再', ADDING, '|了')}
     ${build('加|拿|扫|要|数', '多了')}`,
  ],
  [
    { kind: 'filler', says: 'alike' },
    `${build('|也|也是|还是', '一样|同样|照样|照这样|照着|一模一样')} ${build('照|按|跟|和', '这个|它|前面|上面|刚才', '|的', '一样|来|配|做')} 照搬 照抄 也 也是`,
  ],
  [
    { kind: 'correction' },
    '不 不不 哦不 不对 不对不对 不是 错了 错了错了 码不对 尺码不对 颜色不对 还是',
  ],
  [{ kind: 'newGoods' }, build('新', '建|增|款|品|建商品|增商品')],
  [cue('customer'), '客户 卖给'],
  // Whoever stands there, where no name follows.
  [{ ...cue('customer'), isUnnamed: true }, '顾客 客人 会员'],
  [cue('supplier'), '供应商 供货商 退给'],
  [
    cue('target'),
    `${build('调|发|送|寄|拨|移|挪|运|拿|带|转', '到|往')} 调给 到 往 去 ${build('调入|目标|目的', '|店|门店')} ${build('目的地|收货店|接收店', '|是')}`,
  ],
  [cue('source'), '从 调出店'],
  [cue('anyone'), '给'],
  [
    deed('add'),
    `${build('|想|还想', TAKING, `${DONE}|上|上了|下|走|走了|点|进去|进来`)} ${build('|货', '到货|到了|收到|收到了')} 缺 还缺 还差 到的 进的`,
  ],
  [
    deed('more'),
    `多 ${build('多', '发|送|寄|装|塞', '|了')} 补 补点 补货 加货 ${build('再|又|还|多', '加|添|来|要|拿|买|订|选|挑|找|翻|带|配|搭|装|夹|补|记|录|开|给', '|了|上|点')} 再 又
     ${build('|又', '翻出来|找出来|找到|翻到|翻出|找出|发现')}`,
  ],
  [deed('buy'), `上货 ${build('进|买进|采购|入库|入', '|了|点|货')}`],
  [deed('sell'), build('卖', '|了|出|出去|出了|掉|掉了')],
  [
    deed('set'),
    `改 变 ${build('改|换|变|调|弄|写|记|做', '成')} 改为 改到 设为 减到 减成 凑 ${build('凑|补', '够|成|到|齐|足')} 加到`,
  ],
  [deed('only'), '只要 只留'],
  [
    deed('remove'),
    `取消 不要 ${build('|先|都先|又', '不|别', `${WANTING}|进|卖|算|送|发|收`, '了')}
     ${build('|先', '删|去掉|撤|剔|划掉|剔除|拿掉|删掉|删除|撤掉|剔掉|撤下来|拿下来|放回去|放回架上|放回架子上|放回货架|减掉', '|了')} 先不要
     ${build('没|没有|还没|没给', '来|到|发|送来|发来|发货|到货', '|了')} ${build('没', '要|拿', '|了')} ${build('漏|少', '发|装|送', '|了')} 多扫了 多录了 多打了 多输了`,
  ],
  [
    deed('giveBack'),
    `${build('|要|也要|都要', '退', '|了|回|货|掉|厂|回来|回来了|回去')} ${build('|直接|全', '退', '钱|款')} 坏 坏了 ${build('拿|送|带', '回来', '|了')}`,
  ],
  [deed('takeOut'), build('换', '|出|走|货|了')],
  [
    deed('send'),
    `调拨 调出 调走了 过去 ${build('调|发|送|拨|移|挪|寄|运|匀', '|了')} ${build('送|带|拿|调|发|拨|移|挪|寄|运|搬|匀', '过去|出去', '|了')}`,
  ],
  [deed('fetch'), `过来 ${build('调|发|送|拿|拨|寄|运|搬|带', '来|过来', '|了')} 调回来`],
  [
    deed('count'),
    `${build('盘|数|点|清点|盘点', '|到|了|出|出来|过')} 实际 实盘 实存 还剩 剩 只剩`,
  ],
  [
    deed('none'),
    `${build('|都|全', '没|没有', '|了|货|货了')} ${build('|全|都', '卖完了|卖光了|空了')} ${build('一件', '|都|也', '没|没有', '|了')}`,
  ],
  [deed('newLine'), build('另起|新起|新开|新加', '一行')],
  [deed('restore'), build('恢复|恢复成|恢复到|恢复为|按', '账面', '|数|库存|数量')],
  [
    deed('fill'),
    `${build('按库存|按调出店库存', '|填|填写', '|数量')} 按库存调 按库存调拨 调走 全部调走`,
  ],
  [
    { kind: 'each' },
    `各 各来 各要 各拿 各个 各自 每个规格 ${build('两|几', '样|款|种', '都')} ${build('每', '样|个|种|款')}
     ${build('每|每个|每种|每一个|各|各个', `${CODES}|${COLORS}`)} ${build('全|全部|所有|所有的', `${CODES}|颜色|花色`)}`,
  ],
  [{ kind: 'rest' }, `尾款 余款 别的 剩的 ${build(LEFT, '|的')}`],
  [{ kind: 'all' }, '全部 所有 所有商品 全部商品 整单 全单 整批 全场'],
  [{ kind: 'all', isOfThese: true }, '都 全 全都 一律 统统 通通 统一 一概'],
  [
    { kind: 'total' },
    `总数 总价 ${build('一共|总共|共|总数|合计|总计|共计|一起|加一起|加起来|合起来|拢共|统共', '|是|还是')}`,
  ],
  [{ kind: 'per' }, [...PIECES, ...PACKS].map((unit) => `每${unit} 这${unit}`).join(' ')],
  [priceName('cost'), '进价 进货价 成本 成本价 拿货 拿货价'],
  [priceName('retail'), '售价'],
  [priceName('archive'), '零售 零售价 档案价 吊牌价 标价'],
  [priceName('price'), `单价 价格 价 成交价 卖价 批发价 ${build('涨|降|谈|讲|砍|压|让', '到')}`],
  [{ kind: 'markup' }, '加价 加价率 按加价 按加价率 系统加价 按系统加价'],
  [{ kind: 'dearer', sign: -1 }, `优惠了 ${build('便宜|降|降价|减|少|扣|让|砍', '|了|掉|她|他')}`],
  [{ kind: 'dearer', sign: 1 }, build('贵|涨|涨价', '|了')],
  [{ kind: 'quantityName' }, build('数量|件数|条数|个数', '|改|改成|改为|变成|填')],
  [{ kind: 'stockName' }, '库存 期初库存 期初'],
  ...PAYMENT_METHOD_PICKER_VALUES.map(
    (method) => [{ kind: 'method', method }, PAYMENT_WORDS[method]] as const,
  ),
  [
    { kind: 'onCredit' },
    `欠 赊 月结 记上 ${build('|先|都|全', '记着账|欠着账|赊着账|记账|挂账|赊账|欠账|赊着|欠着|挂着|先欠|挂上')} 账上
     ${build(`|${MONEY}`, NOT_YET, '付|结', `|${MONEY}`)} ${build(NOT_YET, '给|收|交', '钱|款')}
     ${build('钱|款|货款', NOT_YET, '给|收|交')}`,
  ],
  [
    { kind: 'settles', what: 'paid' },
    `实收 实付 定金 订金 本单收款 实收金额 ${build('|先|已|已经', PAYING, '|了|过|到|来|的|款')}`,
  ],
  // With the money, or said to be done with.
  [
    { kind: 'reckoned', control: 'payInFull' },
    `全款 ${build('|都|全', PAYING, '清|过了|完了|清了|齐了')} ${build(MONEY, '|都|也|已经|全|刚', PAYING, '了|过了|清了|清|齐了|好了|过去了|过来了')}
     ${build(PAYING, '|了|过|清', MONEY, '|了')} ${build('全|都', '付|给|收|结', '了')}`,
  ],
  [
    { kind: 'reckoned', control: 'roundOff' },
    `抹个零 抹了零 抹掉零 抹零头 抹掉零头 去掉零头 不要零头 抹个零头
     ${build('|那点|几块|几块钱|几毛|几毛钱', '零头|尾数|零钱', '|就|都|她|他|也', '不要了|不要|不算了|不付了|不收了|免了|抹掉|抹了|去掉|算了')}`,
  ],
  [
    { kind: 'settles', what: 'discount' },
    '优惠 抹零 抹掉 抹了 让了 免了 减免 少收 总共便宜 一共便宜 总共优惠 一共优惠 整单便宜',
  ],
  [{ kind: 'save' }, '保存 提交 确认 开单 结账 保存并返回'],
  [
    { kind: 'clear' },
    `清空 清掉 清空列表 清空商品 ${build('全部', '清掉|删掉|删除|不要|删', '|了')}`,
  ],
  [
    { kind: 'specMode', mode: 'single' },
    '单规格 不分颜色 不分尺码 不分规格 不分颜色尺码 不分颜色和尺码 不分颜色、尺码',
  ],
  [{ kind: 'specMode', mode: 'multi' }, '多规格'],
  [
    { kind: 'question' },
    `吗 么 多少 多少钱 几件 几条 几双 几个 几套 几只 几 谁 什么 怎么 怎么样 哪 哪个 哪些 哪件 为什么 有没有 有吗 还有吗 有货吗
     还有货吗 还有没有 还有多少 还有几件 还有几条 还有几个 还剩多少 还剩几件 是不是 要不要 用不用 能不能 行不行 呢`,
  ],
]
