/*
 * Shows a bottom dialog with one pill per option, each string serving as both value and label. A
 * choice goes straight to onChoose and nothing here closes the dialog, so the caller must do that.
 */
import { PillChips } from '../../ui/choices/PillChips'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'

interface OptionDialogProps {
  readonly title: string
  readonly options: readonly string[]
  readonly value: string | undefined
  readonly onChoose: (option: string) => void
  readonly onDismiss: () => void
}

/** One of a fixed list. */
export function OptionDialog({ title, options, value, onChoose, onDismiss }: OptionDialogProps) {
  return (
    <KeyboardSafeDialog visible title={title} placement="bottom" onDismiss={onDismiss}>
      <PillChips
        value={value}
        onChange={onChoose}
        options={options.map((option) => ({ value: option, label: option }))}
      />
    </KeyboardSafeDialog>
  )
}
