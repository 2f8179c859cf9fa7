/*
 * Tests how a sale gets its customer against a real test database: without a selection the walk-in
 * customer is found or created by phone, and a selected customer is kept.
 */
import { DEFAULT_CUSTOMER } from '@corvane/shared/records'
import { expect, it } from 'vitest'
import { openTestShop, SHOP } from '../../../bookkeeping/testShop'
import { recordsOf } from '../../../database/models'
import { createOrGetCustomerByPhone, resolveRequiredCustomer } from './walkInCustomer'

it('creates the walk-in customer once, however many sales need it at the same time', async () => {
  const database = await openTestShop()
  const { tenantId, shopId, operatedBy: userId, permissions } = SHOP
  const resolve = (selectedCustomer?: { id: string; name: string; phone: string }) =>
    resolveRequiredCustomer({
      selectedCustomer,
      tenantId,
      shopId,
      createOrGetCustomerByPhone: createOrGetCustomerByPhone(database, { userId, permissions }),
    })
  // Two calls overlap and a third follows, so both the race and the later lookup must end at the
  // same record.
  const found = await Promise.all([resolve(), resolve()])
  found.push(await resolve())
  const { PHONE: phone, NAME: name } = DEFAULT_CUSTOMER
  const created = await recordsOf(database, 'customers').query().fetch()
  const walkIns = created.filter((customer) => customer.phone === phone)
  expect(walkIns.map(({ pinyin, tags }) => ({ pinyin, tags }))).toEqual([
    { pinyin: 'sanhu', tags: '[]' },
  ])
  expect(found).toEqual(found.map(() => ({ id: walkIns[0]?.id, name, phone })))

  // The selected customer keeps its id and phone; just the empty name is filled with the default
  // one.
  const chosen = { id: 'li', name: '', phone: '138' }
  expect(await resolve(chosen)).toEqual({ ...chosen, name })
})
