/*
 * Runs the inventory service against a newly opened test shop and reads the outcome back as stock
 * figures. The shop starts with 10 red and 10 blue shirts, and the expected numbers below are
 * reckoned from there. Most of the tests enter stocktakes one after another and void some of them,
 * to pin down which count still decides the stock. The others expect a refusal and match a part of
 * its message.
 */
import { type Database, Q } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'
import { createEventStore } from '../eventStore'
import { BLUE, CUSTOMER, figuresOf, openTestShop, RED, SHOP, shirtsOf } from '../testShop'
import { createInventoryService, type InventoryService } from './inventory'
import { createSalesOrderService } from './salesOrder'

const { tenantId, shopId } = SHOP

let database: Database
let inventory: InventoryService
// A fresh database for each test lets numbers such as IC-1 be used again, and no count of one test
// becomes the earlier count of another.
beforeEach(async () => {
  database = await openTestShop()
  inventory = createInventoryService(createEventStore(database))
})

it('tells what there is, and to whom the rest went', async () => {
  const items = [shirtsOf('sales', { '红/M': 2 }, 50)]
  const sale = { ...SHOP, billNo: 'SO-1', customerId: CUSTOMER.id, items }
  await createSalesOrderService(createEventStore(database)).create(sale)
  expect(await inventory.getSkuInventory(tenantId, shopId, RED)).toBe(8)
  const stock = await inventory.getBatchInventory(tenantId, shopId, [RED, BLUE])
  expect([...stock]).toEqual([
    [RED, 8],
    [BLUE, 10],
  ])
  // The newest movement comes first: the sale of 2 with its customer, then the opening 10, which
  // has no partner.
  const [sold, initial] = await inventory.getEnrichedStockMovements(tenantId, shopId, RED)
  expect([sold?.movement.quantity, sold?.partnerName]).toEqual([-2, CUSTOMER.name])
  expect([initial?.movement.quantity, initial?.partnerName]).toEqual([10, undefined])
})

it('refuses two counts of one SKU, for each starts from the same stock', async () => {
  const counted = (quantity: number) =>
    shirtsOf('inventoryCheck', { '红/M': { quantity, inventory: 10 } }, 20)
  // Counts of 4 and 6 against a book stock of 10 are differences of -6 and -4; applied together
  // they would leave 0, which nobody counted.
  const check = { ...SHOP, billNo: 'IC-1', items: [counted(4), counted(6)] }
  await expect(inventory.createInventoryCheck(check)).rejects.toThrow('盘点了两次')
  expect(await figuresOf(database)).toMatchObject({ red: 10 })
  // The second line was only looked at.
  await inventory.createInventoryCheck({ ...check, items: [counted(4), counted(10)] })
  // A count of 10 against a book of 10 has no difference and doesn't clash with the other line, so
  // 10 - 6 = 4 remains.
  expect(await figuresOf(database)).toMatchObject({ red: 4 })
})

it('takes nothing back of a voided stocktake for goods that were counted again since', async () => {
  const count = async (billNo: string, book: number, quantity: number) => {
    const items = [shirtsOf('inventoryCheck', { '红/M': { quantity, inventory: book } }, 20)]
    await inventory.createInventoryCheck({ ...SHOP, billNo, items })
  }
  const red = async () => (await figuresOf(database)).red
  // The first count moves red by -9, from 10 to 1, and the second by +5, from 1 to 6.
  await count('IC-1', 10, 1)
  await count('IC-2', 1, 6)
  // Giving the 9 back here would make 15, although 6 were counted after that. The later count
  // stands, and stock stays at 6.
  await inventory.cancelInventoryCheck({ ...SHOP, billNo: 'IC-1' })
  expect(await red()).toBe(6)
  // Without any count the books say what they said before.
  await inventory.cancelInventoryCheck({ ...SHOP, billNo: 'IC-2' })
  expect(await red()).toBe(10)

  // Three counts in a row: 10 to 8, 8 to 3, 3 to 5. The last two are voided in the order in which
  // they were entered, so IC-4 goes while IC-5 still covers it.
  await count('IC-3', 10, 8)
  await count('IC-4', 8, 3)
  await count('IC-5', 3, 5)
  for (const billNo of ['IC-4', 'IC-5']) {
    await inventory.cancelInventoryCheck({ ...SHOP, billNo })
  }
  // IC-3 is the one count still in force, so its 8 applies, not the opening 10.
  expect(await red()).toBe(8)
})

