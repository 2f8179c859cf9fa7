/** Colours and sizes that a sentence adds to a product: tried out first, made up only when all else fits. */

import type { ConfigureProductLineParams } from '@corvane/shared/ai'
import type { SpecAxisChange, SpecAxisValue } from '@corvane/shared/catalog'
import { UserFacingError } from '@corvane/shared/records'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'

export type SpokenAxisChange = NonNullable<ConfigureProductLineParams['axisChanges']>[number]

export type PreparedSpecChanges =
  | {
      readonly ok: true
      readonly axisChanges: readonly SpecAxisChange[]
      /** Once the product has them: until then nobody else sees the new ones. */
      readonly commit: () => void
    }
  | { readonly ok: false; readonly error: string }

export async function prepareSpecChanges(
  changes: readonly SpokenAxisChange[],
  onCreateAttributes: AttributeActions['onCreateAttributes'],
): Promise<PreparedSpecChanges> {
  const added = changes.filter((change) => change.op === 'add')
  if (added.length === 0) {
    return { ok: true, axisChanges: withValues(changes, []), commit: () => {} }
  }
  try {
    const { values, commit } = await onCreateAttributes(
      added.map(({ axis, valueName }) => ({
        type: axis === 'axis1' ? 'color' : 'size',
        name: valueName,
      })),
    )
    return { ok: true, axisChanges: withValues(changes, values), commit }
  } catch (error) {
    // The reason is in words for the user: no right to do so, or no network.
    const reason = error instanceof UserFacingError ? error.userMessage : ''
    return { ok: false, error: `attribute_prepare_failed:${reason}` }
  }
}

export function addedValues({
  axisChanges,
}: Extract<PreparedSpecChanges, { readonly ok: true }>): readonly SpecAxisValue[] {
  return axisChanges.flatMap((change) => (change.op === 'add' ? [change.value] : []))
}

/** Placeholders stand for the colours and sizes that are still to be made up. */
export function previewSpecChanges(
  changes: readonly SpokenAxisChange[],
): readonly SpecAxisChange[] {
  const placeholders = changes.flatMap((change, position) =>
    change.op === 'add'
      ? [{ id: `preview-${change.axis}-${position}`, name: change.valueName, sortOrder: position }]
      : [],
  )
  return withValues(changes, placeholders)
}

/** One value for each that is added, in their order. */
function withValues(
  changes: readonly SpokenAxisChange[],
  values: readonly SpecAxisValue[],
): readonly SpecAxisChange[] {
  const remaining = [...values]
  return changes.map((change) => {
    if (change.op !== 'add') return change
    const value = remaining.shift()
    if (!value) throw new Error('a colour or size is missing')
    return { op: 'add', axis: change.axis, value }
  })
}
