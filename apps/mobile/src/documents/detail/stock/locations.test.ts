/*
 * Checks the rules for warehouse places: their order as a tree, the choice of one default, and
 * what saving and deleting refuse. The first two tests work on plain objects. The last one uses a
 * test database, and its steps build on each other.
 */
import { expect, it } from 'vitest'
import { SHOP } from '../../../bookkeeping/testShop'
import { openTestDatabase } from '../../../database/testDatabase'
import { buildInitialLocationValues, type LocationValues } from './locationForm'
import {
  deleteLocation,
  locationsOfShop,
  orderAsTree,
  possibleParents,
  saveLocation,
  withOneDefault,
} from './locations'

const node = (id: string, parentId: string | null, sortOrder = 0) => ({
  id,
  parentId,
  name: id,
  sortOrder,
})

it('shows every place once, below the one that holds it', () => {
  // Deliberately out of order: lost names a place that does not exist, and egg and hen enclose
  // each other.
  const locations = [
    node('shelf', 'hall'),
    node('yard', null, 2),
    node('hall', null, 1),
    node('box', 'shelf'),
    node('lost', 'gone', 3),
    node('egg', 'hen'),
    node('hen', 'egg'),
  ]
  const drawn = orderAsTree(locations).map(({ location, depth }) => '-'.repeat(depth) + location.id)
  // Order 1 puts hall before yard with 2. Neither egg nor hen can be reached from the top, so the
  // last pass starts with egg and hangs hen below it.
  expect(drawn).toEqual(['hall', '-shelf', '--box', 'yard', 'lost', 'egg', '-hen'])
  const parents = possibleParents(locations, 'shelf').map(({ location }) => location.id)
  expect(parents).toEqual(['hall', 'yard', 'lost', 'egg', 'hen'])
})

it('has one default place when two devices have each chosen one', () => {
  const chosenAt = (lastModified: number) => ({ isDefault: true, lastModified })
  // Of the three defaults the one modified at 3 wins; the place modified at 4 is no default and
  // does not compete.
  const places = [chosenAt(1), chosenAt(3), { isDefault: false, lastModified: 4 }, chosenAt(2)]
  expect(withOneDefault(places).map(({ isDefault }) => isDefault)).toEqual([
    false,
    true,
    false,
    false,
  ])
})

it('keeps one default place and no two of one name, and deletes none that holds others', async () => {
  const database = await openTestDatabase()
  const author = { ...SHOP, userId: SHOP.operatedBy }
  const save = (values: Partial<LocationValues>, id?: string) =>
    saveLocation(database, author, { ...buildInitialLocationValues(), ...values }, id)
  const read = async () => {
    const stored = await locationsOfShop(database, SHOP.tenantId, SHOP.shopId).fetch()
    return new Map(stored.map((location) => [location.name, location]))
  }
  await save({ name: ' 一号仓 ', isDefault: true })
  const hall = (await read()).get('一号仓')?.id ?? ''
  // The second default takes the mark from the first within the same save.
  await save({ name: '货架A', parentId: hall, isDefault: true })
  const places = await read()
  expect([...places.values()].map(({ name, isDefault }) => [name, isDefault])).toEqual([
    ['一号仓', false],
    ['货架A', true],
  ])
  await expect(save({ name: '货架A' })).rejects.toThrow('已有库位「货架A」')
  await expect(save({ name: '  ' })).rejects.toThrow()
  await expect(deleteLocation(database, author, hall)).rejects.toThrow('该库位下还有其他库位')
  await deleteLocation(database, author, places.get('货架A')?.id ?? '')
  // Works now because the shelf inside, marked as deleted, is no longer among the places read.
  await deleteLocation(database, author, hall)
  expect((await read()).size).toBe(0)
})
