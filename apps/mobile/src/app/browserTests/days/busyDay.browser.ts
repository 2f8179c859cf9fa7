import { COMPUTER, expect, test } from '../../../../../../tools/browserTest'
import { openTill } from '../openTill'
import { button, enterShop, hire, openBusiness, signIn, synchronise } from '../signInSteps'
import { askServer, expectBranch, expectDay } from './evening'
import { BELT, openShops, SHIRT } from './goods'
import {
  buyBySlip,
  payForGoods,
  reducePrice,
  sell,
  sellInTheMorning,
  sendToBranch,
  serveInTheAfternoon,
} from './shopWork'

test('after a busy day three devices and the server tell the same to the cent, whatever a dismissed clerk left unsent', async ({
  page: office,
  app,
}) => {
  await office.setViewportSize(COMPUTER)
  const owner = await openBusiness(office)
  const book = await openShops(owner)
  const [li, zhou] = [await hire(office, owner), await hire(office, owner)]
  const [counter, market] = await Promise.all([
    openTill(app.url, li),
    openTill(app.url, zhou),
    enterShop(office, owner),
  ])

  await market.profile.context.setOffline(true)
  await Promise.all([
    buyBySlip(office, book),
    sellInTheMorning(counter.page, book),
    sell(market.page, book, { goods: SHIRT, pieces: 3 }),
  ])
  await owner.ask('PATCH', `system/staff/${zhou.user.id}`, { status: 'disabled' })
  await Promise.all([
    reducePrice(office),
    // Who has no network can't know the new price yet.
    sell(market.page, book, { goods: BELT, pieces: 2, debt: 3100 }),
  ])
  await Promise.all([sendToBranch(office, book), serveInTheAfternoon(counter.page, book)])
  await payForGoods(office, book)
  // What was counted at the counter is refused once later sales of the same goods have arrived.
  await synchronise(counter.page)

  await market.profile.context.setOffline(false)
  await expect(market.page.getByRole('alertdialog')).toContainText('还没有上传的内容留在这台设备上')
  await button(market.page, '知道了').click()
  await signIn(market.page, owner)
  await button(market.page, '立即上传').click()
  // The belts had been sold there before they were counted at the counter.
  await expect(counter.page.getByRole('alertdialog')).toContainText('请重新盘点')
  await button(counter.page, '知道了').click()

  const devices = [market.page, counter.page, office]
  // The second time they hear what the others have sent.
  for (const device of [...devices, ...devices]) await synchronise(device)
  await Promise.all(devices.map((device) => expectDay(device, book)))
  await askServer(office, book)
  await Promise.all([market.page, office].map((device) => expectBranch(device, book)))
  await counter.profile.close()
  await market.profile.close()
})
