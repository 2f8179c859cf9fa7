/*
 * Gives a screen the current words, a function to save new ones and a flag for the time in
 * between; saved words come back through the store behind useSpecAxisLabels.
 */
import type { SpecAxisLabels } from '@corvane/shared/records'
import { useCallback, useState } from 'react'
import { showAlert } from '../../platform/alert'
import { useAppSession } from '../session/useAppSession'
import { saveSetting } from './exchangeSetting'
import { specAxisLabels, useSpecAxisLabels } from './specAxisLabels'
import { systemApiClient } from './systemApi'

/** For the screen that changes the words. Saving fails with the server's reason. */
export function useSpecAxisLabelsSettingsControls() {
  const { tenantId } = useAppSession()
  const labels = useSpecAxisLabels()
  const [isUpdating, setUpdating] = useState(false)

  const saveLabels = useCallback(
    async (edit: SpecAxisLabels): Promise<void> => {
      setUpdating(true)
      try {
        const endpoint = systemApiClient.specAxisLabels
        const exchange = { setting: specAxisLabels, endpoint, scope: tenantId }
        // False means the edit holds here and waits for a later load. A refusal is thrown past the
        // message to the caller.
        if (await saveSetting(exchange, edit)) return
        const message = '规格名称已在本机生效，联网后会自动同步到其他设备。'
        void showAlert({ title: '已暂存本机', message })
      } finally {
        // Runs after a refusal too, so the flag can't stay on.
        setUpdating(false)
      }
    },
    [tenantId],
  )

  return { labels, saveLabels, isUpdating }
}
