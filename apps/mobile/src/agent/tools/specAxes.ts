import { specAxesFromLabels } from '@corvane/shared/ai'
import { readCurrentSpecAxisLabels } from '../../services/settings/specAxisLabels'

/** What the business calls the colours and sizes of its goods: every screen tells the assistant. */
export function productSpecContext() {
  return { specAxes: specAxesFromLabels(readCurrentSpecAxisLabels()) }
}
