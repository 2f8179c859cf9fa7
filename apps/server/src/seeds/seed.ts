/** What `npm run seed` does, and says. */

import { join } from 'node:path'
import { migrate } from '../database/migrate'
import { type DatabasePlace, openDatabase } from '../database/openDatabase'
import { StartFailure } from '../startFailure'
import { createDemoShop } from './demoShop'
import { findOccupant, removeDemoShop } from './removal'
import { DEMO_BUSINESS, DEMO_PHONES } from './staff'

export interface SeedOptions extends DatabasePlace {
  /** A demo shop that is there already makes room for a new one. */
  readonly isAnew: boolean
}

/** Puts the demo shop into the database. The answer is for the person at the terminal. */
export async function seed({ isAnew, ...place }: SeedOptions): Promise<string> {
  const database = await openDatabase(place)
  const mediaFolder = join(place.dataFolder, 'media')
  try {
    // Must come before findOccupant, which reads tables that a new database doesn't have yet.
    await migrate(database)
    const occupant = await findOccupant(database)
    // Stands before the question of isAnew, so that starting over can't delete a business that
    // isn't the demo shop. findOccupant puts such a business first if several hold the numbers.
    if (occupant && !occupant.isDemoShop) throw phonesTaken()
    if (occupant && !isAnew) return ALREADY_THERE
    // The new shop needs the same phone numbers, so the old one has to go first.
    if (occupant) await removeDemoShop(database, mediaFolder, occupant.tenantId)
    const { password } = await createDemoShop(database, mediaFolder)
    // This text is the one place here where the password is shown; openShops passes on just a
    // hash, so ALREADY_THERE can't repeat it.
    return describeShop(password)
  } finally {
    // Closes on each way out: the answer, the early return and a failure.
    await database.close()
  }
}

const ALREADY_THERE = `The demo shop ${DEMO_BUSINESS} is there already.
Sign in as ${DEMO_PHONES.owner} with the password that was shown when it was made, or by SMS code.
"npm run seed anew" deletes the shop with all that was changed in it, and makes a new one.`

function describeShop(password: string): string {
  return `The demo shop ${DEMO_BUSINESS} is open: 300 products and three months of trade.
Sign in with the password ${password} as
  ${DEMO_PHONES.owner}  the owner
  ${DEMO_PHONES.manager}  who manages the main shop
  ${DEMO_PHONES.salesperson}  who sells in the branch`
}

function phonesTaken(): StartFailure {
  const phones = Object.values(DEMO_PHONES).join(', ')
  return new StartFailure(
    'database_unusable',
    `The demo shop needs the phone numbers ${phones}, and another business here uses one of them.`,
  )
}
