import { parseOptionalPositiveMoney } from '@corvane/shared/ledger'
import { isScannedCode, readTypedNumber } from '@corvane/shared/money'

/** Why a text can't be the amount of a payment. An empty one may still become one. */
export function amountFault(typed: string): string | undefined {
  if (parseOptionalPositiveMoney(typed) !== 'invalid') return undefined
  if (isScannedCode(typed)) return '这是条码，不是金额'
  return readTypedNumber(typed) === undefined ? '请输入正数金额' : '金额最多保留两位小数'
}