it('keeps what a newer count has confirmed when the stocktake before it is voided', async () => {
  const count = (billNo: string, red: readonly [number, number], blue: readonly [number, number]) =>
    inventory.createInventoryCheck({
      ...SHOP,
      billNo,
      items: [
        shirtsOf(
          'inventoryCheck',
          {
            '红/M': { inventory: red[0], quantity: red[1] },
            '蓝/M': { inventory: blue[0], quantity: blue[1] },
          },
          20,
        ),
      ],
    })
  const stock = async () => {
    const { red, blue } = await figuresOf(database)
    return [red, blue]
  }
  // Counts the stored lines of a stocktake, which can be fewer than the cells that were entered.
  const linesOf = (billNo: string) =>
    recordsOf(database, 'inventory_check_details').query(Q.where('bill_no', billNo)).fetchCount()
  // IC-1 corrects red from 10 to 6 and finds blue as booked, which leaves no line. IC-2 finds red
  // still at 6, and that line is kept because a count had corrected red before; blue goes from 10
  // to 9.
  await count('IC-1', [10, 6], [10, 10])
  await count('IC-2', [6, 6], [10, 9])
  // Nothing but the books has ever said that there are ten blue ones.
  expect([await linesOf('IC-1'), await linesOf('IC-2')]).toEqual([1, 2])
  // Red stays at 6 although the count that made it 6 is gone, for IC-2 holds a line that confirms
  // it.
  await inventory.cancelInventoryCheck({ ...SHOP, billNo: 'IC-1' })
  expect(await stock()).toEqual([6, 9])
  // A stocktake in which nothing differs is refused as empty, even for goods that were counted
  // before. One difference, blue from 9 to 8, lets the next one through, and its unchanged red
  // line then keeps red at 6 when IC-2 is voided.
  await expect(count('IC-3', [6, 6], [9, 9])).rejects.toThrow('盘点明细不能为空')
  await count('IC-3', [6, 6], [9, 8])
  await inventory.cancelInventoryCheck({ ...SHOP, billNo: 'IC-2' })
  expect(await stock()).toEqual([6, 8])
  // Without any count the books say what they said before.
  await inventory.cancelInventoryCheck({ ...SHOP, billNo: 'IC-3' })
  expect(await stock()).toEqual([10, 10])
})

it('names the goods that who may only count has found in a colour without a SKU', async () => {
  const count = (green: number) => {
    // The catalogue has no green shirt, so a green quantity would need a new SKU, and the single
    // permission below doesn't cover that.
    const cells = { '红/M': { quantity: 4, inventory: 10 }, '绿/M': green }
    const items = [shirtsOf('inventoryCheck', cells, 20)]
    const permissions = ['goods.inventory_check.create']
    return inventory.createInventoryCheck({ ...SHOP, permissions, billNo: 'IC-1', items })
  }
  await expect(count(2)).rejects.toThrow('「A1 绿 M」')
  // A green cell of 0 asks for no SKU, so the same stocktake passes and corrects red to 4.
  await count(0)
  expect(await figuresOf(database)).toMatchObject({ red: 4 })
})

it('carries nothing to the shop where it is', async () => {
  const items = [shirtsOf('inventoryTransfer', { '红/M': 2 }, 50)]
  const transfer = { ...SHOP, billNo: 'TRF-1', targetShopId: shopId, items }
  await expect(inventory.createInventoryTransfer(transfer)).rejects.toThrow('不能与调出店相同')
})

it('takes no remark for a stocktake under which nobody could void it', async () => {
  const items = [shirtsOf('inventoryCheck', { '红/M': { quantity: 4, inventory: 10 } }, 20)]
  const check = { ...SHOP, billNo: 'IC-1', remark: '删除自动盘点: A1', items }
  await expect(inventory.createInventoryCheck(check)).rejects.toThrow('备注不能以')
})

it('voids a stocktake of goods that are there, whatever its remark says', async () => {
  const items = [shirtsOf('inventoryCheck', { '红/M': { quantity: 0, inventory: 4 } }, 20)]
  const check = { ...SHOP, billNo: 'IC-9', items }
  const before = await figuresOf(database)
  const { id } = await inventory.createInventoryCheck(check)
  // The remark is written straight to the row, since createInventoryCheck refuses this prefix. The
  // void must look at whether the goods are still there, not at the text.
  await database.write(async () => {
    const row = await recordsOf(database, 'inventory_checks').find(id)
    await row.update(() => setFields(row, { remark: '删除自动盘点: A1' }))
  })
  await inventory.cancelInventoryCheck(check)
  expect(await figuresOf(database)).toEqual(before)
})
