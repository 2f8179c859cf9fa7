/*
 * Asks for a new name and passes it on cleaned, once it is neither empty nor taken. The draft
 * lives here, and the caller closes the dialog.
 */
import { cleanAttributeName } from '@corvane/shared/catalog'
import { useState } from 'react'
import { DialogActions } from '../../../ui/dialogs/DialogActions'
import { DialogField } from '../../../ui/dialogs/fields'
import { KeyboardSafeDialog } from '../../../ui/dialogs/KeyboardSafeDialog'

export interface AttributeRenameDialogProps {
  /** In the shop's word: 颜色. */
  readonly axisLabel: string
  readonly name: string
  /** Of the others. */
  readonly takenNames: readonly string[]
  readonly onSave: (name: string) => void
  readonly onCancel: () => void
}

/** Renames a colour or size that a line has brought in. */
export function AttributeRenameDialog({
  axisLabel,
  name,
  takenNames,
  onSave,
  onCancel,
}: AttributeRenameDialogProps) {
  // The name only fills the field at first; a later change of the prop doesn't overwrite what is
  // typed.
  const [draft, setDraft] = useState(name)
  const wanted = cleanAttributeName(draft)
  // Both sides are cleaned, so a name that differs only in what cleaning removes still counts as
  // taken.
  const isTaken = takenNames.map(cleanAttributeName).includes(wanted)
  // The keyboard's submit key gets here past the disabled button, so the conditions are checked
  // again.
  const save = () => {
    if (wanted && !isTaken) onSave(wanted)
  }
  return (
    <KeyboardSafeDialog
      visible
      title={`重命名${axisLabel}`}
      onDismiss={onCancel}
      actions={
        <DialogActions
          confirmLabel="保存"
          isDisabled={!wanted || isTaken}
          onConfirm={save}
          onCancel={onCancel}
        />
      }
    >
      <DialogField
        autoFocus
        label="名称"
        value={draft}
        onChangeText={setDraft}
        onSubmitEditing={save}
        error={isTaken ? `已有同名的${axisLabel}` : undefined}
      />
    </KeyboardSafeDialog>
  )
}
