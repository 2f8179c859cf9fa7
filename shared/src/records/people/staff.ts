/** Staff, their roles and shops, and the invitations that bring them in. */

import { z } from 'zod'
import { createApiSuccessSchema, payloadParser } from '../envelope'
import { ALL_PERMISSIONS, needsPurchasePrice, PURCHASE_PRICE_VIEW_PERMISSION } from './permissions'
import { phoneSchema } from './phoneNumber'

const id = z.guid()
const filled = z.string().min(1)
const permissionKeys = z.array(z.string())

export const systemStaffRoleDtoSchema = z.object({
  id,
  name: filled,
  permissions: permissionKeys.default([]),
})
export const systemStaffShopDtoSchema = z.object({
  id,
  name: filled,
  role: systemStaffRoleDtoSchema,
  isDefault: z.boolean(),
})
export const systemStaffDtoSchema = z.object({
  id,
  name: filled,
  phone: z.string().optional(),
  status: z.string(),
  shops: z.array(systemStaffShopDtoSchema),
})

export const addStaffResultSchema = z.discriminatedUnion('kind', [
  z.looseObject({
    kind: z.literal('created'),
    /** The phone already belonged to a user. */
    isExistingUser: z.boolean(),
    user: z.looseObject({ id }),
    userShops: z.array(
      z.looseObject({
        id,
        tenantId: id,
        userId: id,
        shopId: id,
        roleId: id,
        isDefault: z.boolean().optional(),
      }),
    ),
  }),
  z.looseObject({ kind: z.literal('invited'), invitationId: id, inviteePhone: z.string() }),
])

export const systemRoleDtoSchema = z.object({
  id,
  tenantId: id,
  code: z.string().nullable().optional(),
  name: filled,
  description: z.string().nullable().optional(),
  permissions: permissionKeys,
  isSystem: z.boolean(),
  isDeleted: z.boolean(),
})

const systemShopDtoSchema = z.object({ id, name: filled })

export const permissionTreeNodeSchema = z.object({
  label: filled,
  permissions: z.record(z.string(), z.string()).optional(),
  get children() {
    return z.record(z.string(), permissionTreeNodeSchema).optional()
  },
})
export const permissionTreeDtoSchema = z.record(z.string(), permissionTreeNodeSchema)

export const invitationShopRoleDtoSchema = z.object({
  shopId: id,
  shopName: filled,
  roleId: id,
  roleName: filled,
  isDefault: z.boolean(),
})
export const invitationDtoSchema = z.object({
  id,
  tenantId: id,
  tenantName: filled,
  inviterName: filled,
  inviteePhone: z.string(),
  shopRoles: z.array(invitationShopRoleDtoSchema).min(1),
  createdAt: z.string(),
})

export type SystemStaff = z.infer<typeof systemStaffDtoSchema>
export type AddStaffResult = z.infer<typeof addStaffResultSchema>
export type SystemRole = z.infer<typeof systemRoleDtoSchema>
export type SystemShop = z.infer<typeof systemShopDtoSchema>
export type Invitation = z.infer<typeof invitationDtoSchema>

const staffName = z.string().min(2, '姓名至少需要2个字符').max(50, '姓名最多50个字符')

export const addStaffSchema = z.object({
  phone: phoneSchema,
  name: staffName,
  shopRoles: z
    .array(
      z.object({
        shopId: z.guid('无效的门店ID'),
        roleId: z.guid('无效的角色ID'),
        isDefault: z.boolean(),
      }),
    )
    .min(1, '请至少分配一个门店角色'),
})
export const addStaffFormSchema = addStaffSchema.pick({ phone: true, name: true })
export const updateStaffSchema = z.object({
  name: staffName.optional(),
  status: z.enum(['active', 'disabled']).optional(),
})
export const updateStaffShopRolesSchema = z.object({
  shopRoles: z
    .array(
      z.object({
        shopId: z.guid('shopId 必须是有效的 UUID'),
        roleId: z.guid('roleId 必须是有效的 UUID'),
        isDefault: z.boolean().optional(),
      }),
    )
    .min(1, '至少保留一个门店角色；移除员工请使用删除员工'),
})

export const ROLE_LIMITS = { name: 50, description: 200 } as const

export const roleInputSchema = z.object({
  name: z
    .string()
    .trim()
    .min(1, '请填写角色名称')
    .max(ROLE_LIMITS.name, `角色名称最多${ROLE_LIMITS.name}个字符`),
  description: z
    .string()
    .trim()
    .max(ROLE_LIMITS.description, `角色说明最多${ROLE_LIMITS.description}个字符`)
    .default(''),
  permissions: z
    .array(z.enum(ALL_PERMISSIONS))
    .transform((keys) => [...new Set(keys)])
    .refine(
      (keys) => !keys.some(needsPurchasePrice) || keys.includes(PURCHASE_PRICE_VIEW_PERMISSION),
      '进货权限需要同时开通「敏感数据 / 价格权限 / 进货价」',
    ),
})

const shopNameSchema = z.string().min(1, 'name 不能为空').max(200)

export const createShopSchema = z.object({
  name: shopNameSchema,
  isDefault: z.boolean().optional(),
})
export const updateShopSchema = z.object({ name: shopNameSchema })

export const systemStaffListResponseSchema = createApiSuccessSchema(z.array(systemStaffDtoSchema))
export const addStaffResponseSchema = createApiSuccessSchema(addStaffResultSchema)
export const systemRoleResponseSchema = createApiSuccessSchema(systemRoleDtoSchema)
export const systemRoleListResponseSchema = createApiSuccessSchema(z.array(systemRoleDtoSchema))
export const permissionTreeResponseSchema = createApiSuccessSchema(permissionTreeDtoSchema)
export const listMyInvitationsResponseSchema = createApiSuccessSchema(
  z.object({ invitations: z.array(invitationDtoSchema) }),
)
export const listTenantInvitationsResponseSchema = listMyInvitationsResponseSchema
export const acceptInvitationResponseSchema = createApiSuccessSchema(
  z.object({ accepted: z.literal(true) }),
)
export const declineInvitationResponseSchema = createApiSuccessSchema(
  z.object({ declined: z.literal(true) }),
)

export const parseSystemStaffList = payloadParser(systemStaffListResponseSchema)
export const parseAddStaffResult = payloadParser(addStaffResponseSchema)
export const parseSystemRole = payloadParser(systemRoleResponseSchema)
export const parseSystemRoleList = payloadParser(systemRoleListResponseSchema)
export const parseSystemShop = payloadParser(createApiSuccessSchema(systemShopDtoSchema))
export const parseSystemShopList = payloadParser(
  createApiSuccessSchema(z.array(systemShopDtoSchema)),
)
export const parsePermissionTree = payloadParser(permissionTreeResponseSchema)
export const parseListMyInvitationsResponse = (body: unknown) =>
  listMyInvitationsResponseSchema.parse(body)
export const parseListTenantInvitationsResponse = (body: unknown) =>
  listTenantInvitationsResponseSchema.parse(body)
export const parseAcceptInvitationResponse = (body: unknown) =>
  acceptInvitationResponseSchema.parse(body)
export const parseDeclineInvitationResponse = (body: unknown) =>
  declineInvitationResponseSchema.parse(body)
