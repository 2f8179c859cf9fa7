/** What the business calls the two axes of its products. */

import { inSpecAxisWords } from '@corvane/shared/catalog'
import {
  DEFAULT_SPEC_AXIS_LABELS,
  type SpecAxisLabels,
  specAxisLabelsDtoSchema,
} from '@corvane/shared/records'
import { create } from 'zustand'
import { createKeptSetting } from './keptSetting'

interface SpecAxisLabelsState {
  readonly currentTenantId: string | undefined
  readonly labels: SpecAxisLabels
  /** The business's words were edited here, and the server doesn't have them yet. */
  readonly hasPendingForTenant: (tenantId: string) => boolean
  /** Takes over the server's words, unless an edit waits for the server. */
  readonly applyLabelsForTenant: (tenantId: string, labels: SpecAxisLabels) => void
}

export const specAxisLabels = createKeptSetting<SpecAxisLabels>({
  key: 'spec-axis-labels-settings',
  schema: specAxisLabelsDtoSchema,
  show: (labels = DEFAULT_SPEC_AXIS_LABELS) => useSpecAxisLabelsPrefsStore.setState({ labels }),
})

export const useSpecAxisLabelsPrefsStore = create<SpecAxisLabelsState>((_set, get) => ({
  currentTenantId: undefined,
  labels: DEFAULT_SPEC_AXIS_LABELS,
  hasPendingForTenant: (tenantId) => specAxisLabels.read(tenantId)?.isPending ?? false,
  applyLabelsForTenant(tenantId, labels) {
    if (get().hasPendingForTenant(tenantId)) return
    specAxisLabels.keep(tenantId, { value: labels, isPending: false })
  },
}))

export function enterSpecAxisLabels(tenantId: string | undefined): void {
  useSpecAxisLabelsPrefsStore.setState({ currentTenantId: tenantId })
  specAxisLabels.enter(tenantId)
}

export function readCurrentSpecAxisLabels(): SpecAxisLabels {
  return useSpecAxisLabelsPrefsStore.getState().labels
}

export function inShopWords(text: string): string {
  return inSpecAxisWords(readCurrentSpecAxisLabels(), text)
}

export function useSpecAxisLabels(): SpecAxisLabels {
  return useSpecAxisLabelsPrefsStore((state) => state.labels)
}
