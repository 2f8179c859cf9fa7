/*
 * Feeds sample values to the schemas that guard forms, server answers and queries, and fixes what
 * comes out. For refused forms a helper turns the issues into lines of path and message, so the
 * wording itself is compared. Other cases look at the parsed result, where defaults, trimming and
 * number conversion show, or only at whether a value passes. The samples are plain objects, and a
 * refused one is often a valid one with a single field changed.
 */
import { describe, expect, it } from 'vitest'
import type { z } from 'zod'
import { customerStatementMetaSchema } from './customer/statement'
import { createDocumentTicketBodySchema } from './customer/tickets'
import { apiErrorSchema, createApiSuccessSchema } from './envelope'
import { paginationSchema, remarkSchema, statusSchema } from './fields'
import { newArrivalsCreatePostSchema, newArrivalsFeedQuerySchema } from './media/newArrivals'
import {
  authSessionStatusDataSchema,
  loginSchema,
  parseAuthLoginResponseData,
  passwordStrengthSchema,
  registerSchema,
  setInitialPasswordSchema,
  smsLoginSchema,
} from './people/auth'
import { addStaffSchema, permissionTreeDtoSchema, updateStaffShopRolesSchema } from './people/staff'
import { systemPrintSettingsDtoSchema } from './settings/tenantSettings'

const phone = '13812345678'
const id = '00000000-0000-0000-0000-000000000001'

/**
 * safeParse reports instead of throwing, and a value that passes has no error and gives an empty
 * list. An issue on the whole value has an empty path, so its message stands alone, as for the
 * password abc.
 */
function refusals(schema: z.ZodType, value: unknown): string[] {
  const issues = schema.safeParse(value).error?.issues ?? []
  return issues.map((issue) => [...issue.path, issue.message].join(': '))
}

describe('what a user reads when a form is refused', () => {
  it.each<[string, z.ZodType, unknown, string[]]>([
    [
      'an empty sign-in',
      loginSchema,
      { username: '', password: '' },
      ['username: 用户名或邮箱不能为空', 'password: 密码不能为空'],
    ],
    ['a short code', smsLoginSchema, { phone, code: '123' }, ['code: 验证码为4位']],
    [
      'a wrong phone',
      smsLoginSchema,
      { phone: '12345678901', code: '1234' },
      ['phone: 手机号格式不正确'],
    ],
    [
      'inviting oneself',
      registerSchema,
      { phone, code: '1234', inviterPhone: phone },
      ['inviterPhone: 邀请人手机号不能与注册手机号相同'],
    ],
    ['a weak password', passwordStrengthSchema, 'abc', ['密码至少8个字符', '密码需包含数字']],
    [
      'two passwords',
      setInitialPasswordSchema,
      { password: 'abcdefg1', confirmPassword: 'abcdefg2' },
      ['confirmPassword: 两次输入的密码不一致'],
    ],
    [
      'staff without a shop',
      addStaffSchema,
      { phone, name: '李', shopRoles: [] },
      ['name: 姓名至少需要2个字符', 'shopRoles: 请至少分配一个门店角色'],
    ],
    [
      'the last shop taken away',
      updateStaffShopRolesSchema,
      { shopRoles: [] },
      ['shopRoles: 至少保留一个门店角色；移除员工请使用删除员工'],
    ],
    [
      'a post without title and picture',
      newArrivalsCreatePostSchema,
      { title: ' ', mediaAssetIds: [] },
      ['title: 标题不能为空', 'mediaAssetIds: 最少需要上传1张图片'],
    ],
    [
      'a long footer',
      systemPrintSettingsDtoSchema,
      { salesReceiptFooterContact: '长'.repeat(501) },
      ['salesReceiptFooterContact: 销售单底部信息最多 500 个字符'],
    ],
    ['a long remark', remarkSchema, '长'.repeat(501), ['备注长度不能超过500']],
  ])('%s', (_, schema, value, expected) => {
    // The whole list is compared in order, so an additional or missing message fails too: abc must
    // bring exactly two, for its length and its lack of a digit.
    expect(refusals(schema, value)).toEqual(expected)
  })
})

