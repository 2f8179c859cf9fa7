/** Why something was not saved, in the words of the shop, and what its user can do about it. */

import { inShopWords } from '../../settings/specAxisLabels'
import type { WithdrawalReason } from '../withdrawal'

export function explainReason({ code, field, standingBillNo }: WithdrawalReason): string {
  if (standingBillNo) return `其他设备已先作改动（${standingBillNo}），请核对后重新操作`
  const taken = code === 'E_SYNC_UNIQUE_VIOLATION' ? TAKEN_FIELDS[field ?? ''] : undefined
  return inShopWords(taken ?? REASONS[code])
}

const TAKEN_FIELDS: Readonly<Record<string, string>> = {
  phone: '手机号已被占用',
  memberNo: '会员号已被占用',
  name: '已有同名的资料',
  code: '款号已被占用',
  sku: '已有相同的颜色尺码',
}

const BAD_CONTENT = '内容有误，请检查后重新录入'
const CHANGED_ELSEWHERE = '其他设备已先作改动，请核对后重新操作'
const FINAL = '已入账的内容不能再改'
const SERVER_FAULT = '服务器未能处理，请重新录入'

const REASONS: Readonly<Record<WithdrawalReason['code'], string>> = {
  E_SYNC_PERMISSION_DENIED: '你没有相应权限，请联系店主',
  E_SYNC_SHOP_MISMATCH: '不属于当前门店，请切换门店后重新录入',
  E_SYNC_TENANT_MISMATCH: '属于其他商家',
  E_SYNC_UNIQUE_VIOLATION: '与已有资料重复',
  E_SYNC_FK_VIOLATION: '所用的资料已不存在，请重新录入',
  E_SYNC_REQUIRED_FIELD_MISSING: '内容不完整，请重新录入',
  E_SYNC_FIELD_TYPE_INVALID: BAD_CONTENT,
  E_SYNC_INVALID_UUID: BAD_CONTENT,
  E_SYNC_UNKNOWN_FIELD: BAD_CONTENT,
  E_SYNC_SEQUENCE_CONFLICT: CHANGED_ELSEWHERE,
  E_SYNC_CAUSALITY_CONFLICT: CHANGED_ELSEWHERE,
  stock_moved: '盘点期间库存有变动，请重新盘点',
  E_SYNC_OPENING_BALANCE_STALE: '期初已被其他设备修改，请重新修改',
  E_SYNC_OPENING_BALANCE_INVALID: '期初金额有误，请重新修改',
  E_SYNC_APPEND_ONLY_UPDATE: FINAL,
  E_SYNC_APPEND_ONLY_DELETE: FINAL,
  E_SYNC_DOCUMENT_HARD_DELETE: FINAL,
  E_SYNC_CONFLICT: SERVER_FAULT,
  E_SYNC_NETWORK_TIMEOUT: SERVER_FAULT,
  E_SYNC_SERVICE_UNAVAILABLE: SERVER_FAULT,
  E_SYNC_UNKNOWN_TABLE: SERVER_FAULT,
  E_SYNC_UNSUPPORTED_SCHEMA_TABLE: SERVER_FAULT,
  E_SYNC_INVALID_PULL_CURSOR: SERVER_FAULT,
  E_SYNC_INTERNAL_ERROR: SERVER_FAULT,
}
