import type { SystemPrintSettings } from '@corvane/shared/records'
import { useEffect, useState } from 'react'
import { createLogger } from '../../log/logger'
import { showAlert } from '../../platform/alert'
import { attempt } from '../../services/errors/attempt'
import { useAppSession } from '../../services/session/useAppSession'
import { loadSetting, saveSetting } from '../../services/settings/exchangeSetting'
import { printSettings, usePrintSettings } from '../../services/settings/printSettings'
import { systemApiClient } from '../../services/settings/systemApi'

const logger = createLogger('PrintSettings')

/** What every receipt of the business carries, with the changes that aren't saved yet. */
export function useReceiptSettings() {
  const { tenantId } = useAppSession()
  const saved = usePrintSettings()
  const [changes, setChanges] = useState<Partial<SystemPrintSettings>>({})
  const [isSaving, setSaving] = useState(false)

  useEffect(() => {
    const endpoint = systemApiClient.printSettings
    loadSetting({ setting: printSettings, endpoint, scope: tenantId }).catch((error: unknown) =>
      logger.info('The settings of receipts could not be loaded', error),
    )
  }, [tenantId])

  const save = async (): Promise<void> => {
    setSaving(true)
    await attempt('保存失败', async () => {
      const endpoint = systemApiClient.printSettings
      const exchange = { setting: printSettings, endpoint, scope: tenantId }
      const isSent = await saveSetting(exchange, { ...saved, ...changes })
      setChanges({})
      void showAlert(
        isSent
          ? { title: '已保存' }
          : { title: '已暂存本机', message: '联网后会自动同步到其他设备。' },
      )
    })
    setSaving(false)
  }

  return {
    settings: { ...saved, ...changes },
    change: (change: Partial<SystemPrintSettings>) => setChanges({ ...changes, ...change }),
    isChanged: Object.keys(changes).length > 0,
    isSaving,
    save,
  }
}
