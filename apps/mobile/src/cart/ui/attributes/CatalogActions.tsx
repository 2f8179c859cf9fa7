/*
 * Offers adding, removing and renaming for the colours and the sizes of a line. Adding opens the
 * picker, compares its answer with the values that the line has by then, and asks before counted
 * pieces are lost. The result goes back through the callbacks of the source; the only state kept
 * here is whether the rename dialog is open.
 */
import { formatScreenQty, isSkipSkuAttributeName, specAxisNoun } from '@corvane/shared/catalog'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { showAlert } from '../../../platform/alert'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { navigate } from '../../../ui/navigation/navigationRef'
import { Spacing } from '../../../ui/tokens'
import { useInlineEditContext } from '../edit/InlineEditContext'
import type { SkuRefinementSource } from '../matrix/source'
import type { AttributeType } from '../stores/attributeStore'
import { AttributeCatalogActionRow } from './AttributeCatalogActionRow'
import { AttributeRenameDialog } from './AttributeRenameDialog'
import { type AxisValue, applyAttributeChoice, valuesLeftOut, valuesOfAxis } from './choice'
import { pickAttributes } from './pickerSession'

interface CatalogActionsProps {
  readonly source: SkuRefinementSource
  /** Whose colours and sizes are offered. */
  readonly scope: string | undefined
  readonly selectedSizeId: string | undefined
}

/** Which colours and sizes there are to fill in. */
export function CatalogActions({ source, scope, selectedSizeId }: CatalogActionsProps) {
  return (
    <View style={styles.axes}>
      <AxisActions type="color" source={source} scope={scope} id={source.selectedColorId} />
      <AxisActions type="size" source={source} scope={scope} id={selectedSizeId} />
    </View>
  )
}

interface AxisActionsProps extends Pick<CatalogActionsProps, 'source' | 'scope'> {
  readonly type: AttributeType
  /** The chosen colour or size. */
  readonly id: string | null | undefined
}

function AxisActions({ type, source, scope, id }: AxisActionsProps) {
  const axisLabel = specAxisNoun(useSpecAxisLabels(), type)
  const { runWithFinalizedEdits } = useInlineEditContext()
  // The picker and the question are awaited, and the line may change meanwhile. After each wait
  // the source is read from here, not from the render in which the button was pressed.
  const latest = useLatestRef(source)
  const [isRenaming, setRenaming] = useState(false)
  const values = valuesOfAxis(source, type)
  const value = values.find((each) => each.id === id)
  const lockedIds = type === 'color' ? source.lockedColorIds : source.lockedSizeIds
  // Locked values can be neither removed nor renamed, and without a chosen value both buttons are
  // off.
  const isOwn = value !== undefined && !lockedIds.includes(value.id)
  // This is the callback itself: a source that doesn't give one has no renaming on that axis.
  const canRename = type === 'color' ? source.onUpdateColorName : source.onUpdateSizeName
  const add = async () => {
    const { additionRefusal } = latest.current
    if (additionRefusal) {
      void showAlert({ title: '当前离线', message: additionRefusal })
      return
    }
    // Read after the check and just before the picker opens, so that it starts from the present
    // values.
    const selected = valuesOfAxis(latest.current, type)
    const chosen = await pickAttributes({ navigate }, { type, scope, selected, lockedIds })
    // Null means that no choice was made, which differs from an empty choice: that one would take
    // away each value that isn't locked.
    if (!chosen) return
    const leftOut = valuesLeftOut(latest.current, type, chosen)
    // The first real value takes over what was counted without one.
    const lost = leftOut.filter(({ name }) => !isSkipSkuAttributeName(name))
    // With nothing in the list the count is 0, and the answer is yes without a question.
    const mayGo = await mayRemove(latest.current, type, lost)
    // A refusal keeps the values but not at the cost of the new ones. With S and M on the line and
    // M and L chosen, S is left out; if its pieces are to stay, M, L and S are applied, so L is
    // added and nothing is deleted.
    applyAttributeChoice(latest.current, type, mayGo ? chosen : [...chosen, ...leftOut])
  }
  const remove = async () => {
    if (!value || !(await mayRemove(latest.current, type, [value]))) return
    // Taken after the question, so that a size is deleted under the colour that is selected now.
    const { selectedColorId, onDeleteColor, onDeleteSize } = latest.current
    if (type === 'color') onDeleteColor(value.id)
    else onDeleteSize(selectedColorId ?? '', value.id)
  }
  const rename = (name: string) => {
    // The dialog closes first, also when the name is unchanged and no callback follows.
    setRenaming(false)
    if (!value || name === value.name) return
    if (type === 'color') source.onUpdateColorName?.(value.id, name)
    else source.onUpdateSizeName?.(source.selectedColorId ?? '', value.id, name)
  }
  return (
    <>
      <AttributeCatalogActionRow
        axisLabel={axisLabel}
        canRemove={isOwn}
        canEdit={isOwn && canRename !== undefined}
        onAdd={runWithFinalizedEdits(add)}
        onRemove={runWithFinalizedEdits(remove)}
        onEdit={() => setRenaming(true)}
      />
      {isRenaming && value && (
        <AttributeRenameDialog
          axisLabel={axisLabel}
          name={value.name}
          takenNames={values.filter((each) => each !== value).map((each) => each.name)}
          onSave={rename}
          onCancel={() => setRenaming(false)}
        />
      )}
    </>
  )
}

/** What was typed doesn't go by a slip of the thumb. */
async function mayRemove(
  { skuBreakdown }: SkuRefinementSource,
  type: AttributeType,
  values: readonly AxisValue[],
): Promise<boolean> {
  // A colour counts with all its sizes, a size with its cells in all colours. With 黑 S 2, 黑 M 3
  // and 白 M 4, removing 黑 concerns 5 pieces and removing M concerns 7.
  const cells = skuBreakdown.flatMap(({ colorId, sizes }) =>
    sizes.filter(({ sizeId }) =>
      values.some(({ id }) => id === (type === 'color' ? colorId : sizeId)),
    ),
  )
  const quantity = cells.reduce((sum, cell) => sum + cell.quantity, 0)
  // Empty cells hold nothing that was typed, so they go without a question.
  if (quantity === 0) return true
  return askIfSure({
    title: `删除${values.map(({ name }) => `「${name}」`).join('')}？`,
    message: `已填的数量 ${formatScreenQty(quantity)} 会一起删除。`,
    answer: '删除',
  })
}

const styles = StyleSheet.create({
  axes: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    columnGap: Spacing.lg,
    rowGap: 14,
  },
})
