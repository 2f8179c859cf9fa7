import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PillChips } from '../../ui/choices/PillChips'
import { Colors, Spacing } from '../../ui/tokens'
import { PAPER_SIZES, type PaperSize } from '../paper/templates'

interface PaperSizePickerProps {
  readonly value: PaperSize
  readonly onChange: (paperSize: PaperSize) => void
}

export function PaperSizePicker({ value, onChange }: PaperSizePickerProps) {
  return (
    <View>
      <AppText role="label" style={styles.label}>
        纸宽
      </AppText>
      <PillChips options={OPTIONS} value={value} onChange={onChange} />
    </View>
  )
}

const OPTIONS = PAPER_SIZES.map((value) => ({
  value,
  label: `${value} ${value === '58mm' ? '零售' : '批发'}`,
}))

const styles = StyleSheet.create({
  label: { marginTop: Spacing.lg, marginBottom: Spacing.sm, color: Colors.text.secondary },
})
