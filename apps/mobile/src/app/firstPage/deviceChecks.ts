/*
 * Tries out three kinds of storage by writing a random text, reading it back and removing it, and
 * turns each outcome into a word for the user. The checks run side by side, and a failure in one
 * becomes its own result instead of spoiling the others.
 */
import { files } from '../../platform/files'
import { keyValue } from '../../platform/keyValue'
import { randomId } from '../../platform/randomId'
import { secureStorage } from '../../platform/secureStorage'

export type CheckResult = '正常' | '此处不可用' | '出错'

interface DeviceCheck {
  /**
   * Shown to the user and used as the row's key in the list, so it must be unique.
   */
  readonly name: string
  /** Keeps a text under its own name, reads it again and answers whether it came back; null where there is no such place. */
  readonly keepsText: (text: string) => Promise<boolean | null>
}

const CHECKS: readonly DeviceCheck[] = [
  {
    name: '设置存储',
    // The text serves as both key and value; being random, it keeps clear of real settings.
    keepsText: async (text) => {
      await keyValue.set(text, text)
      const kept = await keyValue.get(text)
      await keyValue.remove(text)
      return kept === text
    },
  },
  {
    name: '登录信息加密存储',
    keepsText: async (text) => {
      // A refused write means there is no such storage here, which is reported apart from an
      // error.
      if (!(await secureStorage.set(text, text))) return null
      const kept = await secureStorage.get(text)
      await secureStorage.remove(text)
      return kept === text
    },
  },
  {
    name: '图片和文件',
    keepsText: async (text) => {
      const address = await files.writeText(`${text}.txt`, text)
      const kept = await files.readText(address)
      await files.remove(`${text}.txt`)
      return kept === text
    },
  },
]

/**
 * Results keep the order of `CHECKS`, whichever check ends first.
 */
export function checkDevice(): Promise<readonly (readonly [name: string, result: CheckResult])[]> {
  return Promise.all(
    CHECKS.map(
      async ({ name, keepsText }) => [name, await resultOf(keepsText(randomId()))] as const,
    ),
  )
}

async function resultOf(isKept: Promise<boolean | null>): Promise<CheckResult> {
  try {
    const kept = await isKept
    if (kept === null) return '此处不可用'
    return kept ? '正常' : '出错'
  } catch (error) {
    console.warn('A device check failed', error)
    return '出错'
  }
}
