/*
 * Creates and renames shops on the server and then brings this device into line. Both actions go
 * through `run`, which holds the loading state and reports failures of the server call. After the
 * server has agreed, the local record is written first, then the profile is refreshed and a sync
 * is requested; failures of the local write and the refresh are logged as warnings and do not fail
 * the action.
 */
import { useState } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { createLogger } from '../../log/logger'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { api } from '../../services/session/authApi'
import { useAppSession } from '../../services/session/useAppSession'
import { syncInBackground } from '../../services/sync/requests/syncInBackground'
import { addShopHere, renameShopHere } from './shopRows'

const logger = createLogger('useShopManagement')

/** Opens and renames shops. A failure is told to the user and then thrown to the screen. */
export function useShopManagement() {
  const database = useDatabase()
  const { tenantId, refreshUserProfile, updateUserLocally } = useAppSession()
  const [loading, setLoading] = useState(false)

  // The error is thrown again after it is shown, so a caller can keep its form open; callers
  // therefore have to handle the rejection. Loading ends either way.
  async function run(texts: FailureTexts, work: () => Promise<void>): Promise<void> {
    setLoading(true)
    try {
      await work()
    } catch (error) {
      logger.error(texts.logged, error)
      ErrorHandler.presentSceneError(error, texts.title, texts.fallback)
      throw error
    } finally {
      setLoading(false)
    }
  }

  /** The server has the change already: what fails from here on is made up for later. */
  async function catchUp(): Promise<void> {
    // Caught here so that the sync below is requested even when the refresh fails.
    await refreshUserProfile().catch((error: unknown) =>
      logger.warn('Refreshing the profile failed', error),
    )
    syncInBackground('shop_management', logger)
  }

  async function renameHere(shopId: string, name: string): Promise<void> {
    // The session holds its own list of shops beside the database, so the name has to change in
    // both.
    updateUserLocally((user) => ({
      ...user,
      shops: user.shops.map((shop) => (shop.id === shopId ? { ...shop, name } : shop)),
    }))
    await renameShopHere(database, { id: shopId, name }).catch((error: unknown) =>
      logger.warn('Optimistic DB update failed', error),
    )
  }

  return {
    loading,

    createShopInTenant: (name: string) =>
      run(CREATE_FAILED, async () => {
        const shop = await api.createShopInTenant({ name })
        logger.info('Shop created successfully', { name })
        // The shop exists on the server by now. Letting this failure through would report 创建失败 and
        // invite a second attempt.
        await addShopHere(database, { ...shop, tenantId }).catch((error: unknown) =>
          logger.warn('The new shop could not be shown yet', error),
        )
        // Awaited, so loading lasts until the profile has been refreshed.
        await catchUp()
      }),

    renameShop: (shopId: string, name: string) =>
      run(RENAME_FAILED, async () => {
        await api.updateShop(shopId, { name })
        logger.info('Shop renamed successfully', { shopId, name })
        await renameHere(shopId, name)
        // Not awaited: the new name is already in the session, so loading can end while the
        // refresh goes on.
        void catchUp()
      }),
  }
}

/**
 * `logged` goes to the log; `title` and `fallback` go to the error shown to the user.
 */
interface FailureTexts {
  readonly logged: string
  readonly title: string
  readonly fallback: string
}

const CREATE_FAILED = {
  logged: 'Failed to create shop',
  title: '创建失败',
  fallback: '无法创建店铺，请稍后重试',
} as const
const RENAME_FAILED = {
  logged: 'Failed to rename shop',
  title: '修改失败',
  fallback: '无法修改店铺名称，请稍后重试',
} as const
