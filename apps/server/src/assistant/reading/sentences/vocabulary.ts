/** What people say at the counter. A word that stands in no table is asked about: add none that changes a meaning as a particle. */

import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import type { WordTable } from '../words/tokens'
import type { Deed, PriceRole, Word } from './word'

const deed = (name: Deed) => ({ kind: 'deed', deed: name }) as const
const role = (name: PriceRole) => ({ kind: 'role', role: name }) as const

const EVERYWHERE: WordTable<Word> = [
  [{ kind: 'pause' }, '， 。 , ； ; ： : ！ ! 然后 还有 另外'],
  [{ kind: 'and' }, '、 和 跟 与 以及'],
  [
    { kind: 'particle' },
    `的 了 吧 啊 呀 啦 嘛 哈 呗 哦 噢 嗯 哎 呃 呢 请 麻烦 帮我 帮她 给我 给她 给他 给您 给你 把 将 那 用 好的 好 好了
     也 先 今天 昨天买 昨天买的 刚买的 上次买的 前天买的 对 对了 算了 我 她 他 我们 客人 老客户 老顾客 这 这边 那边 这单 本单 一下 其中
     她说 他说 客人说 颜色 尺码 码数 颜色有 尺码有 颜色是 尺码是 尺码从 刚才 刚刚 已经`,
  ],
  [{ kind: 'is' }, '是 应该是 其实是'],
]

/** Of goods on a list; on the form of a new product the fields have these names. */
const OF_LISTS: WordTable<Word> = [
  [
    { kind: 'correction' },
    '不对 错了 说错了 拿错了 搞错了 数错了 打错了 看错了 尺码错了 颜色错了 不是',
  ],
  [{ kind: 'this' }, '这个 这款 那个 那款 同款 同一款 同样的 一样的'],
  [{ kind: 'this', isOne: true }, '这件 这条 这双 那件 那条 那双'],
  [{ kind: 'each' }, '各 每个规格 每样 每种'],
  [{ kind: 'each', axis: 'sizes' }, '每个码 每个尺码 每码 各码 各个码 所有码 所有尺码'],
  [{ kind: 'each', axis: 'colors' }, '每个颜色 每个色 每色 各色 各个颜色 所有颜色'],
  [{ kind: 'per' }, '每件 每条 每个 每双 每套 每只 每盒 每包 每箱 每手'],
  [{ kind: 'all' }, '都 全部 全 所有 整单 全单'],
  [{ kind: 'rest' }, '其余 其他 剩下 余下 余款 尾款 剩余'],
  [{ kind: 'total' }, '一共 总共 共 合计 总价'],
  [{ kind: 'new' }, '新款 新品 新建 新到'],
  [{ kind: 'pieces' }, '数量 件数'],
  [{ kind: 'enough' }, '就够了 够了 就行 就行了 就好 就好了 就可以 就可以了'],
  [role('price'), '价格 价 算 按'],
  [{ ...role('price'), isOfOne: true }, '单价 成交价 批发价'],
  [role('cost'), '进价 成本 成本价 进货价 拿货价'],
  [role('retail'), '售价 零售价 吊牌价'],
  [deed('more'), '加 再加 再来 再 还要 多加 添 再添 涨 贵'],
  [deed('less'), '减 减掉 少 便宜 便宜她 便宜他 让 降'],
  [deed('set'), '改成 改为 改到 改 加到 减到 降到 涨到 只要 就要 就 只'],
  [deed('clear'), '清空 清空重来 删掉重来 重来'],
  [deed('remove'), '不要 不用 去掉 删掉 删除 删 取消 划掉 拿掉'],
]

interface ScreenWords {
  readonly words: WordTable<Word>
  /** Who may be named there. */
  readonly partners?: 'customers' | 'suppliers' | 'shops'
}

const CUSTOMER = [
  { kind: 'cue' },
  '客户 顾客 给 卖给 客户是 客户改成 客户换成 记 记在 挂 挂在 算在',
] as const
const CREDIT = [
  { kind: 'credit' },
  '欠 欠着 欠账 赊账 赊着 挂账 记账 账上 名下 记她账上 记他账上 月结 月底结 下次给 下次给钱 下次付 钱欠着 钱先欠着',
] as const
/** Why goods come back: that is for the remark, if anybody wants one. */
const FAULTS = '尺码不对 颜色不对 有瑕疵 有质量问题 质量问题 坏了 破了 有破洞 掉色 起球 开线'
const FORM: ScreenWords = {
  words: [
    [{ kind: 'control', field: 'form/retailPrice' }, '卖 卖价'],
    [{ kind: 'particle' }, '新款 新品 新增 加新品 加个新品 加一个新品 有 编号 名称 名字 品名 叫'],
    [deed('add'), '加 加上 加个 再加'],
  ],
}

