/** Every screen of the main stack. Only `MainNavigator` imports this: it reaches the whole application. */

import { assistantScreens } from '../../assistant/assistantScreens'
import { financeScreens } from '../../documents/entry/financeScreens'
import { inventoryScreens } from '../../documents/entry/inventoryScreens'
import { purchaseScreens } from '../../documents/entry/purchaseScreens'
import { salesScreens } from '../../documents/entry/salesScreens'
import { partnerScreens } from '../../partners/partnerScreens'
import { productScreens } from '../../products/productScreens'
import { reportScreens } from '../../reports/reportScreens'
import { documentCentreScreens } from '../../screens/documentCentre/documentCentreScreens'
import { homeScreens } from '../../screens/home/homeScreens'
import { newArrivalScreens } from '../../screens/newArrivals/newArrivalScreens'
import { settingsScreens } from '../../screens/settings/settingsScreens'
import type { MainScreen } from '../../ui/navigation/screens'

/**
 * A feature adds a screen in its own list, and the spread brings it here. The names have to be
 * unique across all the lists, and the same ones that `devLinks.ts` knows, apart from its two
 * other names and the screens that end in Test: `registry.browser.ts` checks both. The lists are
 * read once, when this module loads, so a screen added to one later doesn't arrive.
 */
export const allMainScreens: readonly MainScreen[] = [
  ...homeScreens,
  ...salesScreens,
  ...purchaseScreens,
  ...productScreens,
  ...partnerScreens,
  ...financeScreens,
  ...inventoryScreens,
  ...reportScreens,
  ...settingsScreens,
  ...documentCentreScreens,
  ...assistantScreens,
  ...newArrivalScreens,
]
