/** For tests: what clerks do with customers and products. Few phones, codes and names, so that several enter the same. */

import { generateId } from '@corvane/shared/catalog'
import { createEventStore } from '../../../bookkeeping/eventStore'
import {
  createProductEditCommandService,
  type ProductCommand,
} from '../../../bookkeeping/product/commands'
import { createMoneyFlowService } from '../../../bookkeeping/services/moneyFlow'
import { recordsOf } from '../../../database/models'
import { latest } from '../../../database/queries/versionedRows'
import { addCustomer, edit, removeProducts, servicesOf } from '../orders/testShelf'
import type { Chance, Shares } from './chance'
import { type Clerk, IS_LIVE, inOrder, pickPartner, type Work } from './clerk'

/** How often each is done, and what. */
export const CATALOGUE_WORKS: Shares<Work> = [
  [1, enterCustomer],
  [1, changeCustomer],
  [1, correctOpeningBalance],
  [2, enterProduct],
  [2, changeProduct],
  [3, removeProduct],
]

async function enterCustomer({ database, chance }: Clerk): Promise<void> {
  // Each customer entered here bears the one name that changeCustomer agrees to delete, so it can
  // go again, while customers of other names stay.
  await addCustomer(database, { name: '李姐', phone: pickPhone(chance) }, 100 * chance.below(3))
}

async function changeCustomer({ database, chance }: Clerk): Promise<void> {
  const customers = await recordsOf(database, 'customers').query(IS_LIVE).fetch()
  // Sorted by id, since chance only yields an index and the order of the rows must not decide whom
  // it hits. With no rows, `below(0)` is NaN, the pick is undefined and the work ends quietly.
  const customer = chance.pick(inOrder(customers))
  if (!customer) return
  // All three are built before one is picked, so a phone is drawn even when the remark wins. A
  // draw more or fewer would shift all that the seed decides afterwards.
  const changes = [{ remark: generateId() }, { phone: pickPhone(chance) }, { isDeleted: true }]
  // The customer that everybody has stays.
  const possible = customer.name === '李姐' ? changes : changes.slice(0, 2)
  await edit(database, 'customers', customer.id, chance.pick(possible) ?? {})
}

function pickPhone(chance: Chance): string {
  return `1390000000${chance.below(4)}`
}

async function correctOpeningBalance(clerk: Clerk): Promise<void> {
  const { database, chance, identity } = clerk
  const partner = await pickPartner(clerk, chance.below(3) ? 'customer' : 'supplier')
  // From -100 to 300 in hundreds: a draw of 0 gives -100, 1 gives 0, 4 gives 300.
  const openingBalance = 100 * chance.below(5) - 100
  const money = createMoneyFlowService(createEventStore(database))
  await money.adjustOpeningBalance({ ...identity, partner, openingBalance })
}

async function enterProduct(clerk: Clerk): Promise<void> {
  const { chance } = clerk
  const code = `X${chance.below(4)}-${chance.below(2)}`
  const spu = { businessId: generateId(), code, specMode: 'multi', costPrice: 20 } as const
  // Picked even if the product then gets no supplier. With no live supplier, pickPartner throws
  // before any command is sent.
  const supplier = await pickPartner(clerk, 'supplier')
  // Slicing from 0 keeps red and blue, from 1 only blue, so the list of skus is never empty.
  await execute(clerk, {
    type: 'CREATE_PRODUCT',
    payload: {
      spu,
      skus: ['红', '蓝'].slice(chance.below(2)).map((colorName) => newSku(chance, colorName)),
      suppliers: chance.below(2) ? [{ supplierId: supplier.id, supplierPrice: 15 }] : [],
      packConversion: chance.below(2) ? pickPack(chance) : null,
    },
  })
}

async function changeProduct(clerk: Clerk): Promise<void> {
  const { database, chance } = clerk
  const products = await latest(database, 'products').fetch()
  const productBusinessId = chance.pick(inOrder(products))?.businessId ?? ''
  const supplier = await pickPartner(clerk, 'supplier')
  // Green and yellow are colours that enterProduct doesn't use, so this upsert can bring a product
  // a colour it was not entered with.
  const changes = [
    { spu: { retailPrice: chance.below(100) } },
    { skuUpserts: [newSku(chance, chance.pick(['绿', '黄']) ?? '')] },
    { packConversion: pickPack(chance) },
    { suppliers: [{ supplierId: supplier.id, supplierPrice: 10 + chance.below(5) }] },
  ]
  const payload = { productBusinessId, ...chance.pick(changes) }
  await execute(clerk, { type: 'UPDATE_PRODUCT', payload })
}

/** The shirt that everybody has stays. */
async function removeProduct({ database, chance, identity, shopIds }: Clerk): Promise<void> {
  const products = (await latest(database, 'products').fetch()).filter(({ code }) => code !== 'A1')
  const product = chance.pick(inOrder(products))
  if (!product) return
  await removeProducts(database, [product.businessId], shopIds, identity.permissions)
}

function newSku(chance: Chance, colorName: string) {
  return { colorName, sizeName: 'M', initialQty: chance.below(6) }
}

function pickPack(chance: Chance) {
  return { packUnitName: '手', packRatio: 5 + chance.below(2) }
}

/**
 * Distributes over the union of commands, so each keeps its own pairing of type and payload. A
 * plain `Omit` on the union would keep only the keys they share and lose that pairing.
 */
type WithoutContext<Command> = Command extends ProductCommand ? Omit<Command, 'context'> : never

async function execute(
  { database, identity }: Clerk,
  command: WithoutContext<ProductCommand>,
): Promise<void> {
  const context = { ...identity, userId: identity.operatedBy }
  const service = createProductEditCommandService(servicesOf(database))
  const answer = await service.execute({ ...command, context })
  // The service returns this failure instead of throwing it. Thrown, it reaches `attempt`, which
  // swallows a refusal in Chinese and lets other errors fail the run.
  if (!answer.success) throw new Error(answer.error.message)
}
