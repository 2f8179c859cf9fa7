/** How every answer of the server is wrapped, and what its refusals are called. */

import { z } from 'zod'

export const ERROR_CODES = {
  AUTH_INVALID_CREDENTIALS: 'AUTH_INVALID_CREDENTIALS',
  AUTH_EXPIRED: 'AUTH_EXPIRED',
  AUTH_REQUIRED: 'AUTH_REQUIRED',
  AUTH_UNAUTHORIZED: 'AUTH_UNAUTHORIZED',
  AUTH_USER_NOT_FOUND: 'AUTH_USER_NOT_FOUND',
  AUTH_USER_LOCKED: 'AUTH_USER_LOCKED',
  AUTH_USER_DISABLED: 'AUTH_USER_DISABLED',
  AUTH_USER_DELETED: 'AUTH_USER_DELETED',
  VALIDATION_ERROR: 'VALIDATION_ERROR',
  INVALID_PARAMETER: 'INVALID_PARAMETER',
  REQUIRED_FIELD_MISSING: 'REQUIRED_FIELD_MISSING',
  INSUFFICIENT_STOCK: 'INSUFFICIENT_STOCK',
  CONCURRENT_MODIFICATION: 'CONCURRENT_MODIFICATION',
  NOT_FOUND: 'NOT_FOUND',
  ALREADY_EXISTS: 'ALREADY_EXISTS',
  INVALID_STATUS_TRANSITION: 'INVALID_STATUS_TRANSITION',
  SYNC_CONFLICT: 'SYNC_CONFLICT',
  SYNC_SCHEMA_MISMATCH: 'SYNC_SCHEMA_MISMATCH',
  SYNC_FAILED: 'SYNC_FAILED',
  CLIENT_VERSION_TOO_OLD: 'CLIENT_VERSION_TOO_OLD',
  SCREEN_AGENT_PROTOCOL_OUTDATED: 'SCREEN_AGENT_PROTOCOL_OUTDATED',
  INTERNAL_ERROR: 'INTERNAL_ERROR',
  NETWORK_ERROR: 'NETWORK_ERROR',
  DATABASE_ERROR: 'DATABASE_ERROR',
  SERVICE_UNAVAILABLE: 'SERVICE_UNAVAILABLE',
  INVITATION_NOT_FOUND: 'INVITATION_NOT_FOUND',
  INVITATION_PHONE_MISMATCH: 'INVITATION_PHONE_MISMATCH',
  INVITATION_TARGET_TENANT_NOT_EMPTY: 'INVITATION_TARGET_TENANT_NOT_EMPTY',
  INVITATION_UPSERT_SELF: 'INVITATION_UPSERT_SELF',
} as const

export type ErrorCode = keyof typeof ERROR_CODES

export const ERROR_MESSAGES: Readonly<Record<ErrorCode, string>> = {
  AUTH_INVALID_CREDENTIALS: '用户名或密码错误',
  AUTH_EXPIRED: '登录已过期，请重新登录',
  AUTH_REQUIRED: '需要登录后操作',
  AUTH_UNAUTHORIZED: '没有权限执行此操作',
  AUTH_USER_NOT_FOUND: '用户不存在',
  AUTH_USER_LOCKED: '账号已被锁定',
  AUTH_USER_DISABLED: '该账号已被禁用，请联系管理员',
  AUTH_USER_DELETED: '账号不存在',
  VALIDATION_ERROR: '输入数据验证失败',
  INVALID_PARAMETER: '参数无效',
  REQUIRED_FIELD_MISSING: '必填字段缺失',
  INSUFFICIENT_STOCK: '库存不足',
  CONCURRENT_MODIFICATION: '数据已被他人修改，请刷新后重试',
  NOT_FOUND: '数据不存在',
  ALREADY_EXISTS: '数据已存在',
  INVALID_STATUS_TRANSITION: '无效的状态变更',
  SYNC_CONFLICT: '同步冲突',
  SYNC_SCHEMA_MISMATCH: '客户端版本过低，请升级',
  SYNC_FAILED: '数据同步失败',
  CLIENT_VERSION_TOO_OLD: '当前客户端版本过低，请升级后继续使用',
  SCREEN_AGENT_PROTOCOL_OUTDATED: '语音能力已更新，请重启完成热更新',
  INTERNAL_ERROR: '系统内部错误',
  NETWORK_ERROR: '网络连接失败',
  DATABASE_ERROR: '数据库操作失败',
  SERVICE_UNAVAILABLE: '服务暂时不可用',
  INVITATION_NOT_FOUND: '邀请不存在或已被撤回',
  INVITATION_PHONE_MISMATCH: '邀请手机号与当前账号不一致',
  INVITATION_TARGET_TENANT_NOT_EMPTY: '您当前工作空间尚有其他成员，请先处理后再接受邀请',
  INVITATION_UPSERT_SELF: '不能邀请自己加入本企业',
}

export const createApiSuccessSchema = <Data extends z.ZodType>(dataSchema: Data) =>
  z.object({ success: z.literal(true), data: dataSchema })

export const apiErrorSchema = z.object({
  success: z.literal(false),
  message: z.string().min(1),
  code: z.enum(ERROR_CODES).optional(),
})

/** Reads a whole answer and gives what it carries; an answer of another shape is thrown back. */
export const payloadParser =
  <Payload>(response: z.ZodType<{ data: Payload }>) =>
  (body: unknown): Payload =>
    response.parse(body).data
