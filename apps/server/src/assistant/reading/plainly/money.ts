/** Prices and payments, in plainer words. */

import { OTHER_SPEC } from '../otherPieces'
import { NUMBER, PIECES, UNIT } from '../spokenNumbers'
import { PAUSE, type Plainer } from './plainer'

export const MONEY: readonly Plainer[] = [
  [new RegExp(`(每[${PIECES}])少退(?=${NUMBER}(?:块钱?|元)?$)`), '$1减'],
  // "厂家只给八十一条": no pieces
  [new RegExp(`[只就]?给(?=${NUMBER}(?:块钱?|元)?[一每]${UNIT}$)`), ''],
  // "杏色的人家只给四十五": what such a piece costs
  [
    new RegExp(
      `^${OTHER_SPEC}(?:人家|对方|厂[里家商]|[他她]们?|[只就肯能]|最多)*[给退](?=${NUMBER}(?:块钱?|元)?$)`,
    ),
    '$1按',
  ],
  // "每件要扣两块钱，退三十八", and "宽松的数量不动，按三十二一件"
  [
    new RegExp(
      `[每一]${UNIT}[要得]?(?:扣|减|少退|便宜|降)[了掉]?${NUMBER}(?:块钱?|元)?${PAUSE}[就按算是退给]*(?=${NUMBER}(?:块钱?|元)?[退算]?$)`,
    ),
    '单价',
  ],
  [
    new RegExp(
      `(?<=^[^，,。\\d]{1,6}的)(?:数量|[件条个]数)(?:不[动变改]|照旧|没变)${PAUSE}(?=[按算退]*${NUMBER}(?:块钱?|元)?(?:[一每]${UNIT})?$)`,
    ),
    '',
  ],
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
