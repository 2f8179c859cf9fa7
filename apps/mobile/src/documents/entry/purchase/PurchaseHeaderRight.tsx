import { HeaderActionRow } from '../../../ui/header/HeaderActionRow'
import { HeaderAddProductButton } from '../../../ui/header/HeaderAddProductButton'
import { QuickJumpButton } from '../../../ui/header/QuickJumpButton'

export interface PurchaseHeaderRightProps {
  /** Missing for users who may not create products. */
  readonly onAddNewProduct?: (() => void) | undefined
  /** Grey, and a press says why. */
  readonly blocked?: boolean | undefined
}

export function PurchaseHeaderRight({ onAddNewProduct, blocked }: PurchaseHeaderRightProps) {
  return (
    <HeaderActionRow style={{ gap: 6 }}>
      {onAddNewProduct && (
        <HeaderAddProductButton onPress={onAddNewProduct} blocked={blocked ?? false} />
      )}
      <QuickJumpButton targetRoute="DocumentCenter" params={{ initialTab: 'purchase' }} />
    </HeaderActionRow>
  )
}
