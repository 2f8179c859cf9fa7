import { assertCategoryForPersistence } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ProductCommandContext } from './commandContext'
import { findOrCreateMasterData } from './masterData'

/** Gives back its id; the id of the category that has the name already, if there is one. */
export async function createProductCategory(
  database: Database,
  context: ProductCommandContext,
  typedName: string,
): Promise<string> {
  const clean = (name: string) => name.trim()
  const name = clean(typedName)
  assertCategoryForPersistence({ name })
  const category = { table: 'product_categories', name, clean, label: '新建分类' } as const
  return (await findOrCreateMasterData(database, context, category)).id
}
