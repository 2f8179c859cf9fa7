import { useState } from 'react'
import { DialogActions } from '../dialogs/DialogActions'
import { KeyboardSafeDialog } from '../dialogs/KeyboardSafeDialog'
import type { AppDatePickerModalProps } from './AppDatePickerModal'
import { Calendar } from './Calendar.web'
import { clampDay } from './month'

/** Browsers have no calendar that a page could open as a dialog. */
export function AppDatePickerModal({ visible, ...picker }: AppDatePickerModalProps) {
  return visible && <CalendarDialog {...picker} />
}

function CalendarDialog({
  value,
  onConfirm,
  onDismiss,
  ...bounds
}: Omit<AppDatePickerModalProps, 'visible'>) {
  const [day, setDay] = useState(() => clampDay(value, bounds))
  const confirm = () => {
    onDismiss()
    onConfirm(day)
  }
  return (
    <KeyboardSafeDialog
      visible
      title="选择日期"
      onDismiss={onDismiss}
      actions={<DialogActions onCancel={onDismiss} onConfirm={confirm} />}
    >
      <Calendar {...bounds} day={day} onPick={setDay} />
    </KeyboardSafeDialog>
  )
}
