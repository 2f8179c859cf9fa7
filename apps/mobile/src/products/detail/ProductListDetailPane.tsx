/*
 * Shows the chosen product in a pane beside the list, or a hint when none is chosen.
 */
import { StyleSheet, View } from 'react-native'
import { DetailPresentationProvider, MasterDetailEmptyPane } from '../../ui/layout'
import { Colors } from '../../ui/tokens'
import { ProductDetailView } from './ProductDetailView'

export interface ProductPaneSelection {
  readonly productBusinessId: string
  readonly listAnchorIndex: number
}

/** Beside the product list: the details of the chosen product. */
export function ProductListDetailPane({
  selection,
  selectionKey,
  onDeleted,
}: {
  readonly selection: ProductPaneSelection | undefined
  /** Another key begins with fresh details. */
  readonly selectionKey: string | undefined
  readonly onDeleted: () => void
}) {
  // Both the selection and a non-empty key are needed. The key makes React mount the details anew
  // when it changes, so no state such as a busy mark carries over from one selection to the next.
  if (!selection || !selectionKey) {
    return <MasterDetailEmptyPane title="选择一件商品" hint="在左侧列表点击商品查看详情" />
  }
  return (
    <DetailPresentationProvider presentation="pane">
      <View style={styles.pane}>
        <ProductDetailView key={selectionKey} {...selection} onDeleted={onDeleted} />
      </View>
    </DetailPresentationProvider>
  )
}

const styles = StyleSheet.create({
  pane: { flex: 1, backgroundColor: Colors.background.primary },
})
