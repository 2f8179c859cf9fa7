import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useChromeSize } from '../../../ui/density/useDensityTokens'
import { ProductThumbnail } from '../../../ui/ProductThumbnail'
import { Colors, Spacing } from '../../../ui/tokens'
import { resolveCartItemImage } from '../../images'
import { useProductItemContext } from './LineProvider'
import { LineQuantity } from './LineQuantity'
import { MainFormula } from './MainFormula'
import { MetaRow } from './MetaRow'
import { unifiedStyles } from './styles'
import { type LineEditors, useLineEditors } from './useLineEditors'

const IMAGE_SIZE = 52

/** The picture, and beside it what is traded at which price, or what was counted. */
export function ProductContent() {
  const item = useProductItemContext()
  const { config, data } = item
  const editors = useLineEditors(item)
  const imageSize = useChromeSize(IMAGE_SIZE)
  const Figures = config.businessType === 'inventory_check' ? CountedQuantity : MainFormula
  return (
    <View style={unifiedStyles.content}>
      {config.showImage && (
        <View style={unifiedStyles.imageContainer}>
          <ProductThumbnail {...resolveCartItemImage(data)} size={imageSize} />
        </View>
      )}
      <View style={unifiedStyles.contentInfo}>
        <Figures editors={editors} />
        <MetaRow editors={editors} />
      </View>
    </View>
  )
}

function CountedQuantity({ editors }: { readonly editors: LineEditors }) {
  const { config } = useProductItemContext()
  return (
    <View style={styles.counted}>
      <AppText role="body" style={styles.label}>
        {config.quantityLabel || '实际'}
      </AppText>
      <LineQuantity editors={editors} />
    </View>
  )
}

const styles = StyleSheet.create({
  counted: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  label: { color: Colors.text.secondary },
})
