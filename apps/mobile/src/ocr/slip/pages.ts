/** A slip may have several pages: they are read one after another, and are one table. */

import {
  hasNextPage,
  joinSlipPages,
  type OcrTableData,
  parsePurchaseOcrTable,
} from '@corvane/shared/recognition'
import { OcrRecognitionError, type RecognizedSlip } from './recognition'
import { describeSame, type GoodsLine } from './sameGoods'

export const MOST_PAGES = 9

interface PageReader {
  readonly recognize: (photo: string) => Promise<RecognizedSlip>
  /** Undefined while nothing is being read. */
  readonly tellProgress: (progress: string | undefined) => void
  /** The picture of another page; none when there is no other. */
  readonly askForNext: () => Promise<readonly string[]>
  /** Whether a page is to be bought, too, that shows the goods of an earlier one, as the message says. */
  readonly confirmSame: (message: string) => Promise<boolean>
}

interface ReadPages {
  readonly table: OcrTableData
  /** What the user has to know of the pages. */
  readonly notices: readonly string[]
}

/** Fails with what is wrong with the first page when none can be read. */
export async function readPages(
  chosen: readonly string[],
  { recognize, tellProgress, askForNext, confirmSame }: PageReader,
): Promise<ReadPages> {
  const photos = [...chosen]
  const tables: OcrTableData[] = []
  const notices = new Set<string>()
  let failure: unknown
  for (let page = 1; page <= photos.length; page++) {
    const photo = photos[page - 1] ?? ''
    tellProgress(photos.length === 1 ? '大约需要十秒' : `第 ${page} 张，共 ${photos.length} 张`)
    try {
      const { table, notice } = await recognize(photo)
      const same = tables.map((other) => describeSame(goodsOn(other), goodsOn(table))).find(Boolean)
      if (same) tellProgress(undefined)
      if (!same || (await confirmSame(`第 ${page} 张和前面一张${same}`))) {
        tables.push(table)
        if (notice) notices.add(notice)
      }
      // Whoever has chosen several pictures has chosen them all.
      if (chosen.length === 1 && page < MOST_PAGES && hasNextPage(table, tables.length)) {
        tellProgress(undefined)
        photos.push(...(await askForNext()))
      }
    } catch (error) {
      failure ??= error
      const reason = error instanceof OcrRecognitionError ? error.message : '识别失败'
      notices.add(`第 ${page} 张没有带入：${reason}`)
    }
  }
  const [first, ...others] = tables
  if (!first) throw failure
  return { table: joinSlipPages([first, ...others]), notices: [...notices] }
}

function goodsOn(table: OcrTableData): readonly GoodsLine[] {
  return parsePurchaseOcrTable(table).items.map(
    ({ productIdentifier, quantity, unitPrice = 0 }) => ({
      productBusinessId: productIdentifier,
      quantity,
      amount: quantity * unitPrice,
    }),
  )
}
