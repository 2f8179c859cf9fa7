/** What a business has switched on for everybody in it. */

import {
  DEFAULT_HANGTAG_CAPTURE_ENABLED,
  DEFAULT_PACK_UNIT_ENABLED,
  hangtagCaptureSettingsDtoSchema,
  packUnitSettingsDtoSchema,
} from '@corvane/shared/records'
import { create } from 'zustand'
import { createKeptSetting } from './keptSetting'

const useSwitchesStore = create(() => ({
  isHangtagCaptureEnabled: DEFAULT_HANGTAG_CAPTURE_ENABLED,
  isPackUnitEnabled: DEFAULT_PACK_UNIT_ENABLED,
}))

export const hangtagCapture = createKeptSetting({
  key: 'hangtag-capture-settings',
  schema: hangtagCaptureSettingsDtoSchema,
  show: (setting) =>
    useSwitchesStore.setState({
      isHangtagCaptureEnabled: setting?.enabled ?? DEFAULT_HANGTAG_CAPTURE_ENABLED,
    }),
})

export const packUnit = createKeptSetting({
  key: 'pack-unit-settings',
  schema: packUnitSettingsDtoSchema,
  show: (setting) =>
    useSwitchesStore.setState({ isPackUnitEnabled: setting?.enabled ?? DEFAULT_PACK_UNIT_ENABLED }),
})

/** Whether hang tags may be photographed to fill in a product. */
export function useHangtagCaptureEnabled(): boolean {
  return useSwitchesStore((state) => state.isHangtagCaptureEnabled)
}

export function isPackUnitEnabled(): boolean {
  return useSwitchesStore.getState().isPackUnitEnabled
}

/** Whether goods may be counted and priced by the pack. */
export function usePackUnitEnabled(): boolean {
  return useSwitchesStore((state) => state.isPackUnitEnabled)
}
