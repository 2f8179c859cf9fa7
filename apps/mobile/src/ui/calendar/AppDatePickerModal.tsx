import DateTimePicker from '@react-native-community/datetimepicker'
import { useState } from 'react'
import { Platform } from 'react-native'
import { startOfLocalDay } from '../dates'
import { DialogActions } from '../dialogs/DialogActions'
import { KeyboardSafeDialog } from '../dialogs/KeyboardSafeDialog'
import { Colors } from '../tokens'
import { boundsOf } from './month'
import { type DayQuestion, useSystemCalendar } from './useSystemCalendar'

export interface AppDatePickerModalProps extends DayQuestion {
  readonly visible: boolean
}

/** Asks for a day, with the device's own calendar. */
export function AppDatePickerModal({ visible, ...picker }: AppDatePickerModalProps) {
  if (!visible) return null
  return Platform.OS === 'ios' ? <InlineCalendar {...picker} /> : <SystemDialog {...picker} />
}

function SystemDialog(question: DayQuestion) {
  useSystemCalendar(question)
  return null
}

function InlineCalendar({ value, onConfirm, onDismiss, ...bounds }: DayQuestion) {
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
        {...boundsOf(bounds)}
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
