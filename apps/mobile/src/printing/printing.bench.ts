import { generateId } from '@corvane/shared/catalog'
import type { Measurement } from '../../../../tools/bench'
import { measureApplication } from '../../../../tools/benchBrowser'
import { keepModulesWithinReach } from '../../../../tools/modulesWithinReach'
import { startVirtualPrinter } from '../../../../tools/virtualPrinter/printer'
import { openScreen, saleOf, storeRows } from '../app/browserTests/insidePage'
import { choosePrinter } from '../app/browserTests/printerSteps'
import { button, enterShop, openBusiness } from '../app/browserTests/signInSteps'

const LINES = 30
const PRESSES = 7

/** The customer stands at the counter and waits for the paper. */
export function measure(): Promise<readonly Measurement[]> {
  return measureApplication(async (openPage) => {
    const page = await openPage()
    await keepModulesWithinReach(page.context())
    await page.reload()
    const printer = await startVirtualPrinter('80mm')
    const owner = await openBusiness(page)
    await enterShop(page, owner)
    const sale = saleOf(owner.user, 'XS1')
    const [line] = sale.sales_order_details ?? []
    const lines = Array.from({ length: LINES }, (_, index) => ({
      ...line,
      id: generateId(),
      lineBusinessId: generateId(),
      colorName: `色${index}`,
      sortOrder: index,
    }))
    await storeRows(page, { ...sale, sales_order_details: lines })
    await choosePrinter(page, printer.port)
    await openScreen(page, 'SalesOrderDetail', { orderId: sale.sales_orders?.[0]?.id })
    const times: number[] = []
    for (let press = 1; press <= PRESSES; press += 1) {
      await button(page, '打印').waitFor()
      const begin = performance.now()
      await button(page, '打印').click()
      await printer.waitForReceipts(press)
      times.push(performance.now() - begin)
      await page.getByRole('alertdialog').getByRole('button').first().click()
    }
    await printer.close()
    const sorted = times.sort((a, b) => a - b)
    return [
      {
        what: `from the press to the whole receipt of ${LINES} lines, ms`,
        value: sorted[Math.floor(PRESSES / 2)] ?? Number.NaN,
        wanted: 300,
        details: `slowest ${sorted.at(-1)?.toFixed(0)} ms`,
      },
    ]
  })
}
