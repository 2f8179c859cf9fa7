/** Who buys from the shop, and from whom it buys. */

import { generateId } from '@corvane/shared/catalog'
import { tonelessPinyin } from '@corvane/shared/recognition'
import type { Rows } from '../documents/rows'
import type { Partner } from './money'
import type { Random } from './random'

export interface Customer extends Partner {
  /** Buys many pieces below the price on the tag, to sell them again, and pays later. */
  readonly isReseller: boolean
}

export interface Partners {
  readonly customers: readonly Customer[]
  readonly suppliers: readonly Partner[]
  readonly rows: Rows
}

const SURNAMES = [...'王李张刘陈杨黄赵吴周徐孙马朱胡']
const GIVEN_NAMES =
  '芳 娜 敏 静 丽 艳 娟 霞 秀兰 小燕 玉梅 佳怡 雨桐 思琪 晓彤 婷婷 文静 海燕'.split(' ')
const BOUTIQUES =
  '衣语女装 小雅服饰 时尚丽人 花漾衣橱 茉莉女装 拾光衣铺 红袖坊 青禾服饰 米兰衣柜 悦己女装 雅韵阁 百合衣舍'
const FACTORIES =
  '锦绣制衣厂 晨曦服饰 恒丰服装 丽都时装 万顺制衣 佳美服饰 云舒女装 新艺时装 嘉禾服饰 虹彩服装 顺达制衣 美林服装'

const TAGS = [
  { name: '老客户', color: '#c0803c' },
  { name: '批发', color: '#3c78c0' },
]

export function meetPartners(random: Random, createdAt: number, userId: string): Partners {
  // Each of the 15 surnames gets four different given names, so the 60 regulars have no full name
  // twice.
  const regulars = SURNAMES.flatMap((surname) =>
    random.pickSome(GIVEN_NAMES, 4).map((givenName) => surname + givenName),
  )
  // The boutiques stand first, and the place in this list becomes the end of the phone number: the
  // 12 resellers get 1001 to 1012, the regulars 1013 to 1072. A changed order gives people other
  // numbers.
  const customers = [
    ...BOUTIQUES.split(' ').map((name) => partner('customer', name, true)),
    ...regulars.map((name) => partner('customer', name, false)),
  ]
  const suppliers = FACTORIES.split(' ').map((name) => partner('supplier', name, false))
  const shared = { createdAt, createdBy: userId }
  // The rows repeat the ids of the partners returned beside them, so a document made for a partner
  // points at a stored row. The tags are drawn before the suppliers' contacts; swapping the two
  // changes what the same seed gives.
  return {
    customers,
    suppliers,
    rows: {
      customer_tags: TAGS.map((tag) => ({ id: generateId(), createdAt, sortOrder: 0, ...tag })),
      customers: customers.map(({ id, name, isReseller }, place) => ({
        id,
        name,
        pinyin: tonelessPinyin(name),
        // Numbers that nobody has.
        phone: `1380000${1001 + place}`,
        tags: JSON.stringify(isReseller ? ['批发'] : random.happens(0.3) ? ['老客户'] : []),
        ...shared,
      })),
      suppliers: suppliers.map(({ id, name }, place) => ({
        id,
        name,
        pinyin: tonelessPinyin(name),
        phone: `1370000${1001 + place}`,
        contact: `${random.pick(SURNAMES)}经理`,
        ...shared,
      })),
    },
  }
}

/**
 * Suppliers pass through here too and carry isReseller as false; as Partner they don't show it.
 */
function partner(type: Partner['type'], name: string, isReseller: boolean): Customer {
  return { type, id: generateId(), name, isReseller }
}
