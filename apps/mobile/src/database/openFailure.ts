import { isStorageFull, StorageUnavailableError } from '../platform/sqlite/connection'
import { DatabaseVersionError } from './objectLayer/setUp'

export interface OpenFailure {
  readonly title: string
  readonly advice: string
}

const UNAVAILABLE: Record<StorageUnavailableError['refusal'], OpenFailure> = {
  in_use: {
    title: '另一个标签页正在使用数据',
    advice: '同一浏览器只能在一个标签页中营业。请回到原来的标签页，或关闭它后重试。',
  },
  no_storage: {
    title: '此浏览器无法保存数据',
    advice: '请退出无痕模式，或换用新版 Chrome、Edge、Safari。',
  },
  insecure_page: {
    title: '此网址无法保存数据',
    advice: '浏览器只允许 https 网址或本机网址保存数据，请换用其中一种打开。',
  },
}

const WRONG_VERSION: Record<DatabaseVersionError['refusal'], OpenFailure> = {
  newer: {
    title: '数据来自更新的版本',
    advice: '请把应用更新到最新版本后再打开。数据完好，没有改动。',
  },
  no_migration: {
    title: '无法升级本机数据',
    advice: '此版本不能读取旧数据。数据完好，没有改动，请联系客服。',
  },
}

const FULL_DISK: OpenFailure = {
  title: '存储空间不足',
  advice: '请删除一些不用的文件或应用，腾出空间后重试。数据完好，没有改动。',
}

/** Only then may the user give the file up: whatever else keeps it from opening, the sales in it are whole. */
export const DAMAGED_FILE: OpenFailure = {
  title: '本机数据已损坏',
  advice: '请重启应用再试。若仍打不开，请先联系客服：清空后，还没有上传的单据会永久丢失。',
}

/** SQLite's own words. */
const DAMAGE = /malformed|file is not a database/

/** Says to a shopkeeper why the database doesn't open, and what to do. */
export function describeOpenFailure(error: unknown): OpenFailure {
  if (error instanceof StorageUnavailableError) return UNAVAILABLE[error.refusal]
  if (error instanceof DatabaseVersionError) return WRONG_VERSION[error.refusal]
  if (isStorageFull(error)) return FULL_DISK
  if (error instanceof Error && DAMAGE.test(error.message)) return DAMAGED_FILE
  return { title: '无法打开本机数据', advice: '请重试。若仍打不开，请重启应用。' }
}
