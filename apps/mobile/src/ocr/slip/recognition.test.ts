/*
 * Checks which engine's table is taken, which notice goes with it, and whose error gets out when
 * none can read. The engines are small functions passed in, so neither a server nor a device
 * reader is needed.
 */
import type { OcrTableData } from '@corvane/shared/recognition'
import { expect, it, test } from 'vitest'
import { OcrRecognitionError, recognizePurchaseTableWithRecovery } from './recognition'

const tableOf = (confidence: number): OcrTableData => ({
  rows: 0,
  cols: 0,
  cells: [],
  metadata: { source: 'test', confidence },
})
/**
 * The function is async so that it rejects instead of throwing at once, as the recovery attaches
 * its catch to the promise the device returns.
 */
const failWith = (error: Error) => async () => {
  throw error
}

// Rows two and three share a code and differ by their words, so the message is looked at before
// the code. In the last row the device is unsure, at 0.5, and that notice takes the place of the
// one about the server.
test.each([
  ['没有网络', 'NETWORK_FAILURE', 1, '云端AI识别网络异常'],
  ['未识别到表格', 'PARSE_FAILURE', 1, '云端未识别到表格，请核对拍摄内容'],
  ['格式不对', 'PARSE_FAILURE', 1, '云端AI识别异常，请核对识别结果'],
  ['正在识别其他单据', 'UNKNOWN', 1, '云端AI识别暂时不可用'],
  ['正在识别其他单据', 'UNKNOWN', 0.5, '识别置信度偏低 (0.50)，请逐项人工确认'],
] as const)(
  'after %s (%s) the device reads, sure by %s: %s',
  async (words, code, confidence, notice) => {
    // Recoverable in all rows, or the device would never be asked.
    const cloud = failWith(new OcrRecognitionError(words, code, true))
    const device = async () => tableOf(confidence)
    const slip = await recognizePurchaseTableWithRecovery('photo', { cloud, device })
    expect(slip).toMatchObject({ source: 'device', notice })
  },
)

it('takes a table that is as sure as it must be, and asks the device only where that can help', async () => {
  const device = failWith(new Error('This device reads no text by itself'))
  // Exactly the threshold, which is still sure enough to go without a notice.
  const cloud = async () => tableOf(0.95)
  const slip = await recognizePurchaseTableWithRecovery('photo', { cloud, device })
  expect(slip).toMatchObject({ source: 'cloud', notice: undefined })
  // With true the device is asked and fails with a plain Error, so the server's refusal is thrown
  // all the same. With false it is thrown straight away. toBe demands the very same error object,
  // not a copy of it.
  for (const isRecoverable of [true, false]) {
    const refusal = new OcrRecognitionError('请重新登录', 'UNKNOWN', isRecoverable)
    const refused = { cloud: failWith(refusal), device }
    await expect(recognizePurchaseTableWithRecovery('photo', refused)).rejects.toBe(refusal)
  }
})
