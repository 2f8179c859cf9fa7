/*
 * Opens the hook on a test screen with a test shop's database and checks that the question names
 * the remaining stock, and that a dismissed alert counts as no.
 */
import type { Database } from '@nozbe/watermelondb'
import { createElement, type ReactNode } from 'react'
import { expect, it, vi } from 'vitest'
import { OTHER_SHOP_ID, openTestShop, SHIRT, SHOP } from '../bookkeeping/testShop'
import type { ShowAlert } from '../platform/alertQueue'
import { openTestScreen } from '../platform/testScreen'
import { RightsProvider } from '../services/rights/rights'
import { useOffSaleQuestion } from './useOffSaleQuestion'

/**
 * Hoisted because vi.mock factories are moved above the imports; the database is filled in later,
 * once the test has opened it.
 */
const device = vi.hoisted(() => ({ database: undefined as Database | undefined }))
const showAlert = vi.hoisted(() => vi.fn<ShowAlert>(async () => null))
vi.mock('../database/DatabaseProvider', () => ({ useDatabase: () => device.database }))
vi.mock('../platform/alert', () => ({ showAlert }))
vi.mock('../services/session/authState', () => {
  // The user is at OTHER_SHOP_ID, yet 20 pieces are expected in the message: the hook hands on the
  // tenant, not the shop.
  const user = { ...SHOP, shopId: OTHER_SHOP_ID, id: SHOP.operatedBy, shops: [] }
  return { useAuthStore: (read: (state: object) => unknown) => read({ user }) }
})

it('asks before goods go off sale that only another shop has', async () => {
  device.database = await openTestShop()
  const asOwner = (children: ReactNode) =>
    createElement(RightsProvider, { permissions: ['*'], isSuperAdmin: true, children })
  const ask = await openTestScreen(useOffSaleQuestion, asOwner).until(() => true)
  expect(await ask('single', [SHIRT])).toBe(false)
  expect(showAlert).toHaveBeenCalledWith(
    expect.objectContaining({ message: '该商品还有 20 件库存，确定要下架吗？' }),
  )
})
