/** A slip may have several pages: they are read one after another, and are one table. */

import { hasNextPage, joinSlipPages, type OcrTableData } from '@corvane/shared/recognition'
import { OcrRecognitionError, type RecognizedSlip } from './recognition'

export const MOST_PAGES = 9

interface PageReader {
  readonly recognize: (photo: string) => Promise<RecognizedSlip>
  /** Undefined while nothing is being read. */
  readonly tellProgress: (progress: string | undefined) => void
  /** The picture of another page; none when there is no other. */
  readonly askForNext: () => Promise<readonly string[]>
}

interface ReadPages {
  readonly table: OcrTableData
  /** What the user has to know of the pages. */
  readonly notices: readonly string[]
}

/** Fails with what is wrong with the first page when none can be read. */
export async function readPages(
  chosen: readonly string[],
  { recognize, tellProgress, askForNext }: PageReader,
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
      tables.push(table)
      if (notice) notices.add(notice)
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