/** 来 brings goods to a customer and to the shop, and on a transfer nobody knows where to: each screen has its own verbs. */
export const SCREEN_WORDS: Readonly<Record<ScreenAgentScreenId, ScreenWords>> = {
  sales: {
    partners: 'customers',
    words: [
      CUSTOMER,
      CREDIT,
      [deed('add'), '来 要 拿 买 卖 开 配 拿货 进货 批 批发 下单'],
      [deed('swap'), '换 换成 换个 换件 换条'],
      [deed('remove'), '退掉'],
      [{ kind: 'particle' }, '开单 的单'],
      [role('price'), '卖给她 卖给他'],
    ],
  },
  purchase: {
    partners: 'suppliers',
    words: [
      CREDIT,
      [{ kind: 'cue' }, '供应商 供应商是 供应商选 供应商换成 从'],
      [{ kind: 'particle' }, '的货 货款'],
      // With an amount it is that field.
      [
        { kind: 'control', field: 'document/paidAmount', button: 'document/payInFull' },
        '付款了 付过了 付过款了',
      ],
      [deed('add'), '来 来货 送来 到 到了 进 进货 到货 补 补货 拿 拿货 要 收到'],
      [role('cost'), '进的'],
      [role('retail'), '卖'],
      [deed('swap'), '换成'],
    ],
  },
  purchaseReturn: {
    partners: 'suppliers',
    words: [
      [{ kind: 'cue' }, '退给 供应商 给'],
      [{ kind: 'particle' }, `厂里 厂家 给厂里 给厂家 给供应商 ${FAULTS}`],
      [deed('add'), '退 退货 退掉 退回 退回去'],
      [deed('swap'), '换成'],
    ],
  },
  salesReturnExchange: {
    partners: 'customers',
    words: [
      // "来换货，26005酒红S换M": the goods say themselves which way they go.
      [{ kind: 'pause' }, '来换， 来换货， 来换货的， 换货， 要换货，'],
      // Why they come back changes nothing, and which way the money goes, the goods say.
      [
        { kind: 'particle' },
        `小了 大了 太小 太大 太小了 太大了 穿小了 穿大了 不合适 不合身 不喜欢 退款 ${FAULTS}`,
      ],
      CUSTOMER,
      [deed('back'), '退 退货 退掉 退回 退回来 要退 来退 退货， 来退货，'],
      [deed('out'), '换 换成 换出 换个 换件 换条 来换'],
      [deed('add'), '拿 要'],
    ],
  },
  inventoryCheck: {
    words: [
      // None of them are a count, too.
      [
        { kind: 'count', quantity: 0, unit: '件' },
        '没有 没 没货 零 都没有 一件都没有 一条都没有 一个都没有 一双都没有',
      ],
      [deed('add'), '有 还有 只有 盘 盘点 盘到 数 数出来 点 点了 点出来 实际 还剩 剩 只剩'],
      [deed('more'), '又找到 又找到了 又有 漏了 漏数了'],
      [deed('restore'), '恢复账面 恢复账面数 按账面'],
    ],
  },
  inventoryTransfer: {
    partners: 'shops',
    words: [
      [{ kind: 'cue' }, '给 到 去 往 调到 调去 调给 发到 发去 发给 送到 送去 送给 调往 调入'],
      [deed('add'), '调 发 送 拿 来 拨 调拨 要 要货 补 补货'],
      [{ kind: 'particle' }, '过去'],
      [deed('swap'), '换成'],
      [deed('remove'), '先不调'],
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
  return isForm(screenId)
    ? [...words, ...EVERYWHERE]
    : [...words, ...EVERYWHERE, ...OF_LISTS, ...joinVerbs(words)]
}

const AHEAD_OF_VERBS = [
  [deed('more'), '再 多'],
  [deed('less'), '少'],
  [deed('set'), '只 就'],
  [deed('remove'), '不 不用'],
] as const

/** 多拿, 少拿, 只拿 and 不拿, with each short verb of the screen. */
function joinVerbs(words: WordTable<Word>): WordTable<Word> {
  const verbsOf = (isMeant: (deed: Deed) => boolean) =>
    words.flatMap(([word, said]) =>
      word.kind === 'deed' && isMeant(word.deed) ? (said.match(/(?<!\S)\S(?!\S)/g) ?? []) : [],
    )
  return AHEAD_OF_VERBS.map(([word, said]) => {
    // Of an exchange "再退" and "只换" say which way the goods go, too.
    const verbs = verbsOf((name) => name === 'add' || (word.deed === 'remove' && name !== 'swap'))
    return [
      word,
      said
        .split(' ')
        .flatMap((ahead) => verbs.map((verb) => ahead + verb))
        .join(' '),
    ]
  })
}
