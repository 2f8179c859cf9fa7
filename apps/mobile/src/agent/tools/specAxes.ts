import { screenAgentSpecProfile, specAxesFromLabels } from '@corvane/shared/ai'
import type { SpecProfile } from '@corvane/shared/recognition'
import { readCurrentSpecAxisLabels } from '../../services/settings/specAxisLabels'

/** What the business calls the colours and sizes of its goods: every screen tells the assistant. */
export function productSpecContext() {
  return { specAxes: specAxesFromLabels(readCurrentSpecAxisLabels()) }
}

/** Whether people speak of these as of colours and sizes. */
export function readSpecProfile(): SpecProfile {
  return screenAgentSpecProfile(readCurrentSpecAxisLabels())
}
