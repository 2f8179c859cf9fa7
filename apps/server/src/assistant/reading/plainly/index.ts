/** The same in fewer or plainer words, whatever stands on the screen. */

import { COUNTS } from './counts'
import { GOODS } from './goods'
import { MONEY } from './money'
import { COUNT, PAUSE, replaceEach } from './plainer'
import { SPECS } from './specs'

const PLAINER = [...COUNTS, ...SPECS, ...GOODS, ...MONEY]

/** Why another count holds, on every screen: "酒红的没这么多，三条", "不止一件，三件" and "27码的扫重了，只有一条" */
const MISCOUNTED = new RegExp(
  `(?:哪有${COUNT}|[箱袋包子里]*[装放塞]不[下了]了?|没有?[这那]么多|不止(?:${COUNT})?|${COUNT}(?:没有|没得)|刚?才?[扫录打数点记写]少了|(?:同一[件条个款])?[扫录打数点记]重了?(?=[，,][^，,]{0,3}[就只是])|后面[漏少][了打写输]*个零|[数点]错了|(?:数量?|[件条个]数)[也都还]?(?:[不没]对|[写打录记报数]?错)了?|[多漏][扫录打]了?|[扫写打录算记]成${COUNT}了?|[扫写打录算记报说][多少漏]了)${PAUSE}(?=(是|只)?[有是]?(${COUNT}[了吧]?$)?)`,
)
export const countRight = (text: string): string =>
  text.replace(MISCOUNTED, (_all, told, count) => (count && !told ? '是' : ''))

export const simplify = (text: string): string => replaceEach(text, PLAINER)
