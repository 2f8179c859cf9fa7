/** Signing in, registering and staying signed in. */

import { z } from 'zod'
import { createApiSuccessSchema, payloadParser } from '../envelope'
import { tenantFeatureFlagsSchema } from '../settings/featureFlags'
import { optionalPhoneSchema, phoneSchema } from './phoneNumber'

export const APP_ENVS = ['development', 'production'] as const
export type AppEnv = (typeof APP_ENVS)[number]

export function normalizeAppEnv(text: string): AppEnv {
  return text === 'production' ? 'production' : 'development'
}

export const USER_STATUS = {
  ACTIVE: 'active',
  /** Signed up by SMS and has no password yet. */
  PENDING_PASSWORD: 'pending_password',
  DISABLED: 'disabled',
} as const

const id = z.guid()
const name = z.string().min(1)

export const authRoleDtoSchema = z.object({
  id,
  name,
  permissions: z.array(z.string()),
})

export const authShopDtoSchema = z.object({
  id,
  name,
  tenantId: id,
  isDefault: z.boolean(),
  role: authRoleDtoSchema,
})

export const authUserDtoSchema = z.object({
  id,
  username: name,
  name,
  phone: z.string().optional(),
  isSuperAdmin: z.boolean(),
  tenantId: id,
  shopId: id,
  shops: z.array(authShopDtoSchema),
})

export type AuthUser = z.infer<typeof authUserDtoSchema>

export const authLoginResponseDataSchema = z.object({
  token: z.string().min(1),
  needsPasswordSetup: z.boolean(),
  user: authUserDtoSchema,
})
export const authRegisterResponseDataSchema = authLoginResponseDataSchema
export const authProfileResponseDataSchema = z.object({ user: authUserDtoSchema })
export const authSessionStatusDataSchema = z.object({
  session: z.object({ state: z.literal('active') }),
  userLastModified: z.string().optional(),
  permissionsRevision: z.string().optional(),
  pendingInvitationsCount: z.number().int().min(0).default(0),
  tenantFeatureFlags: tenantFeatureFlagsSchema.optional(),
})

export const authLoginResponseSchema = createApiSuccessSchema(authLoginResponseDataSchema)
export const authRegisterResponseSchema = createApiSuccessSchema(authRegisterResponseDataSchema)
export const authProfileResponseSchema = createApiSuccessSchema(authProfileResponseDataSchema)
export const authSessionStatusResponseSchema = createApiSuccessSchema(authSessionStatusDataSchema)

export const parseAuthLoginResponseData = payloadParser(authLoginResponseSchema)
export const parseAuthRegisterResponseData = payloadParser(authRegisterResponseSchema)
export const parseAuthProfileResponseData = payloadParser(authProfileResponseSchema)
export const parseAuthSessionStatusResponse = (body: unknown) =>
  authSessionStatusResponseSchema.parse(body)

export const safeParseAuthLoginResponseData = (body: unknown) =>
  authLoginResponseSchema.safeParse(body)
export const safeParseAuthRegisterResponseData = (body: unknown) =>
  authRegisterResponseSchema.safeParse(body)
export const safeParseAuthProfileResponseData = (body: unknown) =>
  authProfileResponseSchema.safeParse(body)
export const safeParseAuthSessionStatusResponse = (body: unknown) =>
  authSessionStatusResponseSchema.safeParse(body)

const device = {
  deviceId: z.string().optional(),
  deviceType: z.enum(['mobile', 'web']).optional(),
}
const smsCode = z.string().length(4, '验证码为4位')

export const loginSchema = z.object({
  username: z.string().min(1, '用户名或邮箱不能为空'),
  password: z.string().min(1, '密码不能为空'),
  ...device,
})

export const sendSmsCodeSchema = z.object({
  phone: phoneSchema,
  purpose: z.enum(['login', 'register']).optional(),
})

export const smsLoginSchema = z.strictObject({ phone: phoneSchema, code: smsCode, ...device })

export const registerSchema = z
  .object({
    phone: phoneSchema,
    code: smsCode,
    inviterPhone: optionalPhoneSchema,
    ...device,
  })
  .refine((request) => request.inviterPhone !== request.phone, {
    message: '邀请人手机号不能与注册手机号相同',
    path: ['inviterPhone'],
  })

export const passwordStrengthSchema = z
  .string()
  .min(8, '密码至少8个字符')
  .regex(/[A-Za-z]/, '密码需包含字母')
  .regex(/[0-9]/, '密码需包含数字')

export const resetPasswordSchema = z.object({
  phone: phoneSchema,
  code: z.string().min(4, '验证码至少4位'),
  newPassword: passwordStrengthSchema,
  ...device,
})

export const setInitialPasswordSchema = z
  .object({ password: passwordStrengthSchema, confirmPassword: passwordStrengthSchema })
  .refine((form) => form.confirmPassword === form.password, {
    message: '两次输入的密码不一致',
    path: ['confirmPassword'],
  })
