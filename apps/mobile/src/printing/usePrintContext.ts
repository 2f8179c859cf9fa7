import { useAppSession } from '../services/session/useAppSession'
import { usePrintSettings } from '../services/settings/printSettings'
import { useShopDisplayName } from '../services/shops/useShopDisplayName'
import type { PrintableDocument } from './document'
import type { PrintContext } from './formatters/layout'

/** What a receipt says of the shop and of who prints or shares it now. */
export function usePrintContext({
  shopId,
  operatorName,
}: Pick<PrintableDocument, 'shopId' | 'operatorName'>) {
  const { user } = useAppSession()
  const shopName = useShopDisplayName(shopId)
  const settings = usePrintSettings()
  return (paper: Pick<PrintContext, 'medium' | 'paperSize'>): PrintContext => ({
    printerName: user?.name || user?.username || '店员',
    printTime: new Date(),
    shopName,
    operatorName,
    settings,
    ...paper,
  })
}
