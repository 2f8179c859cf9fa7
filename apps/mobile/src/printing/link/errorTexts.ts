import { errorText } from './failures'

/** For the log: what a printer's error means to whoever reads it. */
export function translatePrinterError(error: unknown): string {
  const message = errorText(error)
  const found = MEANINGS.find(([words]) => words.test(message))
  return found ? found[1] : `打印机错误: ${message}`
}

const MEANINGS: readonly (readonly [words: RegExp, meaning: string])[] = [
  [/ECONNREFUSED/u, '打印机拒绝连接，请检查 IP/端口及打印机电源'],
  [/ETIMEDOUT/u, '连接超时，请检查打印机是否开机并与手机处于同一 WiFi'],
  [/EHOSTUNREACH|ENETUNREACH/u, '无法到达打印机，请检查网络（是否同一局域网）'],
  [/EHOSTDOWN/u, '打印机已关机或不在线'],
  [/ECONNRESET/u, '打印机断开了连接，请重试'],
  [/[Tt]imeout|超时/u, '连接超时，请检查打印机是否开机并在范围内'],
  [/[Nn]ot found/u, '未找到打印机，请确保打印机已开机'],
  [/[Pp]ermission/u, '缺少蓝牙权限，请在设置中授予'],
  [/[Ww]rite/u, '发送数据失败，请检查打印机连接'],
  [/[Dd]isconnect/u, '打印机已断开连接'],
  [/characteristic/u, '打印机不支持写入，请检查配置'],
  [/[Cc]onnect/u, '连接失败，请检查打印机状态'],
]
