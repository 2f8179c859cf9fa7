/*
 * Gathers shop, user and settings while rendering, and returns a function that completes them with
 * the medium and the paper size when a job begins.
 */
import { useAppSession } from '../services/session/useAppSession'
import { usePrintSettings } from '../services/settings/printSettings'
import { useShopDisplayName } from '../services/shops/useShopDisplayName'
import { useShops } from '../services/shops/useShops'
import type { PrintableDocument } from './document'
import type { PrintContext } from './formatters/layout'

/** What a receipt says of the shop and of who prints or shares it now. */
export function usePrintContext({
  shopId,
  operatorName,
}: Pick<PrintableDocument, 'shopId' | 'operatorName'>) {
  const { user, tenantId } = useAppSession()
  const shopName = useShopDisplayName(shopId)
  const shop = useShops(tenantId).shops.find(({ id }) => id === shopId)
  const settings = usePrintSettings()
  // Made at each call, so that printTime is the time of the job and not of the last render. An
  // empty name counts as missing, and a shop that isn't in the list simply leaves phone and
  // address undefined.
  return (paper: Pick<PrintContext, 'medium' | 'paperSize'>): PrintContext => ({
    printerName: user?.name || user?.username || '店员',
    printTime: new Date(),
    shopName,
    shopPhone: shop?.phone ?? undefined,
    shopAddress: shop?.address ?? undefined,
    operatorName,
    settings,
    ...paper,
  })
}
