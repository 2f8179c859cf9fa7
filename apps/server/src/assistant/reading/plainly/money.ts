/** Prices and payments, in plainer words. */

import { NUMBER, PIECES, UNIT } from '../spokenNumbers'
import { PAUSE, type Plainer } from './plainer'

export const MONEY: readonly Plainer[] = [
  [new RegExp(`(每[${PIECES}])少退(?=${NUMBER}(?:块钱?|元)?$)`), '$1减'],
  // "一百三十一打到我们卡里了" are no dozens.
  [
    new RegExp(
      `(${NUMBER}(?:块钱?|元)?)打[到进](?:[我他她你]们?)?的?(?:银行)?(?:卡|账户?)[里上]*了?$`,
    ),
    '$1收到了',
  ],
  // "36那是老价钱，现在要38"
  [
    new RegExp(
      `${NUMBER}(?:块钱?|元)?[那就都]*是(?:老|以前|原来|上次)的?价[钱格]?了?${PAUSE}(?:现在|这次|今年)[要是涨到按]*(?=${NUMBER}(?!${UNIT}))`,
    ),
    '单价',
  ],
]
