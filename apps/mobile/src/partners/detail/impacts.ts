/** What one event of a statement did to the account, to money and to goods, as tiles of its card. */

import type {
  GoodsImpact,
  PartnerStatementItem,
  PartnerStatementViewMode,
} from '@corvane/shared/ledger'
import { formatLabeledImpactAmount } from '@corvane/shared/money'

/**
 * `key` tells the tiles of one card apart: 'account', 'money', and either 'goods' or the pair
 * 'return-goods' and 'out-goods'.
 */
export interface ImpactTile {
  readonly key: string
  readonly label: string
  readonly value: string
  readonly tone: 'danger' | 'success' | 'neutral'
}

type Impacts = Pick<
  PartnerStatementItem,
  'eventType' | 'accountImpact' | 'moneyImpact' | 'goodsImpact'
>

/** Account and money belong together: whoever looks at one sees the other. */
export function buildVisibleImpacts(
  entry: Impacts,
  viewMode: PartnerStatementViewMode,
): readonly ImpactTile[] {
  const { accountImpact, moneyImpact, goodsImpact } = entry
  // An amount gives one tile, or none if the event lacks that impact or the view is 'goods'.
  // `flatMap` drops the empty ones and keeps account before money.
  const amounts = [
    { key: 'account', impact: accountImpact },
    { key: 'money', impact: moneyImpact },
  ].flatMap(({ key, impact }) =>
    impact && viewMode !== 'goods'
      ? [
          {
            key,
            label: impact.label,
            value: formatLabeledImpactAmount(impact.amount),
            tone: impact.tone,
          },
        ]
      : [],
  )
  // In the 'account' and 'money' views goods are left out, even if the event moved some.
  const showsGoods = viewMode === 'all' || viewMode === 'goods'
  return goodsImpact && showsGoods
    ? [...amounts, ...buildGoodsImpactCards(entry, goodsImpact)]
    : amounts
}

export function buildGoodsImpactCards(
  { eventType }: Pick<Impacts, 'eventType'>,
  { label, quantity, returnQuantity, outQuantity }: GoodsImpact,
): readonly ImpactTile[] {
  // A missing quantity counts as 0, so the tile still appears, as "0件". Goods tiles carry no
  // colour of gain or loss.
  const tile = (key: string, label: string, pieces = 0): ImpactTile => ({
    key,
    label,
    value: `${pieces}件`,
    tone: 'neutral',
  })
  // An exchange moves goods both ways, so it gets two tiles with fixed labels and ignores `label`
  // and `quantity`. With 2 returned and 3 out they read "2件" and "3件".
  if (eventType !== 'sales_exchange') return [tile('goods', label, quantity)]
  return [tile('return-goods', '退货', returnQuantity), tile('out-goods', '换货', outQuantity)]
}
