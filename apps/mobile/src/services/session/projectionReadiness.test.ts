/*
 * Checks that a failing first service neither keeps the second from its turn nor gets lost: both
 * stubs fail, both are asked in order, and the caller receives the first error, 'no stock'.
 */
import { expect, it } from 'vitest'
import { ensureTenantProjectionsReady } from './projectionReadiness'

it('stock that cannot be computed does not keep the balances from being ready', async () => {
  const asked: string[] = []
  const service = (name: string, failure?: Error) => ({
    ensureProjectionReadyForTenant: async (tenantId: string) => {
      asked.push(`${name} of ${tenantId}`)
      if (failure) throw failure
    },
    rebuildPendingTenants: async () => {},
  })
  const projections = {
    inventory: service('stock', new Error('no stock')),
    partnerAccount: service('balances', new Error('no balances')),
    tenantId: 't1',
  }
  await expect(ensureTenantProjectionsReady(projections)).rejects.toThrow('no stock')
  expect(asked).toEqual(['stock of t1', 'balances of t1'])
})
