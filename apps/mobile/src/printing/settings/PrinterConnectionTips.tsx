import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'
import { printerPorts } from '../link/ports'

export function PrinterConnectionTips() {
  const isAndroid = printerPorts().device.system === 'android'
  return (
    <View style={styles.row}>
      <AppIcon name="Info" size={16} color={Colors.text.tertiary} />
      <AppText role="label" style={styles.text}>
        {isAndroid
          ? '请先在系统蓝牙里配对小票机（配对码一般是 0000 或 1234）。设备名称可在系统蓝牙设置里修改。'
          : '请确保打印机已开机，然后搜索并选择设备。'}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: Spacing.sm },
  text: { flex: 1, color: Colors.text.secondary },
})
