import { LogCollector } from '../../log/logCollector'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { files } from '../../platform/files'
import { shareFile } from '../../platform/shareFile'

const logger = createLogger('shareAppLogs')

/** For support. The log holds no tokens, passwords or codes. Never fails: the user is told how it went. */
export async function shareAppLogs(): Promise<void> {
  try {
    const { text, entryCount } = await LogCollector.exportAsText()
    const name = `corvane-logs-${new Date().toISOString().replace(/[:.]/g, '-')}.txt`
    await shareFile({
      address: await files.writeText(name, text),
      name,
      type: 'text/plain',
      title: '澄序运行日志',
      message: `运行日志 ${entryCount} 条`,
    })
    const size = Math.max(1, Math.round(text.length / 1024))
    const message = `共 ${entryCount} 条日志（约 ${size} KB），请选择应用发送 .txt 文件。`
    void showAlert({ title: '已打开分享', message })
  } catch (error) {
    logger.error('The run log could not be shared', error)
    void showAlert({ title: '导出失败', message: '分享日志文件时出错，请重试' })
  }
}
