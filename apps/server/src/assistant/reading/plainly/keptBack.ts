/** "扣十五块折旧", of goods that go back: the supplier keeps it back from what all of them come to. */

import { isPurchase, isReturn, type Page } from '../page'
import { readPayable } from '../plans/held'
import { linesOf } from '../plans/lines'
import { NUMBER, readNumber } from '../words/spokenNumbers'

const ALL = '(?:一共|总共|合计|总[价额数]|整单|全部)'
const FEE = '(?:折旧|手续|运|快递|邮|洗涤?|包装)费?'
const KEPT_BACK = new RegExp(
  `^(?:他们?|人家|对方|厂[里家商]|说|要|得)*(?:(${ALL})(?:要|得)?)?(?:扣|减|少退)[掉了]?(${FEE})?(${NUMBER})(?:块钱?|元)?(?:的?(${FEE}))?$`,
)

export function keepBack(text: string, page: Page): string | undefined {
  const [, all, ahead, yuan, behind] = KEPT_BACK.exec(text) ?? []
  const isOfWhole = Boolean(all ?? ahead ?? behind) && isReturn(page) && !isPurchase(page)
  const left = readPayable(page) - (readNumber(yuan) ?? 0)
  // What several goods come to can't be changed as one.
  return isOfWhole && linesOf(page).length === 1 && left > 0 ? `一共退${left}块` : undefined
}
