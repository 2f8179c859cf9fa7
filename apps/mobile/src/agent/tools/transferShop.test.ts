/*
 * Checks how a spoken shop name is resolved against one fixed list of shops, read through fake
 * ports. The table runs a name in the role of source or target, some rows with a choice already
 * made, and compares a shortened result. The last test takes the permission away during the read,
 * which the table can't do because its ports always allow.
 */
import { expect, it } from 'vitest'
import { resolveTransferShop } from './transferShop'

const shop = (id: string, name: string, fields: object = {}) => ({
  id,
  name,
  tenantId: 't',
  status: 'active',
  isDeleted: false,
  ...fields,
})

/**
 * The two 东门店 differ only in spaces, so that name fits both and has to be asked.
 */
const SHOPS = [
  shop('own', '总店'),
  shop('east1', '东门店'),
  shop('east2', ' 东门 店'),
  shop('south', '南门店'),
  shop('closed', '西门店', { status: 'inactive' }),
  shop('gone', '北门店', { isDeleted: true }),
  shop('theirs', '河东店', { tenantId: 'other' }),
]

/**
 * A shop becomes its id, an open question the list of candidate ids, a refusal its code.
 */
async function resolve(role: 'source' | 'target', identity: string, selected?: string) {
  const result = await resolveTransferShop(
    { canUse: () => true, listShops: async () => SHOPS, tenantId: 't', currentShopId: 'own' },
    { role, identity },
    { canCommit: () => true, selection: selected ? { id: selected } : undefined },
  )
  if (result.ok) return result.shop.id
  return 'candidates' in result ? result.candidates.map(({ id }) => id) : result.error
}

const OTHERS = ['east1', 'east2', 'south']

it.each<['source' | 'target', string, string | readonly string[], string?]>([
  ['source', '本店', 'own'],
  ['source', '当前门店', 'own'],
  ['source', '南门店', 'transfer_source_shop_mismatch'],
  ['target', '南门店', 'south'],
  ['target', '这里', 'transfer_same_shop'],
  ['target', '分店', OTHERS],
  ['target', '另外一个门店', OTHERS],
  ['target', '那家店', OTHERS],
  ['target', '南门', ['south']],
  ['target', '东门店', ['east1', 'east2']],
  ['target', '东门店', 'east2', 'east2'],
  ['target', '东门店', 'transfer_shop_candidate_stale', 'gone'],
  ['target', '西门店', 'transfer_shop_inactive'],
  ['target', '河东店', 'transfer_shop_not_found'],
])('as %s, %s is %j', async (role, identity, expected, selected) => {
  expect(await resolve(role, identity, selected)).toEqual(expected)
})

it('has no answer for who lost the right, or moved on, while the shops were read', async () => {
  let isAllowed = true
  const ports = {
    canUse: () => isAllowed,
    async listShops() {
      // The first check has passed by now, so only the one after the read can refuse.
      isAllowed = false
      return SHOPS
    },
    tenantId: 't',
    currentShopId: 'own',
  }
  const spoken = { role: 'target', identity: '南门店' } as const
  expect(await resolveTransferShop(ports, spoken)).toEqual({
    ok: false,
    error: 'transfer_permission_required',
  })
})
