/** What a business has printed on its receipts, beside what was sold. */

import { type SystemPrintSettings, systemPrintSettingsDtoSchema } from '@corvane/shared/records'
import { create } from 'zustand'
import { createKeptSetting } from './keptSetting'

/**
 * Each field needs a schema default or must be optional: parse throws otherwise, and it runs while
 * this module loads.
 */
const UNKNOWN: SystemPrintSettings = systemPrintSettingsDtoSchema.parse({})

const usePrintSettingsStore = create<SystemPrintSettings>(() => UNKNOWN)

export const printSettings = createKeptSetting({
  key: 'print-settings',
  schema: systemPrintSettingsDtoSchema,
  // Undefined, as after signing out, falls back to UNKNOWN through the default argument.
  show: (settings = UNKNOWN) => usePrintSettingsStore.setState(settings),
})

export function usePrintSettings(): SystemPrintSettings {
  return usePrintSettingsStore()
}
