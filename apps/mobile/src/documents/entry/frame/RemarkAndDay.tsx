import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { formatDate, formatLocalDayChapterLabel } from '../../../ui/dates'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { InputValueDialog } from '../../../ui/dialogs/InputValueDialog'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../../ui/tokens'

export interface RemarkAndDayProps {
  readonly remark: string
  readonly onRemarkChange: (remark: string) => void
  /** The day of the document; today unless the user has chosen one. */
  readonly day: Date | undefined
  readonly onDayChange: (day: Date) => void
  readonly remarkInputId: string
}

/** One button for both: they are seldom changed, and asked for in one dialog. */
export function RemarkAndDay({
  remark,
  onRemarkChange,
  day,
  onDayChange,
  remarkInputId,
}: RemarkAndDayProps) {
  const [isOpen, setOpen] = useState(false)
  const iconSize = useChromeSize(14)
  const now = Date.now()
  const dayText = formatLocalDayChapterLabel(day ?? now, now)
  // On a phone any longer text would cover the remark.
  const shortDay = dayText.endsWith('天') ? dayText : formatDate(day ?? now).slice(2)
  return (
    <>
      <TouchArea
        aria-label={`备注和日期：${remark || '无备注'}，${dayText}`}
        hitSlop={HIT_SLOP}
        onPress={() => setOpen(true)}
        style={styles.button}
      >
        <AppIcon name="Pencil" size={iconSize} color={Colors.text.tertiary} />
        <AppText role="body" numberOfLines={1} style={styles.remark}>
          {remark || '备注'}
        </AppText>
        <AppText role="body" style={styles.day}>{`· ${shortDay}`}</AppText>
      </TouchArea>
      <InputValueDialog
        type="remark"
        visible={isOpen}
        value={remark}
        calendarDay={day}
        inputId={remarkInputId}
        onCancel={() => setOpen(false)}
        onConfirm={(text, { calendarDayConfirmed, calendarDay }) => {
          setOpen(false)
          onRemarkChange(text)
          if (calendarDayConfirmed) onDayChange(calendarDay)
        }}
      />
    </>
  )
}

/** As much as the padding above and the gap below leave. */
const HIT_SLOP = { top: 8, bottom: 4, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  button: {
    flex: 1,
    minHeight: 32,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: Spacing.xs,
  },
  remark: { flexShrink: 1, color: Colors.text.secondary },
  day: { flexShrink: 0, color: Colors.text.secondary },
})
