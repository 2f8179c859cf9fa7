/** `npm run customer-order PHONE`: a customer of the shop where this phone works orders something. */

import { TRIAL_ORDER_PATH } from '../apps/server/src/customerOrders/trialRoute'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'

const [phone = ''] = process.argv.slice(2)
try {
  const { success, message } = await order(readSettings(process.env).port)
  console.log(success ? '已下单，在销售页的「取单」里可以看到。' : message)
  if (!success) process.exitCode = 1
} catch (error) {
  reportFailure(error)
}

async function order(port: number) {
  const url = `http://127.0.0.1:${port}${TRIAL_ORDER_PATH}`
  const headers = { 'content-type': 'application/json' }
  try {
    const response = await fetch(url, { method: 'POST', headers, body: JSON.stringify({ phone }) })
    return await response.json()
  } catch (error) {
    const message = `No server answers at port ${port}; CORVANE_PORT names another.`
    throw new StartFailure('address_unusable', message, error)
  }
}
