/** What people say at the counter. A word that stands in no table is asked about: add none that changes a meaning as a particle. */

import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import type { WordTable } from '../words/tokens'
import type { Deed, PriceRole, Word } from './word'

const particle = { kind: 'particle' } as const
const pause = { kind: 'pause' } as const
const cue = { kind: 'cue' } as const
const deed = (name: Deed) => ({ kind: 'deed', deed: name }) as const
/** With an amount it is that field. */
const paid = (prefix: string) =>
  ({ kind: 'control', field: `${prefix}/paidAmount`, button: `${prefix}/payInFull` }) as const
const role = (name: PriceRole) => ({ kind: 'role', role: name }) as const

const EVERYWHERE: WordTable<Word> = [
  [pause, '， 。 , ； ; ： : ！ ! 然后 还有 另外 等下， 等一下， 便宜点， 优惠点，'],
  [{ kind: 'and' }, '、 和 跟 与 以及'],
  [particle, '的 了 吧 啊 呀 啦 嘛 哈 呗 哦 噢 嗯 哎 呃 呢 请 麻烦 帮我 帮她 给我 给她 给他'],
  [particle, '给他们 给您 给你 给客人 帮客人 有人 有客人 有个客人 给老客户 给老顾客 把 将 那 用'],
  [particle, '也 先 今天 昨天买 刚买的 上次买的 前天买的 对 算了 我 她 他 我们 他们 她们 客人'],
  [particle, '老客户 老顾客 这 这边 那边 这批 这单 那单 本单 一下 马上 她说 他说 客人说 现在 颜色'],
  [particle, '尺码 码数 腰围 颜色有 尺码有 颜色是 尺码是 尺码从 刚才 刚刚 已经 给的是 付的是 整'],
  [particle, '好的 好 重新数 重新数过 款号 货号 库房 仓库 架子上'],
  [{ kind: 'is' }, '是 应该是 其实是'],
  [{ kind: 'each' }, '各 每个规格 每样 每种 每个颜色每个码 每个颜色每个尺码 每色每码'],
  [{ kind: 'each', axis: 'sizes' }, '每个码 每个尺码 每码 各码 各个码 所有码 所有尺码'],
  [{ kind: 'each', axis: 'sizes', isRest: true }, '其余码 其余尺码 其余的码 其他码 其他尺码'],
  [{ kind: 'each', axis: 'colors' }, '每个颜色 每个色 每色 各色 各个颜色 所有颜色'],
]

/** Of goods on a list; on the form of a new product the fields have these names. */
const OF_LISTS: WordTable<Word> = [
  [{ kind: 'correction' }, '不对 错了 说错 写错 记错了 拿错了 搞错 数错 数错了 打错 看错 报错'],
  [{ kind: 'correction' }, '供应商错了 供应商说错 客户错了 不是'],
  [{ kind: 'this' }, '这个 这款 那个 那款 同款 同一款 同样的 一样的'],
  [{ kind: 'this', isOne: true }, '这件 这条 这双 那件 那条 那双'],
  [{ kind: 'per' }, '每件 每条 每个 每双 每套 每只 每盒 每包 每箱 每手'],
  [{ kind: 'all' }, '都 全部 全 所有 整单 全单'],
  [{ kind: 'rest' }, '其余 其他 剩下 余下 余款 尾款 剩余 其中'],
  [{ kind: 'total' }, '一共 总共 共 合计 总价 一起 一起算 加起来'],
  [{ kind: 'new' }, '新款 新品 新建 新到 新到一款'],
  [{ kind: 'pieces' }, '数量 件数'],
  [{ kind: 'enough' }, '就够 够 就行 就好 就可以'],
  [role('price'), '价格 价钱 价 算 按 成交 抹到 砍到 还到 还价到 谈到 便宜到'],
  [{ ...role('price'), isOfOne: true }, '单价 成交价 批发价'],
  [role('cost'), '进价 成本 成本价 进货价 拿货价'],
  [role('retail'), '售价 零售 零售价 吊牌价'],
  [deed('more'), '加 再加 又加 再来 再 又 多 还要 多加 少算了 添 再添 涨 贵'],
  [deed('less'), '减 减掉 少 多算了 便宜 再便宜 再少 再减 再降 让 降'],
  [deed('set'), '改成 改为 改到 改 加到 减到 降到 涨到 只要 就要 就 只'],
  [deed('clear'), '清空 清空重来 删掉重来 重来'],
  [deed('remove'), '不要 不用 去掉 删掉 删除 删 取消 划掉 拿掉'],
]

