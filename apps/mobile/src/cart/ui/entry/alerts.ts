/** Told before a document is submitted. True: the user was told, and the lines aren't ready. */

import type { SpecAxisLabels } from '@corvane/shared/records'
import { showAlert } from '../../../platform/alert'
import type { CartItem } from '../../line'
import {
  describeIncompleteLines,
  describePendingRefinement,
  type RefinementAlert,
  type UnplacedLine,
} from './pendingRefinement'

export function alertPendingRefinementSubmission(
  items: readonly UnplacedLine[],
  labels?: SpecAxisLabels,
): boolean {
  return tell(describePendingRefinement(items, labels))
}

export function alertIncompleteCartLineSubmission(
  items: readonly CartItem[],
  labels?: SpecAxisLabels,
): boolean {
  return tell(describeIncompleteLines(items, labels))
}

function tell(alert: RefinementAlert | undefined): boolean {
  if (alert) void showAlert(alert)
  return alert !== undefined
}
