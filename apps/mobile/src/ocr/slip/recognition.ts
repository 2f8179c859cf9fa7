/** Has a photographed slip recognised: by the server, or where that can't, by the device itself. */

import type { OcrTableData } from '@corvane/shared/recognition'

export type OcrEngine = 'cloud' | 'device'
type RecognitionFault = 'NETWORK_FAILURE' | 'PARSE_FAILURE' | 'UNKNOWN'

/** The message is shown to the user. */
export class OcrRecognitionError extends Error {
  constructor(
    message: string,
    readonly code: RecognitionFault,
    /** Another engine may still read the photo. */
    readonly recoverable: boolean,
  ) {
    super(message)
  }
}

export type RecognizeTable = (photo: string) => Promise<OcrTableData>

export interface RecognizedSlip {
  readonly table: OcrTableData
  readonly source: OcrEngine
  /** What the user has to know of it. */
  readonly notice: string | undefined
}

/** Right tables are read with 0.98 and more, faulty ones with 0.92 and less. */
export const OCR_LOW_CONFIDENCE_THRESHOLD = 0.95

export async function recognizePurchaseTableWithRecovery(
  photo: string,
  engines: Readonly<Record<OcrEngine, RecognizeTable>>,
): Promise<RecognizedSlip> {
  try {
    const table = await engines.cloud(photo)
    return { table, source: 'cloud', notice: describeConfidence(table) }
  } catch (error) {
    if (!(error instanceof OcrRecognitionError) || !error.recoverable) throw error
    const table = await engines.device(photo).catch((failure) => {
      // What the server said tells more than that this device can't read at all.
      throw failure instanceof OcrRecognitionError ? failure : error
    })
    const notice = describeConfidence(table) ?? buildRecoverableCloudFallbackMessage(error)
    return { table, source: 'device', notice }
  }
}

export function buildRecoverableCloudFallbackMessage({
  code,
  message,
}: Pick<OcrRecognitionError, 'code' | 'message'>): string {
  if (code === 'NETWORK_FAILURE') return '云端AI识别网络异常'
  if (/未识别到表格|未找到表格|没有页面数据/.test(message)) {
    return '云端未识别到表格，请核对拍摄内容'
  }
  return code === 'PARSE_FAILURE' ? '云端AI识别异常，请核对识别结果' : '云端AI识别暂时不可用'
}

function describeConfidence({ metadata: { confidence } }: OcrTableData): string | undefined {
  if (confidence >= OCR_LOW_CONFIDENCE_THRESHOLD) return undefined
  return `识别置信度偏低 (${confidence.toFixed(2)})，请逐项人工确认`
}