interface ScreenWords {
  readonly words: WordTable<Word>
  /** Who may be named there. */
  readonly partners?: 'customers' | 'suppliers' | 'shops'
}

const CUSTOMER = [cue, '客户 顾客 给 卖给 叫 记 记在 挂 挂在 算在'] as const
const SUPPLIER = [cue, '供应商 供应商选'] as const
const CREDIT: WordTable<Word> = [
  [{ kind: 'credit' }, '欠 欠着 欠账 赊账 赊着 挂账 记账 账上 名下 记她账上 记他账上 先记着'],
  [{ kind: 'credit' }, '账先记着 月结 月底结 钱月底结 下次给 下次给钱 下次付 下次一起给'],
  [{ kind: 'credit' }, '下次一起付 下周给 下周付 钱欠着 钱先欠着 钱下次给 钱下次付 钱没付'],
  [{ kind: 'credit' }, '钱还没付 没付钱 还没付 没付款 没收钱 月底给 月底付 下个月给 过几天给'],
]
/** Why goods come back or are cheaper: that is for the remark, if anybody wants one. */
const REASONS: WordTable<Word> = [
  [particle, '小了 大了 紧了 太小 太大 穿小了 穿大了 不合适 不合身 不喜欢 腰紧 尺码不对 颜色不对'],
  [particle, '有瑕疵 有毛病 有问题 有质量问题 质量问题 坏了 拉链坏了 破了 有洞 有点 脏了 有个洞'],
  [particle, '有破洞 有污渍 有色差 掉色 串色 扣子掉了 起球 开线 有线头 脱线 拉链坏的'],
]
const FORM: ScreenWords = {
  words: [
    [{ kind: 'control', field: 'form/retailPrice' }, '卖 卖价 零售 吊牌价 标价 定价'],
    [{ kind: 'control', field: 'form/costPrice' }, '进'],
    [role('cost'), '进的'],
    [particle, '新款 新品 新增 新建 加新品 加个新品 加一个新品 加新款 加个新款 加一个新款 有 进了'],
    [particle, '均码 均色 不分尺码 款号是 款号改成 货号是 货号改成 商品编码 编号 编号是 名称 名字'],
    [particle, '品名 叫 新来 新来一款'],
    [{ kind: 'is' }, '改成 改为 改'],
    [deed('add'), '加 加上 加个 再加'],
  ],
}

