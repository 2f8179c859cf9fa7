/*
 * Opens a full page that slides in over the gallery and counts how often it has gone. The button
 * inside and the close request both just set isShown to false; the count rises later, when
 * AppOverlayModal reports through onDidHide.
 */
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { AppOverlayModal } from '../services/AppOverlayModal'
import { Colors, Spacing } from '../tokens'
import { GalleryButtons } from './GalleryButtons'

export function SlidingLayer() {
  const [isShown, setShown] = useState(false)
  // Shown outside the modal, so the count stays readable once the layer has gone.
  const [timesHidden, setTimesHidden] = useState(0)
  return (
    <>
      <GalleryButtons actions={{ 打开: () => setShown(true) }} />
      <AppText role="meta">{`已关闭 ${timesHidden} 次`}</AppText>
      <AppOverlayModal
        animationType="slide"
        visible={isShown}
        onRequestClose={() => setShown(false)}
        onDidHide={() => setTimesHidden((times) => times + 1)}
      >
        <View style={styles.page}>
          <AppText role="title">整页内容</AppText>
          <GalleryButtons actions={{ 关闭: () => setShown(false) }} />
        </View>
      </AppOverlayModal>
    </>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.lg,
    backgroundColor: Colors.background.primary,
  },
})
