/*
 * Builds the list of business-wide switches, each with its text, its present value and a handler
 * for the screen. A tap passes the offline check, then `save`, then the switch's own `change`,
 * which sends the wish to the server and stores the answer where the value is read from. All
 * switches share one saving state, so they are disabled together while a change is under way.
 */
import type { SettingSwitch } from '@corvane/shared/records'
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { attempt } from '../../services/errors/attempt'
import { applyTenantFeatureFlags } from '../../services/features/tenantFeatureFlags'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { usePermission } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import type { KeptSetting } from '../../services/settings/keptSetting'
import {
  hangtagCapture,
  packUnit,
  useHangtagCaptureEnabled,
  usePackUnitEnabled,
} from '../../services/settings/switches'
import { type SettingsEndpoint, systemApiClient } from '../../services/settings/systemApi'
import { postsApi } from '../newArrivals/postsApi'
import { newArrivalsQueryKeys } from '../newArrivals/queryKeys'
import { useOnlineOnly } from './useOnlineOnly'

/** What the business has switched on for everybody. A switch moves when the server has agreed. */
export function useBusinessSwitches() {
  const { tenantId } = useAppSession()
  const { isOffline, whenOnline } = useOnlineOnly()
  const queries = useQueryClient()
  // Runs only with the right to view new arrivals. Without it, and with nothing cached, the
  // visibility switch stays unknown.
  const publishing = useQuery({
    queryKey: newArrivalsQueryKeys.tenantSettings(),
    queryFn: postsApi.getTenantSettings,
    enabled: usePermission('new_arrivals.view'),
  })
  const [isSaving, setSaving] = useState(false)

  // Wraps every change: the switches are disabled before the request starts and released once
  // `attempt` has finished.
  async function save(work: () => Promise<unknown>): Promise<void> {
    setSaving(true)
    await attempt('设置失败', work)
    setSaving(false)
  }
  // Keeps the value that the server answered, not the one asked for, and marks it as no longer
  // pending. If sending fails, nothing is kept and the switch stays where it was.
  const keep = async (
    setting: KeptSetting<SettingSwitch>,
    endpoint: SettingsEndpoint<SettingSwitch>,
    enabled: boolean,
  ) => setting.keep(tenantId, { value: await endpoint.send({ enabled }), isPending: false })

  // The hooks among these values run on each render, so entries must not be added or left out by
  // condition.
  const switches: readonly BusinessSwitch[] = [
    {
      label: '吊牌拍照',
      description: '拍吊牌识别商品信息',
      icon: 'Camera',
      value: useHangtagCaptureEnabled(),
      change: (enabled: boolean) => keep(hangtagCapture, systemApiClient.hangtagCapture, enabled),
    },
    {
      label: '按盒计价',
      description: '商品可按盒进货和销售',
      icon: 'Unit',
      value: usePackUnitEnabled(),
      change: (enabled: boolean) => keep(packUnit, systemApiClient.packUnit, enabled),
    },
    {
      label: '首页看新款',
      description: '在首页展示同行发布的新款',
      icon: 'Sparkles',
      value: useTenantFeatureFlag('newArrivalsHomeEnabled'),
      change: async (enabled: boolean) => {
        const answer = await systemApiClient.newArrivalsHome.send({ enabled })
        // Applied from the answer, so that `useTenantFeatureFlag` above has the new value to read.
        applyTenantFeatureFlags({ newArrivalsHomeEnabled: answer.enabled })
      },
    },
    {
      label: '新款对同行可见',
      description: '关闭后，同行看不到本店发布的新款',
      icon: 'View',
      value: publishing.data?.visibleToPeers ?? false,
      isUnknown: !publishing.data,
      change: async (visibleToPeers: boolean) => {
        const answer = await postsApi.updateTenantSettings({ visibleToPeers })
        // Writes the answer under the key that `publishing` reads, which moves the switch without
        // another fetch.
        queries.setQueryData(newArrivalsQueryKeys.tenantSettings(), answer)
      },
    },
  ]
  // Offline, an unknown switch is blocked but not disabled, so a tap still reaches `whenOnline`
  // and its message. Online, the same switch is disabled until its value has arrived. `change` and
  // `isUnknown` are taken out here and do not reach the screen.
  return switches.map(({ change, isUnknown = false, ...item }) => ({
    ...item,
    disabled: isSaving || (isUnknown && !isOffline),
    blocked: isOffline,
    onValueChange: (value: boolean) => whenOnline(() => save(() => change(value))),
  }))
}

interface BusinessSwitch {
  readonly label: string
  readonly description: string
  readonly icon: string
  readonly value: boolean
  /** The server hasn't said yet how it stands. */
  readonly isUnknown?: boolean
  /**
   * Should reject when the server refuses, since `save` learns of a failure in no other way.
   */
  readonly change: (value: boolean) => Promise<unknown>
}
