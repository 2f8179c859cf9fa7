/**
 * The words that people say at the counter, whatever the shop. A new one goes into the table, a new kind of word into
 * `ScreenWord`, too: then the compiler asks in `parts.ts` what it does.
 */

import { PAYMENT_METHOD_PICKER_VALUES, type PaymentMethod } from '@corvane/shared/ledger'
import type { FigureWord } from './figures'
import type { SpecWord } from './specs'
import { PACKS, PIECES } from './spokenNumbers'
import type { Token, WordTable } from './tokens'

export type ScreenWord =
  | FigureWord
  | SpecWord
  /** Ends a clause. */
  | { readonly kind: 'pause' }
  /** Joins words, and ends nothing. */
  | { readonly kind: 'joint' }
  | { readonly kind: 'filler'; readonly says?: Saying }
  | { readonly kind: 'question' }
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
  | { readonly kind: 'total' }
  /** "每件", and 一件 ahead of a price */
  | { readonly kind: 'per' }
  | { readonly kind: 'priceName'; readonly role: PriceRole }
  /** The retail price that the shop reckons from the cost. */
  | { readonly kind: 'markup' }
  | { readonly kind: 'dearer'; readonly sign: 1 | -1 }
  | { readonly kind: 'quantityName' }
  | { readonly kind: 'stockName' }
  | { readonly kind: 'method'; readonly method: PaymentMethod }
  | { readonly kind: 'onCredit' }
  /** Reckoned where the goods are. */
  | { readonly kind: 'reckoned'; readonly control: 'payInFull' | 'roundOff' }
  | { readonly kind: 'settles'; readonly what: 'paid' | 'discount' }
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

const PAYMENT_WORDS: Readonly<Record<PaymentMethod, string>> = {
  wechat: '微信 微信付 微信付款 微信支付 微信收款 微信转账 微信付了',
  alipay: '支付宝 支付宝付 支付宝付款 支付宝支付 支付宝收款 支付宝转账 支付宝付了',
  cash: '现金 现金付 现金付款 现金支付 现金收款 付现金 现金付了',
  other: '刷卡 刷卡付 刷卡支付 银行卡 转账 转账付 银行转账',
}

