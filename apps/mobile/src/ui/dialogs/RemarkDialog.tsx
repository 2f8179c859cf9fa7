import { useState } from 'react'
import { startOfLocalDay } from '../dates'
import { DialogActions } from './DialogActions'
import { InlineLocalDateWheel } from './InlineLocalDateWheel'
import { KeyboardSafeDialog } from './KeyboardSafeDialog'
import { RemarkField } from './RemarkField'
import { useDraft } from './useDraft'
import { type ValueDialogProps, ValueSubject } from './ValueSubject'

export interface RemarkResult {
  /** Whether the user has chosen the day. Otherwise the document keeps the date that it has. */
  readonly calendarDayConfirmed: boolean
  readonly calendarDay: Date
}

export interface RemarkDialogProps extends ValueDialogProps {
  readonly calendarDay?: Date | undefined
  readonly onConfirm: (text: string, result: RemarkResult) => void
}

export function RemarkDialog({
  value,
  calendarDay,
  title,
  contextInfo,
  inputId = 'input-value-dialog-remark',
  onConfirm,
  onCancel,
}: RemarkDialogProps) {
  const [draft, setDraft] = useDraft(value, String)
  const [day, setDay] = useDraft(calendarDay?.getTime(), localDayOf)
  const [isDayTouched, setDayTouched] = useState(false)
  const confirm = () => onConfirm(draft, { calendarDayConfirmed: isDayTouched, calendarDay: day })
  return (
    <KeyboardSafeDialog
      visible
      title={title || '备注 / 日期'}
      placement="top"
      topOffset={72}
      headerVariant="bar"
      onDismiss={onCancel}
      actions={
        <DialogActions
          onCancel={onCancel}
          onConfirm={confirm}
          confirmTestID="input-value-dialog-confirm"
        />
      }
    >
      <ValueSubject text={contextInfo} />
      <RemarkField inputId={inputId} value={draft} onChangeText={setDraft} />
      <InlineLocalDateWheel
        label="单据日期"
        value={day}
        latestDay={startOfLocalDay(new Date())}
        onChange={(picked) => {
          setDayTouched(true)
          setDay(picked)
        }}
      />
    </KeyboardSafeDialog>
  )
}

function localDayOf(time: number | undefined): Date {
  return startOfLocalDay(time === undefined ? new Date() : new Date(time))
}
