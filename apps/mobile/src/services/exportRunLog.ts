import { LogCollector } from '../log/logCollector'
import { shareText } from '../platform/shareText'
import { ErrorHandler } from './errors/errorHandler'

/** For support. The log holds no tokens, passwords or codes. */
export async function exportRunLog(): Promise<void> {
  try {
    const { text } = await LogCollector.exportAsText()
    await shareText('corvane-log.txt', text)
  } catch (error) {
    ErrorHandler.handleWithTitle(error, '日志导出失败')
  }
}