export const VOCABULARY: WordTable<ScreenWord> = [
  [{ kind: 'pause' }, '， 。 , ； ; ！ ! ？ ? 然后'],
  [{ kind: 'joint' }, '、 和 跟 与 还有 以及'],
  [
    { kind: 'filler' },
    `算 同款 那 这 的 了 吧 啊 哦 哈 呀 呃 额 请 麻烦 帮忙 我要 把 将 一下 老板 老板娘 美女 帅哥 亲 你好 您好 喂 谢谢 另外 为 叫 有 今天 现在 刚才 商品 用
     方式 付款方式 支付方式 写 写个 写上个 电话 手机 手机号 电话号码 款号 货号 应该 便宜点 货 收货 单 单子 整 整数 码数 码子 已经`,
  ],
  // What people put between their words.
  [
    { kind: 'filler' },
    `货款 得了 答应了 当时 那时候 两样 三样 几样 两款 三款 钱 包起来 打包 包好 装起来 给便宜了 给优惠了 所以 先按 又回来了 回来了 质量不行 质量不好 质量有问题 质量太差
     开线 脱线 有瑕疵 有污渍 有破洞 另 没码了 断码了 没她的码了 没合适的码 两个码 两个颜色 几个颜色 又看上 又看中 还看上 也看上 给批发价 给个批发价 按批发价 成交
     这么多 那么多 拿这么多 老客户 老顾客 熟客 穿 说 想 觉得 看上 看中 试了 试过了 挑了 选了 顺便 干脆 直接 其实 刚 刚刚 刚好 正好 哎 唉 诶 哎呀 等下 等一下 等等 来着 算了 反正 本来
     原来 也就 话 里面 里头 店里 架上 货架上 仓库 仓库里 箱子里 橱窗里 那边 这边 不讲价 不讲价了 不还价 不砍价 收下 讲好了 说好了 谈好了 昨天 前天 早上 上午 下午
     这次 这回`,
  ],
  [
    { kind: 'filler', says: 'inAll' },
    '就 就要 就行 就好 就可以 就够 就够了 只 是 应该是 要的是 来的是 发来的是 只有 就剩 只剩下 只认 认 所以是',
  ],
  [
    { kind: 'filler', says: 'enough' },
    `够 够了 没少 没多 可以 可以了 行 行了 对 对的 对了 没错 没问题 是的 就这些 就这样 就这么多 好的 好 好了 嗯 嗯嗯 不变 不动 没变 不用动 不用改 照旧
     对吧 是吧 好吧 成 不便宜 不抹了 不抹零 再看看 看看 再想想 加多了 拿多了 扫多了 要多了 数多了`,
  ],
  [{ kind: 'filler', says: 'alike' }, '也 也是 一样 也一样 同样 照这样 照样'],
  [{ kind: 'correction' }, '不 不不 哦不 不对 不是 错了 码不对 尺码不对 颜色不对 还是'],
  [{ kind: 'newGoods' }, '新建 新增 新款 新品 新建商品 新增商品'],
  [cue('customer'), '客户 卖给 会员'],
  // Whoever stands there, where no name follows.
  [{ ...cue('customer'), isUnnamed: true }, '顾客 客人'],
  [cue('supplier'), '供应商 退给'],
  [
    cue('target'),
    '调到 发到 送到 调往 发往 送往 调给 到 往 去 调入 调入店 调入门店 目标 目标店 目标门店',
  ],
  [cue('source'), '从 调出店'],
  [cue('anyone'), '给'],
  [
    deed('add'),
    `加 来 要 拿 买 添加 加上 添 增加 开 拿了 要了 买了 来了 拿走 到货 到了 收到 带 带上 带走 带了 配 搭 装 装上 先拿 先要 先来 拿点 来点 要点 补点 缺 还缺 还差 到的 进的`,
  ],
  [
    deed('more'),
    '再 再来 再加 再要 再拿 再补 多 多来 多加 多要 多拿 还要 又 又来 又要 补 补货 加货 再带 再配 再搭 再装 再买 多带 多装 再添 多发 多发了 翻出来 又翻出来 找出来 又找出来 找到 又找到',
  ],
  [deed('buy'), '上货 进 进点 进货 进了 买进'],
  [deed('sell'), '卖 卖了 卖出'],
  [
    deed('set'),
    '改成 改为 改到 改 换成 变成 变 设为 调成 凑 凑够 凑成 凑到 凑齐 补到 补足 补齐 加到',
  ],
  [deed('only'), '只要 只留'],
  [
    deed('remove'),
    '去掉 删掉 删除 删了 删 不要 不要了 取消 拿掉 撤掉 先去掉 先删掉 没来 没到 没发 没发货 没送来 先不要 先不要了 放回去',
  ],
  [
    deed('giveBack'),
    '退 退回 退货 退了 退掉 退厂 坏 坏了 退钱 直接退钱 退款 退回来 退回来了 拿回来 拿回来了 送回来 带回来',
  ],
  [deed('takeOut'), '换 换出 换货 换了'],
  [deed('send'), '调 调拨 调出 调了 调走了 发 送 送过去 带过去 拿过去 调过去 发过去 过去'],
  [deed('fetch'), '调来 调过来 调回来 发来 发过来 送来 送过来 送来了 拿来 拿来了 拿过来 过来'],
  [deed('count'), '盘 清点 盘点 盘到 盘了 数 数到 数了 实际 实盘 还剩 剩 只剩'],
  [
    deed('none'),
    '没了 没有了 没有 没货 没货了 都没有 都没了 卖完了 一件没有 一件都没有 一件都没有了',
  ],
  [deed('newLine'), '另起一行 新起一行 新开一行 新加一行'],
  [
    deed('restore'),
    `恢复账面 恢复成账面 恢复到账面 恢复为账面 恢复账面数 恢复账面数量 恢复成账面数 恢复成账面数量 恢复到账面数量 按账面
     按账面数量 恢复账面库存`,
  ],
  [
    deed('fill'),
    `按库存 按库存填 按库存填写 按库存填数量 按库存填写数量 按库存调 按库存调拨 按调出店库存填写 按调出店库存填写数量
     调走 全部调走`,
  ],
  [
    { kind: 'each' },
    '两样都 两款都 两种都 几样都 每样都 各 各来 各要 各拿 各个 各自 每个规格 每样 每个 每种 每款 每个码 每个颜色 每个尺码 每个号 每码 每色 各个码 各码 各色',
  ],
  [{ kind: 'rest' }, '其余 其余的 其他 其它 其他的 尾款 余款 剩下 剩下的 剩余的 余下 余下的'],
  [{ kind: 'all' }, '全部 所有 所有商品 全部商品 整单 全单 全场'],
  [{ kind: 'all', isOfThese: true }, '都 全 全都 一律'],
  [
    { kind: 'total' },
    '一起 加一起 总数 总数是 总数还是 总共还是 一共还是 一共 总共 共 合计 总计 共计 总价 一共是 总共是 加起来',
  ],
  [{ kind: 'per' }, [...PIECES, ...PACKS].map((unit) => `每${unit} 这${unit}`).join(' ')],
  [priceName('cost'), '进价 进货价 成本 成本价 拿货 拿货价'],
  [priceName('retail'), '售价'],
  [priceName('archive'), '零售 零售价 档案价 吊牌价 标价'],
  [priceName('price'), '单价 价格 价 成交价 卖价 批发价'],
  [{ kind: 'markup' }, '加价 加价率 按加价 按加价率 系统加价 按系统加价'],
  [{ kind: 'dearer', sign: -1 }, '便宜 降 降价 减 少 扣 优惠了'],
  [{ kind: 'dearer', sign: 1 }, '贵 涨 涨价'],
  [{ kind: 'quantityName' }, '数量'],
  [{ kind: 'stockName' }, '库存 期初库存 期初'],
  ...PAYMENT_METHOD_PICKER_VALUES.map(
    (method) => [{ kind: 'method', method }, PAYMENT_WORDS[method]] as const,
  ),
  [
    { kind: 'onCredit' },
    '记账 挂账 赊账 赊 赊着 欠着 先欠着 先欠 先记账 先赊着 欠 记上 先记上 挂着 先挂着 月结',
  ],
  [
    { kind: 'settles', what: 'paid' },
    '实收 实付 收款 收 收了 先收 付 付了 先付 已付 付款 先付了 已付了 先给 先给了 给了 给的 付的 定金 订金 本单收款 实收金额',
  ],
  [
    { kind: 'reckoned', control: 'payInFull' },
    '付钱了 给钱了 付过钱了 付过了 钱给了 钱收了 付清 付清了 结清 结清了 付完了 全付了 都付了 钱付了 付全款',
  ],
  [
    { kind: 'reckoned', control: 'roundOff' },
    '抹个零 抹零头 抹掉零头 零头抹掉 零头抹了 零头不要了 零头免了 零头他不要了 零头她不要了 零头就不要了 零头不算了 零头去掉 零头算了 去掉零头 抹个零头 不要零头',
  ],
  [
    { kind: 'settles', what: 'discount' },
    '优惠 抹零 抹掉 抹了 让了 免了 减免 少收 总共便宜 一共便宜 总共优惠 一共优惠 整单便宜',
  ],
  [{ kind: 'save' }, '保存 提交 确认 开单 结账 保存并返回'],
  [
    { kind: 'clear' },
    '清空 清掉 全部清掉 清空列表 清空商品 全部删掉 全部删除 全部不要 全部不要了 全部删了',
  ],
  [
    { kind: 'specMode', mode: 'single' },
    '单规格 不分颜色 不分尺码 不分规格 不分颜色尺码 不分颜色和尺码 不分颜色、尺码',
  ],
  [{ kind: 'specMode', mode: 'multi' }, '多规格'],
  [
    { kind: 'question' },
    `吗 么 多少 多少钱 几件 几条 几双 几个 几套 几只 几 谁 什么 怎么 怎么样 哪 哪个 哪些 哪件 为什么 有没有 有吗 还有吗 有货吗
     还有货吗 还有没有 还有多少 还有几件 还有几条 还有几个 还剩多少 还剩几件 是不是 能不能 行不行 呢`,
  ],
]
