/** `npm run customer-order PHONE`: a customer of the shop where this phone works orders something. */

import { TRIAL_ORDER_PATH } from '../apps/server/src/miniProgram/trialRoute'
import { askServer } from './serverCommand'

await askServer({
  path: () => TRIAL_ORDER_PATH,
  describe: () => '已下单，在销售页的「取单」里可以看到。',
})
