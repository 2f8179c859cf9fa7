/** The code of a product, read from a photo of its hang tag instead of typed. */

import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { presentCancellableAlertChoice } from '../../ui/alerts/presentCancellableAlertChoice'

export interface HangtagPhotoRequest {
  /** What the camera is to be pointed at. */
  readonly hint: string
  /** They stand on the tag too, and are no code. */
  readonly knownNames: readonly string[]
}

export interface HangtagReader {
  readonly isReady: () => boolean
  /** The codes that a photo may show, the likeliest first; undefined when none was taken. */
  readonly readCodes: (request: HangtagPhotoRequest) => Promise<readonly string[] | undefined>
}

const log = createLogger('ProductCodeHangtagCapture')
let reader: HangtagReader | undefined

/** Called once at start by the feature that reads pictures; without it codes are typed. */
export function provideHangtagReader(provided: HangtagReader): void {
  reader = provided
}

export function canReadHangtags(): boolean {
  return reader !== undefined
}

/** Undefined when there is no code to take over; the user has been told why. */
export async function captureHangtagCode(): Promise<string | undefined> {
  if (!reader?.isReady()) {
    void showAlert({ title: '提示', message: 'OCR 引擎未就绪' })
    return undefined
  }
  const { globalColors, globalSizes } = useAttributeStore.getState()
  const knownNames = [...globalColors, ...globalSizes].map(({ name }) => name).filter(Boolean)
  try {
    const codes = await reader.readCodes({ hint: '对准吊牌款号', knownNames })
    if (!codes) return undefined
    if (codes.length > 1) return await chooseCode(codes)
    if (codes.length === 0) {
      void showAlert({ title: '未识别到款号', message: '请确保吊牌上有清晰的款号信息' })
    }
    return codes[0]
  } catch (error) {
    log.error('Product code hangtag OCR failed', error)
    void showAlert({ title: '识别失败', message: '吊牌识别失败，请重试' })
    return undefined
  }
}

function chooseCode(codes: readonly string[]): Promise<string | undefined> {
  const actions = codes.map((code) => ({ text: code, value: code }))
  return presentCancellableAlertChoice({ title: '选择款号', actions })
}
