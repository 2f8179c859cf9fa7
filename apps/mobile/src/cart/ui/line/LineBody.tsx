/*
 * Lays out what stands below the header of a line. The line comes from the provider's context, and
 * one set of editors is made here and handed to both the figures and the meta row, so that the two
 * share the same edit state.
 */
import { View } from 'react-native'
import { LineImage } from '../image/LineImage'
import { InventoryCheckContent } from '../inventoryCheck/InventoryCheckContent'
import { useProductItemContext } from './LineProvider'
import { MainFormula } from './MainFormula'
import { MetaRow } from './MetaRow'
import { unifiedStyles } from './styles'
import { useLineEditors } from './useLineEditors'

/** The picture, and beside it what is traded at which price, or what was counted. */
export function ProductContent() {
  const item = useProductItemContext()
  const { config, data } = item
  const editors = useLineEditors(item)
  // Both components take the same editors prop. If the business type changes, React mounts the
  // other one afresh.
  const Figures = config.businessType === 'inventory_check' ? InventoryCheckContent : MainFormula
  return (
    <View style={unifiedStyles.content}>
      {config.showImage && (
        <View style={unifiedStyles.imageContainer}>
          <LineImage line={data} />
        </View>
      )}
      <View style={unifiedStyles.contentInfo}>
        <Figures editors={editors} />
        <MetaRow editors={editors} />
      </View>
    </View>
  )
}
