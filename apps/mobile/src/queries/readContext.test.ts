/*
 * Checks that a nested read, still running after the outer one has its answer, holds back a write
 * that was queued meanwhile.
 */
import { expect, it } from 'vitest'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import { BusinessReadContext } from './readContext'

it('keeps writes out until all that was started in it has read', async () => {
  const shop = await openTestDatabase()
  const context = new BusinessReadContext(shop)
  const count = () => shop.get('colors').query().fetchCount()
  let late: Promise<number> | undefined
  const first = context.withConsistentRead(async () => {
    context.assertActive(shop)
    // Not awaited here; its five extra counts keep it going after the outer callback has returned.
    late = context.withConsistentRead(async () => {
      for (let read = 0; read < 5; read += 1) await count()
      return count()
    })
    return count()
  })
  const write = storeRows(shop, { colors: [{ tenant_id: 'a', name: '红' }] })
  expect([await first, await late]).toEqual([0, 0])
  await write
  expect(await context.withConsistentRead(count)).toBe(1)
  expect(() => context.assertActive(shop)).toThrow('not reading this database')
  await expect(context.withConsistentRead(() => Promise.reject(new Error('torn')))).rejects.toThrow(
    'torn',
  )
  // The failed read has let go of the context, so it can read again.
  expect(await context.withConsistentRead(count)).toBe(1)
})
