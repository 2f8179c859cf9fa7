/** Names of a line's fields: for the screen's edits, the keyboard, and speech that is meant for one of them. */

import type { LineItemConfig } from './config'

const VOICE_OWNERS: Readonly<Record<LineItemConfig['businessType'], string>> = {
  sales: 'sales',
  inventory_check: 'inventory-check',
  inventoryTransfer: 'transfer',
}

export function nameLineFields(
  { businessType }: Pick<LineItemConfig, 'businessType'>,
  editorKeyPrefix: string,
) {
  const owner = `${VOICE_OWNERS[businessType]}-${editorKeyPrefix.replace(/[^\w:-]/g, '-')}`
  return {
    priceEditorKey: `${editorKeyPrefix}:price`,
    quantityEditorKey: `${editorKeyPrefix}:quantity`,
    retailEditorKey: `${editorKeyPrefix}:retail`,
    priceInputId: `${owner}-price`,
    quantityInputId:
      businessType === 'inventory_check' ? `${owner}-inventory-check-qty` : `${owner}-qty`,
    retailInputId: `${owner}-retail-price`,
  }
}
