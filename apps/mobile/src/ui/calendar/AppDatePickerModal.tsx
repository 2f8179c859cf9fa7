import DateTimePicker from '@react-native-community/datetimepicker'
import { useState } from 'react'
import { Platform } from 'react-native'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { startOfLocalDay } from '../dates'
import { DialogActions } from '../dialogs/DialogActions'
import { KeyboardSafeDialog } from '../dialogs/KeyboardSafeDialog'
import { Colors } from '../tokens'
import type { DayBounds } from './month'

export interface AppDatePickerModalProps extends DayBounds {
  readonly visible: boolean
  /** The day that is shown first. */
  readonly value: Date
  /** Called after `onDismiss`, with the start of the day. */
  readonly onConfirm: (day: Date) => void
  readonly onDismiss: () => void
}

/** Asks for a day, with the device's own calendar. */
export function AppDatePickerModal({ visible, ...picker }: AppDatePickerModalProps) {
  if (!visible) return null
  return Platform.OS === 'ios' ? <InlineCalendar {...picker} /> : <SystemDialog {...picker} />
}

type PickerProps = Omit<AppDatePickerModalProps, 'visible'>

function SystemDialog({ value, onConfirm, onDismiss, ...bounds }: PickerProps) {
  const latest = useLatestRef({ onConfirm, onDismiss })
  // With new handlers the dialog would go back to its first day, whatever was touched meanwhile.
  const [handlers] = useState(() => ({
    onDismiss: () => latest.current.onDismiss(),
    onValueChange: (_: unknown, day: Date) => {
      latest.current.onDismiss()
      latest.current.onConfirm(startOfLocalDay(day))
    },
  }))
  return (
    <DateTimePicker
      {...definedOnly(bounds)}
      mode="date"
      display="calendar"
      value={value}
      positiveButton={{ label: '确定', textColor: Colors.primary.main }}
      negativeButton={{ label: '取消', textColor: Colors.primary.main }}
      {...handlers}
    />
  )
}

function InlineCalendar({ value, onConfirm, onDismiss, ...bounds }: PickerProps) {
  const [day, setDay] = useState(value)
  const confirm = () => {
    onDismiss()
    onConfirm(startOfLocalDay(day))
  }
  return (
    <KeyboardSafeDialog
      visible
      title="选择日期"
      onDismiss={onDismiss}
      actions={<DialogActions onCancel={onDismiss} onConfirm={confirm} />}
    >
      <DateTimePicker
        {...definedOnly(bounds)}
        mode="date"
        display="inline"
        locale="zh-Hans-CN"
        themeVariant="light"
        accentColor={Colors.primary.main}
        value={day}
        onValueChange={(_, picked) => setDay(picked)}
        style={{ height: 330 }}
      />
    </KeyboardSafeDialog>
  )
}

function definedOnly({ minimumDate, maximumDate }: DayBounds) {
  return { ...(minimumDate && { minimumDate }), ...(maximumDate && { maximumDate }) }
}
