import type { SettingSwitch } from '@corvane/shared/records'
import { useState } from 'react'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { useAppSession } from '../../services/session/useAppSession'
import type { KeptSetting } from '../../services/settings/keptSetting'
import {
  hangtagCapture,
  packUnit,
  useHangtagCaptureEnabled,
  usePackUnitEnabled,
} from '../../services/settings/switches'
import { type SettingsEndpoint, systemApiClient } from '../../services/settings/systemApi'
import { useGlobalTransientToastStore } from '../../services/toastStore'

/** What the business has switched on for everybody. A switch moves when the server has agreed. */
export function useBusinessSwitches() {
  const { tenantId } = useAppSession()
  const isOffline = useIsDeviceOffline()
  const [isSaving, setSaving] = useState(false)

  async function save(
    setting: KeptSetting<SettingSwitch>,
    endpoint: SettingsEndpoint<SettingSwitch>,
    enabled: boolean,
  ): Promise<void> {
    if (isOffline) {
      useGlobalTransientToastStore.getState().show('当前离线，联网后才能修改')
      return
    }
    setSaving(true)
    try {
      setting.keep(tenantId, { value: await endpoint.send({ enabled }), isPending: false })
    } catch (error) {
      ErrorHandler.handleWithTitle(error, '设置失败')
    } finally {
      setSaving(false)
    }
  }

  const state = { disabled: isSaving, blocked: isOffline }
  return [
    {
      ...state,
      label: '吊牌拍照',
      description: '拍吊牌识别商品信息',
      icon: 'Camera',
      value: useHangtagCaptureEnabled(),
      onValueChange: (enabled: boolean) =>
        void save(hangtagCapture, systemApiClient.hangtagCapture, enabled),
    },
    {
      ...state,
      label: '按盒计价',
      description: '商品可按盒进货和销售',
      icon: 'Unit',
      value: usePackUnitEnabled(),
      onValueChange: (enabled: boolean) => void save(packUnit, systemApiClient.packUnit, enabled),
    },
  ]
}