describe('an answer of the server', () => {
  it('is read only in its own envelope', () => {
    const user = {
      id,
      username: 'li',
      name: '李',
      isSuperAdmin: false,
      tenantId: id,
      shopId: id,
      shops: [],
    }
    const data = { token: 'secret', needsPasswordSetup: false, user }
    // The field beside data does not matter, and what comes back is the data without its envelope.
    expect(parseAuthLoginResponseData({ success: true, data, extra: 1 })).toEqual(data)
    expect(() => parseAuthLoginResponseData({ success: false, data })).toThrow()
    const elsewhere = { ...data, user: { ...user, shopId: 'first' } }
    expect(() => parseAuthLoginResponseData({ success: true, data: elsewhere })).toThrow()
    // unwrap gives the schema inside the outer wrapper; with it, success without data must be
    // refused.
    expect(createApiSuccessSchema(statusSchema.unwrap()).safeParse({ success: true }).success).toBe(
      false,
    )
  })

  it('carries a code only from the table', () => {
    const refusal = { success: false, message: '数据不存在' }
    expect(apiErrorSchema.safeParse({ ...refusal, code: 'NOT_FOUND' }).success).toBe(true)
    expect(
      apiErrorSchema.safeParse({ ...refusal, code: 'CUSTOMER_ORDER_NOT_CLAIMED' }).success,
    ).toBe(false)
    expect(apiErrorSchema.safeParse({ ...refusal, message: '' }).success).toBe(false)
  })

  it('fills in what an older server leaves out', () => {
    // One flag is given and the pending count is missing, so the parse has to supply the count and
    // the three other flags.
    const status = {
      session: { state: 'active' },
      tenantFeatureFlags: { aiAssistantEnabled: true },
    }
    expect(authSessionStatusDataSchema.parse(status)).toEqual({
      session: { state: 'active' },
      pendingInvitationsCount: 0,
      tenantFeatureFlags: {
        aiAssistantEnabled: true,
        voiceInputEnabled: true,
        newArrivalsHomeEnabled: false,
        voiceCloudAsrEnabled: false,
      },
    })
  })
})

describe('queries', () => {
  it('read numbers from their text and keep their bounds', () => {
    // Query values arrive as text: '20' becomes the number 20, and the absent offset becomes 0.
    expect(paginationSchema.parse({ limit: '20' })).toEqual({ limit: 20, offset: 0 })
    expect(newArrivalsFeedQuerySchema.parse({ daysAgo: '7' })).toEqual({ limit: 20, daysAgo: 7 })
    for (const limit of ['0', '101', 'abc']) {
      expect(newArrivalsFeedQuerySchema.safeParse({ limit }).success).toBe(false)
    }
  })
})

it('an empty description is none, an empty address is an empty one', () => {
  const post = { title: ' 新款 ', description: ' ', shopAddress: ' ', mediaAssetIds: [id] }
  // toEqual treats a key holding undefined like an absent one, so this accepts a description left
  // out as well.
  expect(newArrivalsCreatePostSchema.parse(post)).toEqual({
    title: '新款',
    description: undefined,
    shopAddress: '',
    mediaAssetIds: [id],
  })
})

it('a statement does not end before it begins', () => {
  const meta = {
    customerName: '王',
    shopName: '一店',
    periodStart: '2024-05-31',
    periodEnd: '2024-05-01',
    generatedAt: '2024-06-01T08:00:00+08:00',
  }
  expect(refusals(customerStatementMetaSchema, meta)).toEqual([
    'periodEnd: period end must be >= period start',
  ])
  // A period of a single day is allowed: an end equal to the beginning brings no message.
  expect(refusals(customerStatementMetaSchema, { ...meta, periodEnd: '2024-05-31' })).toEqual([])
  // toContain lets other issues stand beside the one about the format.
  expect(refusals(customerStatementMetaSchema, { ...meta, periodEnd: '2024/06/01' })).toContain(
    'periodEnd: 日期必须为 YYYY-MM-DD',
  )
})

it('only sales orders get a ticket', () => {
  const ticket = { table: 'receipts', billNo: 'RCT-1' }
  // Both bodies share the same billNo, so the table alone decides.
  expect(createDocumentTicketBodySchema.safeParse(ticket).success).toBe(false)
  expect(
    createDocumentTicketBodySchema.safeParse({ ...ticket, table: 'sales_orders' }).success,
  ).toBe(true)
})

it('a permission tree nests as deep as it likes', () => {
  const tree = {
    goods: {
      label: '商品',
      children: { product: { label: '商品', permissions: { view: '查看' } } },
    },
  }
  // Equality shows that nothing is stripped at the inner levels; goods has no permissions and
  // product no children, so a node may lack either.
  expect(permissionTreeDtoSchema.parse(tree)).toEqual(tree)
  expect(permissionTreeDtoSchema.safeParse({ goods: { label: '' } }).success).toBe(false)
})