/** 来 brings goods to a customer and to the shop, and on a transfer nobody knows where to: each screen has its own verbs. */
export const SCREEN_WORDS: Readonly<Record<ScreenAgentScreenId, ScreenWords>> = {
  sales: {
    partners: 'customers',
    words: [
      CUSTOMER,
      ...CREDIT,
      ...REASONS,
      [deed('add'), '来 要 拿 买 卖 卖掉 卖出 选 选了 开 配 批 批发 下单 来买 拿货 进货 配货'],
      [deed('swap'), '换 换成 换个 换件 换条'],
      [deed('remove'), '退掉'],
      [{ kind: 'rest' }, '有'],
      [particle, '凑个整 开单 开个单 的单 嫌贵 刷 扫 扫码 来拿衣服 来买衣服 袋子不要 不要袋子'],
      [role('price'), '卖给她 卖给他'],
      [{ kind: 'gift' }, '送 赠送 白送'],
      [paid('settlement'), '付款了 付过 付过款 付钱了 付了钱 扫码付 转了 转账了 转过来'],
    ],
  },
  purchase: {
    partners: 'suppliers',
    words: [
      ...CREDIT,
      SUPPLIER,
      [cue, '从'],
      [particle, '收下 进价不变 价格不变 的货 货款 数了 数了一下 实际 厂家 厂里'],
      [paid('document'), '付了 付款了 付过了 付过款了'],
      [pause, '货到了， 来货了， 到货了，'],
      [deed('add'), '来 来货 发 送 送货 送来 到 收 收货 进 进货 到货 补 补货 拿 要 收到 有'],
      [deed('set'), '只有 实到'],
      [deed('remove'), '没到 没送 没发 没收到 不收'],
      [role('cost'), '进的'],
      [role('retail'), '卖'],
      [deed('swap'), '换成'],
    ],
  },
  purchaseReturn: {
    partners: 'suppliers',
    words: [
      SUPPLIER,
      [cue, '退给 给'],
      [particle, '的货 有 厂里 厂家 给厂里 给厂家 给供应商'],
      ...REASONS,
      [deed('add'), '退 退货 退掉 退回 退回去 退厂 返厂 要退'],
      [deed('swap'), '换成'],
    ],
  },
  salesReturnExchange: {
    partners: 'customers',
    words: [
      // "来换货，26005酒红S换M": the goods say themselves which way they go.
      [pause, '来换， 来换货， 来换货的， 换货， 要换货， 换码， 换个码，'],
      // Why they come back changes nothing, and which way the money goes, the goods say.
      [particle, '当时 退款 退钱 钱退 给的 买的 来换衣服 换衣服 多的钱 颜色不变 尺码不变'],
      ...REASONS,
      CUSTOMER,
      [cue, '从'],
      [deed('back'), '退 退货 退掉 退回 退回来 退到 拿回来 要退 来退 退货， 来退货， 要退货，'],
      [deed('out'), '换 换成 换出 换个 换件 换条 来换 要换 想换 再拿 再要 还要 买 再买 另外买'],
      [deed('add'), '拿 要'],
      [{ kind: 'control', field: 'settlement/difference/collected' }, '补'],
    ],
  },
  inventoryCheck: {
    words: [
      // None of them are a count, too.
      [{ kind: 'count', quantity: 0, unit: '件' }, '没有 没 没货 零 都没有 一件都没有 一条都没有'],
      [{ kind: 'count', quantity: 0, unit: '件' }, '一个都没有 一双都没有'],
      [deed('add'), '有 现有 盘 盘点 盘到 数 数到 数了有 数出来 点 实际 还剩 剩'],
      // "藏青只有28码" doesn't say whether there are others.
      [{ kind: 'is' }, '只有 只剩 就剩 就只剩'],
      // Who counted one too many has one fewer.
      [deed('less'), '多数 数多 多盘 盘多 多点'],
      [deed('more'), '还有 又找到 又看见 找到 再找到 又有 漏 漏数 少数 数少 少盘 盘少 少点'],
      [deed('restore'), '恢复账面 恢复账面数 按账面'],
    ],
  },
  inventoryTransfer: {
    partners: 'shops',
    words: [
      [cue, '给 到 去 往 调到 调去 调给 发到 发去 发给 送到 送去 送给 调往 调入'],
      [deed('add'), '缺 调 调货 发 发货 送 拿 来 拨 调拨 要 要货 补 补货'],
      [particle, '过去 缺货 没货 断货 断码'],
      [deed('swap'), '换成'],
      [deed('remove'), '先不调 不送 不发 不给'],
      [deed('set'), '只给'],
      [deed('fill'), '按库存 按库存填 按库存填数量 有多少调多少 全部调走'],
    ],
  },
  purchaseOcr: { words: [[deed('remove'), '跳过 不加入']] },
  purchaseDraft: FORM,
  salesDraft: FORM,
}

/** Of a new product. */
export function isForm(screenId: ScreenAgentScreenId): boolean {
  return SCREEN_WORDS[screenId] === FORM
}

export function wordsOf(screenId: ScreenAgentScreenId): WordTable<Word> {
  const { words } = SCREEN_WORDS[screenId]
  return [...words, ...EVERYWHERE, ...(isForm(screenId) ? [] : OF_LISTS)]
}
